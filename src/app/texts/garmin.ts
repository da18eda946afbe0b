import { defineTexts, s } from './defineTexts.ts';

export const garminTexts = defineTexts({
  garminInternalMemoryWarning: ['Garmin internal memory warning', 'Garmin internal memory warning'],
  garminNoSdCardMsg: [
    'Feature unavailable: no SD card detected in the device.',
    'Feature unavailable: no SD card detected in the device.',
  ],
  garminRouteSendSection: ['Send a route', 'Send a route'],
  garminRouteSendDesc: [
    "Sends a GPX file (route) to the device's SD card.",
    "Sends a GPX file (route) to the device's SD card.",
  ],
  garminRouteSendBtn: ['Choose a GPX file', 'Choose a GPX file'],
  garminRouteSendDone: ['File sent to the SD card.', 'File sent to the SD card.'],
  garminEtrexSection: ['Send with direction pins (eTrex)', 'Send with direction pins (eTrex)'],
  garminEtrexDesc: ['Garmin etrex desc', 'Garmin etrex desc'],
  garminEtrexTrackBtn: ['Track + direction pins', 'Track + direction pins'],
  garminEtrexRouteBtn: ['Route (max 50 points)', 'Route (max 50 points)'],
  garminEtrexDone: (file: string, pins: number, junctions: number) => [
    `${file} sent — ${pins} direction pins at ${junctions} junctions.`,
    `${file} envoyé — ${pins} repères sur ${junctions} carrefours.`,
  ],
  garminRouteExportSection: ['Export routes', 'Export routes'],
  garminRouteExportDesc: [
    'Reads GPX files saved on the device (internal memory and SD card) and saves them to Downloads.',
    'Reads GPX files saved on the device (internal memory and SD card) and saves them to Downloads.',
  ],
  garminRouteExportBtn: ['Export', 'Export'],
  garminRouteExportDone: (files: number) =>
    files === 0
      ? ['No route files found.', 'Aucun fichier de route trouvé.']
      : [`${files} file${s(files)} exported.`, `${files} fichier${s(files)} exporté${s(files)}.`],
  garminShareBtn: ['Share…', 'Share…'],
  garminRouteOnDeviceSection: ['On the device', 'On the device'],
  garminRouteOnDeviceReading: ['Reading routes off the device...', 'Reading routes off the device...'],
  garminRouteOnDeviceEmpty: ['No routes on the device.', 'No routes on the device.'],
  garminPoiSendSection: ['Send a POI', 'Send a POI'],
  garminPoiSendDesc: [
    "Sends a GPX file (waypoints) to the device's SD card.",
    "Sends a GPX file (waypoints) to the device's SD card.",
  ],
  garminPoiSendBtn: ['Choose a GPX file', 'Choose a GPX file'],
  garminPoiSendDone: ['File sent to the SD card.', 'File sent to the SD card.'],
  garminPoiRetrieveSection: ['Retrieve POIs', 'Retrieve POIs'],
  garminPoiRetrieveDesc: ['Garmin poi retrieve desc', 'Garmin poi retrieve desc'],
  garminPoiRetrieveBtn: ['Retrieve', 'Retrieve'],
  garminPoiRetrieveDone: (files: number) =>
    files === 0
      ? ['No POI files found.', 'Aucun fichier de POI trouvé.']
      : [`${files} file${s(files)} retrieved.`, `${files} fichier${s(files)} récupéré${s(files)}.`],
  garminPoiOnDeviceSection: ['On the device', 'On the device'],
  garminPoiOnDeviceReading: ['Reading POIs off the device...', 'Reading POIs off the device...'],
  garminPoiOnDeviceEmpty: ['No POIs on the device.', 'No POIs on the device.'],
});
