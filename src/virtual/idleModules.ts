import { either } from '../base/language.ts';
import { CodedError, type NativeModuleTable } from '../phone/nativeModules.ts';
import { catalogModule } from './catalog/catalogModule.ts';

type IdleModules = { [Name in keyof NativeModuleTable]: Partial<NativeModuleTable[Name]> };

/**
 * Every device module, with what it answers while nothing is attached: until something else is asked, the virtual
 * devices needn't be fetched.
 */
export const idleModules: IdleModules = {
  AmbitUsbModule: {
    connect: () =>
      Promise.reject(
        new CodedError('AMBIT_NOT_FOUND', either('No watch found on USB', 'Aucune montre trouvée en USB')),
      ),
    disconnect: async () => {},
    detectAttachedDeviceType: async () => 'none',
    listDevices: async () => [],
    selectDevice: async () => {},
    wasLaunchedViaUsbAttach: async () => false,
  },
  AmbitBleModule: {
    listBondedWatches: async () => [],
    armAutoReconnect: async () => false,
  },
  GarminModule: {},
  GarminMtp: {},
  AmbitSmartSensor: {},
  ScaleBle: {},
  HrStrap: {},
  PolarSleep: {},
  BrytonUsb: {
    detect: async () => ({ plugged: false, granted: false }),
  },
  MageneBle: {},
  AmbitCatalog: catalogModule,
};
