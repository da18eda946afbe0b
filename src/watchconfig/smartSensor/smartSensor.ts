import { phone } from '../../phone/phone.ts';

/** The heart-rate belt; some builds can't reach it. */
export type { SmartSensorInfo } from '../../phone/modules/ambitSmartSensor.ts';

const belt = () => phone().native.get('AmbitSmartSensor');

export const isSmartSensorAvailable = (): boolean => belt() !== undefined;

function requireBelt() {
  const module = belt();
  if (!module) throw new Error('native-missing');
  return module;
}

export const scanSmartSensor = async () => requireBelt().scan();
export const forgetSmartSensor = async () => requireBelt().forget();
