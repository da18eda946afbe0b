import { defineTexts } from '../../base/defineTexts.ts';

export const smartSensorTexts = defineTexts({
  experimentalSmartSensorDesc: [
    'Suunto Smart Sensor heart-rate belt over Bluetooth.',
    'Ceinture cardiaque Suunto Smart Sensor en Bluetooth.',
  ],
  smartSensorScanBtn: ['Scan for belt', 'Chercher la ceinture'],
  smartSensorScanning: ['Scanning...', 'Recherche…'],
  smartSensorNotFound: [
    'No Smart Sensor found. Put the belt on (needs skin contact to advertise) and try again.',
    'Aucun Smart Sensor trouvé. Mettez la ceinture (elle ne se signale qu’au contact de la peau) et réessayez.',
  ],
  smartSensorForgetBtn: ['Forget', 'Oublier'],
  smartSensorNativeMissing: [
    "The Smart Sensor Bluetooth module isn't in this build yet - rebuild the app to enable it.",
    'Le module Bluetooth Smart Sensor n’est pas encore dans cette version - recompilez l’application pour l’activer.',
  ],
  smartSensorBattery: ['Battery', 'Batterie'],
  smartSensorHeartRate: ['Heart rate', 'Fréquence cardiaque'],
  smartSensorNoReading: ['no reading', 'aucune mesure'],
});
