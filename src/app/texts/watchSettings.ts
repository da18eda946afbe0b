/*
 * Gives the wording for the watch settings and the satellite data switch, each text as a pair with
 * English first and French second.
 */
import { defineTexts } from '../../base/defineTexts.ts';

export const watchSettingsTexts = defineTexts({
  ambitSettingsSection: ['Watch settings', 'Réglages de la montre'],
  // The given text goes unchanged into both languages. In French it follows "Réglages de la", so
  // it has to fit there without an article of its own.
  ambitSettingsTitle: (watch: string) => [`${watch} settings`, `Réglages de la ${watch}`],
  ambitSettingsDesc: [
    'Set up your watch from here. Changes go to the watch at once.',
    'Réglez votre montre d’ici. Les changements partent aussitôt vers la montre.',
  ],
  ambitSettingsReading: ['Reading settings…', 'Lecture des réglages…'],
  ambitSettingsRefreshBtn: ['Read again', 'Relire'],
  orbitalDataTitle: ['Satellites', 'Satellites'],
  ephemerisGpsOnly: ['Only GPS, without GLONASS', 'GPS seulement, sans GLONASS'],
  ephemerisGpsOnlyInfo: [
    'A watch that knows where the satellites are finds its position faster. dravik sends it their positions for GPS and GLONASS, or only for GPS if this switch is on.',
    'Une montre qui sait où sont les satellites trouve sa position plus vite. dravik le lui indique pour GPS et GLONASS ou, avec ce réglage, pour le GPS seulement.',
  ],
});
