import { either } from '../base/language.ts';
import { CodedError, type NativeModuleTable } from '../phone/nativeModules.ts';
import { catalogModule } from './catalog/catalogModule.ts';

/** What the cable answers without a watch. */
export const noWatch = () =>
  new CodedError('AMBIT_NOT_FOUND', either('No watch found on USB', 'Aucune montre trouvée en USB'));

type IdleModules = { [Name in keyof NativeModuleTable]: Partial<NativeModuleTable[Name]> };

/**
 * Every device module, with what it answers while nothing is attached: until something else is asked, the virtual
 * devices needn't be fetched.
 */
export const idleModules: IdleModules = {
  AmbitUsbModule: {
    connect: () => Promise.reject(noWatch()),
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

const silent = { on: () => () => {} };

/**
 * The device modules of the app without its desk: those that real devices answer for, and those that it can't do without.
 * What the others are for isn't offered.
 */
export const modulesWithoutDesk = (hasBluetooth: boolean) =>
  ({
    AmbitUsbModule: { ...idleModules.AmbitUsbModule, ...silent },
    AmbitBleModule: { ...idleModules.AmbitBleModule, ...silent },
    GarminModule: silent,
    BrytonUsb: idleModules.BrytonUsb,
    ...(hasBluetooth && {
      HrStrap: { measure: () => Promise.reject(new CodedError('STRAP_NOT_FOUND')) },
      AmbitSmartSensor: { scan: async () => ({ found: false }), forget: async () => {} },
    }),
    AmbitCatalog: catalogModule,
  }) as unknown as Partial<NativeModuleTable>;
