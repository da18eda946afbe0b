import { defineTexts } from '../../base/defineTexts.ts';

export const watchSettingsTexts = defineTexts({
  ambitSettingsSection: ['Watch settings', 'Réglages de la montre'],
  ambitSettingsTitle: (watch: string) => [`${watch} Settings`, `Réglages ${watch}`],
  ambitSettingsDesc: [
    'Real watch settings (language, formats, brightness, etc.), read and written over USB cable - confirmed working against real hardware 2026-08-08.',
    'Les vrais réglages de la montre (langue, formats, luminosité, etc.), lus et écrits par câble USB - fonctionnement confirmé sur du matériel réel le 2026-08-08.',
  ],
  ambitSettingsReading: ['Reading settings...', 'Lecture des réglages…'],
  ambitSettingsRefreshBtn: ['Read again', 'Relire'],
  ambitSettingsReadOnly: [
    'Editable over the USB cable — verified on real hardware. A few fields with no known write offset stay read-only.',
    'Modifiable par câble USB — vérifié sur du matériel réel. Quelques champs dont l’adresse d’écriture est inconnue restent en lecture seule.',
  ],
  orbitalDataTitle: ['Orbital data', 'Données orbitales'],
  ephemerisGpsOnly: ['Ephemeris GPS only', 'Éphémérides GPS seulement'],
  ephemerisGpsOnlyInfo: [
    "This watch can also use GLONASS satellites, and has its own storage for their orbital data. Suunto's software never sends it to this model, so those satellites start cold every time. dravik sends both GPS and GLONASS orbital data, which can speed up getting a fix. Tick this to send GPS only.",
    'Cette montre sait aussi utiliser les satellites GLONASS et a une mémoire à part pour leurs données orbitales. Le logiciel de Suunto ne les envoie jamais à ce modèle : ces satellites partent donc de zéro à chaque fois. dravik envoie les données orbitales GPS et GLONASS, ce qui peut accélérer la première position. Cochez ceci pour n’envoyer que le GPS.',
  ],
});
