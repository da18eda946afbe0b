import { defineTexts } from './defineTexts.ts';

export const watchSettingsTexts = defineTexts({
  ambitSettingsSection: ['Ambit settings section', 'Ambit settings section'],
  ambitSettingsTitle: (watch: string) => [`${watch} Settings`, `Réglages ${watch}`],
  ambitSettingsDesc: ['Ambit settings desc', 'Ambit settings desc'],
  ambitSettingsReading: ['Ambit settings reading', 'Ambit settings reading'],
  ambitSettingsReadOnly: ['Ambit settings read only', 'Ambit settings read only'],
  orbitalDataTitle: ['Orbital data title', 'Orbital data title'],
  ephemerisGpsOnly: ['Ephemeris gps only', 'Ephemeris gps only'],
  ephemerisGpsOnlyInfo: ['Ephemeris gps only info', 'Ephemeris gps only info'],
});
