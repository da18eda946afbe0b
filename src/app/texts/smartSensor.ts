import { defineTexts } from '../../base/defineTexts.ts';

export const smartSensorTexts = defineTexts({
  experimentalSmartSensorDesc: [
    'See your heart rate and the battery of your Suunto heart-rate strap.',
    'Consultez votre fréquence cardiaque et la batterie de votre ceinture cardio Suunto.',
  ],
  smartSensorScanBtn: ['Find my strap', 'Trouver ma ceinture'],
  smartSensorScanning: ['Looking for your strap…', 'Recherche de votre ceinture…'],
  smartSensorNotFound: [
    'No strap found. It responds only while you wear it: moisten it, put it on and try again.',
    'Aucune ceinture trouvée. Elle ne répond que lorsque vous la portez : humidifiez-la, mettez-la et réessayez.',
  ],
  smartSensorForgetBtn: ['Forget this strap', 'Oublier cette ceinture'],
  smartSensorNativeMissing: [
    'This device can’t reach a Smart Sensor.',
    'Cet appareil ne peut pas se connecter à un Smart Sensor.',
  ],
  smartSensorBattery: ['Battery', 'Batterie'],
  smartSensorHeartRate: ['Heart rate', 'Fréquence cardiaque'],
  smartSensorNoReading: ['no reading', 'aucune mesure'],
});
