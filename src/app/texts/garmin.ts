import { defineTexts, s } from '../../base/defineTexts.ts';

export const garminTexts = defineTexts({
  garminCableOnly: [
    "So as not to interfere with Garmin's official apps, the connection is made only by the watch's cable.",
    "Pour ne pas interférer avec les applis officielles Garmin, la connexion ne se fait qu'au moyen du câble de la montre.",
  ],
  garminInternalMemoryWarning: [
    'Files go to the SD card alone, into its folder Garmin\\GPX: the device’s own memory is never changed.',
    'Les fichiers ne vont que sur la carte SD, dans le dossier Garmin\\GPX : la mémoire de l’appareil n’est jamais modifiée.',
  ],
  garminNoSdCardMsg: [
    'The device has no SD card. Put one in to send files to it.',
    'L’appareil n’a pas de carte SD. Insérez-en une pour lui envoyer des fichiers.',
  ],
  garminRouteSendSection: ['Send a route', 'Envoyer une route'],
  garminRouteSendDesc: [
    "Sends a GPX file (route) to the device's SD card.",
    'Envoie un fichier GPX (route) sur la carte SD de l’appareil.',
  ],
  garminRouteSendBtn: ['Choose a GPX file', 'Choisir un fichier GPX'],
  garminRouteSendDone: ['File sent to the SD card.', 'Fichier envoyé sur la carte SD.'],
  garminEtrexSection: ['Send with direction pins (eTrex)', 'Envoyer avec repères de direction (eTrex)'],
  garminEtrexDesc: [
    'The device does not announce turns along a track. dravik adds a pin at each junction: as a full track with separate pins, or as a route of at most 50 points that the device can navigate.',
    'L’appareil n’annonce pas les virages le long d’une trace. dravik ajoute un repère à chaque carrefour : soit la trace complète avec des repères à part, soit une route de 50 points au plus que l’appareil peut suivre.',
  ],
  garminEtrexTrackBtn: ['Track + direction pins', 'Trace + repères de direction'],
  garminEtrexRouteBtn: ['Route (max 50 points)', 'Route (50 points max)'],
  garminEtrexDone: (file: string, pins: number, junctions: number) => [
    `${file} sent — ${pins} direction pins at ${junctions} junctions.`,
    `${file} envoyé — ${pins} repères sur ${junctions} carrefours.`,
  ],
  garminRouteExportSection: ['Export routes', 'Exporter les routes'],
  garminRouteExportDesc: [
    'Reads GPX files saved on the device (internal memory and SD card) and saves them to Downloads.',
    'Lit les fichiers GPX enregistrés sur l’appareil (mémoire interne et carte SD) et les copie dans Téléchargements.',
  ],
  garminRouteExportBtn: ['Export', 'Exporter'],
  garminRouteExportDone: (files: number) =>
    files === 0
      ? ['No route files found.', 'Aucun fichier de route trouvé.']
      : [`${files} file${s(files)} exported.`, `${files} fichier${s(files)} exporté${s(files)}.`],
  garminShareBtn: ['Share…', 'Partager…'],
  garminRouteOnDeviceSection: ['On the device', 'Sur l’appareil'],
  garminRouteOnDeviceReading: ['Reading routes off the device...', 'Lecture des routes de l’appareil…'],
  garminRouteOnDeviceEmpty: ['No routes on the device.', 'Aucune route sur l’appareil.'],
  garminPoiSendSection: ['Send a POI', 'Envoyer un POI'],
  garminPoiSendDesc: [
    "Sends a GPX file (waypoints) to the device's SD card.",
    'Envoie un fichier GPX (waypoints) sur la carte SD de l’appareil.',
  ],
  garminPoiSendBtn: ['Choose a GPX file', 'Choisir un fichier GPX'],
  garminPoiSendDone: ['File sent to the SD card.', 'Fichier envoyé sur la carte SD.'],
  garminPoiRetrieveSection: ['Retrieve POIs', 'Récupérer les POI'],
  garminPoiRetrieveDesc: [
    'Saves all files with places, such as those of Garmin BaseCamp, from the internal memory and the SD card to Downloads.',
    'Copie dans Téléchargements tous les fichiers de lieux, comme ceux de Garmin BaseCamp, de la mémoire interne et de la carte SD.',
  ],
  garminPoiRetrieveBtn: ['Retrieve', 'Récupérer'],
  garminPoiRetrieveDone: (files: number) =>
    files === 0
      ? ['No POI files found.', 'Aucun fichier de POI trouvé.']
      : [`${files} file${s(files)} retrieved.`, `${files} fichier${s(files)} récupéré${s(files)}.`],
  garminPoiOnDeviceSection: ['On the device', 'Sur l’appareil'],
  garminPoiOnDeviceReading: ['Reading POIs off the device...', 'Lecture des POI de l’appareil…'],
  garminPoiOnDeviceEmpty: ['No POIs on the device.', 'Aucun POI sur l’appareil.'],
});
