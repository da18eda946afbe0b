import { phone } from '../../phone/phone.ts';
import { requiredModule } from '../../phone/requiredModule.ts';

/** The heart-rate belt; some builds can't reach it. */
export type { SmartSensorInfo } from '../../phone/modules/ambitSmartSensor.ts';

export const isSmartSensorAvailable = (): boolean => phone().native.get('AmbitSmartSensor') !== undefined;

const requireBelt = () => requiredModule('AmbitSmartSensor', 'native-missing');
export const scanSmartSensor = async () => requireBelt().scan();
export const forgetSmartSensor = async () => requireBelt().forget();
