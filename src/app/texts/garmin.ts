import { defineTexts } from '../../base/defineTexts.ts';
import { countedBoth } from '../../base/plurals.ts';

export const garminTexts = defineTexts({
  garminCableOnly: [
    'This app doesn’t read Garmin watches over Bluetooth, so that it doesn’t interfere with Garmin’s own apps.',
    'Pour ne pas gêner les apps de Garmin, cette app ne lit pas les montres Garmin en Bluetooth.',
  ],
  garminInternalMemoryWarning: [
    'Files go only to the memory card, into its folder Garmin\\GPX: the device’s own memory is never changed.',
    'Les fichiers ne vont que sur la carte mémoire, dans le dossier Garmin\\GPX : la mémoire de l’appareil n’est jamais modifiée.',
  ],
  garminNoSdCardMsg: [
    'The device has no memory card. Put one in to send files to it.',
    'L’appareil n’a pas de carte mémoire. Insérez-en une pour lui envoyer des fichiers.',
  ],
  garminRouteSendSection: ['Send a route', 'Envoyer un itinéraire'],
  garminRouteSendDesc: [
    'Puts a GPX file with a route on the device’s memory card.',
    'Met un fichier GPX avec un itinéraire sur la carte mémoire de l’appareil.',
  ],
  garminRouteSendBtn: ['Choose a GPX file', 'Choisir un fichier GPX'],
  garminRouteSendDone: ['File sent to the memory card.', 'Fichier envoyé sur la carte mémoire.'],
  garminEtrexSection: ['Send with direction pins (eTrex)', 'Envoyer avec repères de direction (eTrex)'],
  garminEtrexDesc: [
    'The device does not announce turns along a track. dravik adds a pin at each junction: as a full track with separate pins, or as a route of at most 50 points that the device can navigate.',
    'L’appareil n’annonce pas les virages le long d’une trace. dravik ajoute un repère à chaque carrefour : soit la trace complète avec des repères à part, soit un itinéraire de 50 points au plus que l’appareil peut suivre.',
  ],
  garminEtrexTrackBtn: ['Track + direction pins', 'Trace + repères de direction'],
  garminEtrexRouteBtn: ['Route (max 50 points)', 'Itinéraire (50 points max)'],
  garminEtrexDone: (file: string, pinCount: number, junctionCount: number) => {
    const pins = countedBoth(pinCount, 'direction pin', 'repère');
    const junctions = countedBoth(junctionCount, 'junction', 'carrefour');
    return [
      `${file} sent — ${pins[0]} at ${junctions[0]}.`,
      `${file} envoyé — ${pins[1]} sur ${junctions[1]}.`,
    ];
  },
  garminRouteExportSection: ['Export routes', 'Exporter les itinéraires'],
  garminRouteExportDesc: [
    'Reads GPX files saved on the device (internal memory and memory card) and saves them to Downloads.',
    'Lit les fichiers GPX enregistrés sur l’appareil (mémoire interne et carte mémoire) et les copie dans Téléchargements.',
  ],
  garminRouteExportBtn: ['Export', 'Exporter'],
  garminRouteExportDone: (files: number) =>
    files === 0
      ? ['No route files found.', 'Aucun fichier d’itinéraire trouvé.']
      : countedBoth(files, 'file exported.|files exported.', 'fichier exporté.|fichiers exportés.'),
  garminShareBtn: ['Share…', 'Partager…'],
  garminRouteOnDeviceSection: ['On the device', 'Sur l’appareil'],
  garminRouteOnDeviceReading: ['Reading routes off the device…', 'Lecture des itinéraires de l’appareil…'],
  garminRouteOnDeviceEmpty: ['No routes on the device.', 'Aucun itinéraire sur l’appareil.'],
  garminPoiSendSection: ['Send a POI', 'Envoyer un POI'],
  garminPoiSendDesc: [
    'Puts a GPX file with POIs on the device’s memory card.',
    'Met un fichier GPX avec des POI sur la carte mémoire de l’appareil.',
  ],
  garminPoiSendBtn: ['Choose a GPX file', 'Choisir un fichier GPX'],
  garminPoiSendDone: ['File sent to the memory card.', 'Fichier envoyé sur la carte mémoire.'],
  garminPoiRetrieveSection: ['Retrieve POIs', 'Récupérer les POI'],
  garminPoiRetrieveDesc: [
    'Saves all files with POIs, such as those of Garmin BaseCamp, from the internal memory and the memory card to Downloads.',
    'Copie dans Téléchargements tous les fichiers de POI, comme ceux de Garmin BaseCamp, de la mémoire interne et de la carte mémoire.',
  ],
  garminPoiRetrieveBtn: ['Retrieve', 'Récupérer'],
  garminPoiRetrieveDone: (files: number) =>
    files === 0
      ? ['No POI files found.', 'Aucun fichier de POI trouvé.']
      : countedBoth(files, 'file retrieved.|files retrieved.', 'fichier récupéré.|fichiers récupérés.'),
  garminPoiOnDeviceSection: ['On the device', 'Sur l’appareil'],
  garminPoiOnDeviceReading: ['Reading POIs off the device…', 'Lecture des POI de l’appareil…'],
  garminPoiOnDeviceEmpty: ['No POIs on the device.', 'Aucun POI sur l’appareil.'],
});
