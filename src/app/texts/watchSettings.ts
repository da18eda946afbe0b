import { defineTexts } from '../../base/defineTexts.ts';

export const watchSettingsTexts = defineTexts({
  ambitSettingsSection: ['Watch settings', 'Réglages de la montre'],
  ambitSettingsTitle: (watch: string) => [`${watch} Settings`, `Réglages ${watch}`],
  ambitSettingsDesc: [
    'Language, formats, brightness and more, as the watch itself keeps them. A change goes to the watch at once.',
    'Langue, formats, luminosité et plus, tels que la montre les garde. Un changement part aussitôt vers la montre.',
  ],
  ambitSettingsReading: ['Reading settings...', 'Lecture des réglages…'],
  ambitSettingsRefreshBtn: ['Read again', 'Relire'],
  ambitSettingsReadOnly: [
    'Some values can only be looked at here: change them on the watch itself.',
    'Certaines valeurs ne peuvent qu’être consultées ici : changez-les sur la montre.',
  ],
  orbitalDataTitle: ['Orbital data', 'Données orbitales'],
  ephemerisGpsOnly: ['Ephemeris GPS only', 'Éphémérides GPS seulement'],
  ephemerisGpsOnlyInfo: [
    "This watch can also use GLONASS satellites, and has its own storage for their orbital data. Suunto's software never sends it to this model, so those satellites start cold every time. dravik sends both GPS and GLONASS orbital data, which can speed up getting a fix. Tick this to send GPS only.",
    'Cette montre sait aussi utiliser les satellites GLONASS et a une mémoire à part pour leurs données orbitales. Le logiciel de Suunto ne les envoie jamais à ce modèle : ces satellites partent donc de zéro à chaque fois. dravik envoie les données orbitales GPS et GLONASS, ce qui peut accélérer la première position. Cochez ceci pour n’envoyer que le GPS.',
  ],
});
