import { defineTexts } from './defineTexts.ts';

export const smartSensorTexts = defineTexts({
  experimentalSmartSensorDesc: ['Experimental smart sensor desc', 'Experimental smart sensor desc'],
  smartSensorScanBtn: ['Smart sensor scan btn', 'Smart sensor scan btn'],
  smartSensorScanning: ['Smart sensor scanning', 'Smart sensor scanning'],
  smartSensorNotFound: ['Smart sensor not found', 'Smart sensor not found'],
  smartSensorForgetBtn: ['Smart sensor forget btn', 'Smart sensor forget btn'],
  smartSensorNativeMissing: ['Smart sensor native missing', 'Smart sensor native missing'],
  smartSensorBattery: ['Smart sensor battery', 'Smart sensor battery'],
  smartSensorHeartRate: ['Smart sensor heart rate', 'Smart sensor heart rate'],
  smartSensorNoReading: ['Smart sensor no reading', 'Smart sensor no reading'],
});
