import { either } from '../base/language.ts';
import { CodedError, type NativeModuleTable } from '../phone/nativeModules.ts';
import { catalogModule } from './catalog/catalogModule.ts';

/** The error of the cable without a watch. */
export const noWatch = () =>
  new CodedError('AMBIT_NOT_FOUND', either('No watch found on USB', 'Aucune montre trouvée en USB'));

type IdleModules = { [Name in keyof NativeModuleTable]: Partial<NativeModuleTable[Name]> };

/**
 * Every device module, with its answers while nothing is attached. The virtual devices aren't fetched until the app
 * asks for something else.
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
 * The device modules of the app without its desk: those that real devices can answer for, and those that the app can't
 * do without. Features that need another module aren't offered.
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
