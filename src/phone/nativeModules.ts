import type { AmbitBleModule } from './modules/ambitBle.ts';
import type { AmbitCatalogModule } from './modules/ambitCatalog.ts';
import type { AmbitSmartSensorModule } from './modules/ambitSmartSensor.ts';
import type { AmbitUsbModule } from './modules/ambitUsb.ts';
import type { BrytonUsbModule } from './modules/brytonUsb.ts';
import type { GarminModule } from './modules/garmin.ts';
import type { GarminMtpModule } from './modules/garminMtp.ts';
import type { HrStrapModule } from './modules/hrStrap.ts';
import type { MageneBleModule } from './modules/mageneBle.ts';
import type { PolarSleepModule } from './modules/polarSleep.ts';
import type { ScaleBleModule } from './modules/scaleBle.ts';

/** The device modules by name. The first three are required, the others may be missing. */
export interface NativeModuleTable {
  AmbitUsbModule: AmbitUsbModule;
  AmbitBleModule: AmbitBleModule;
  GarminModule: GarminModule;
  GarminMtp: GarminMtpModule;
  AmbitSmartSensor: AmbitSmartSensorModule;
  ScaleBle: ScaleBleModule;
  HrStrap: HrStrapModule;
  PolarSleep: PolarSleepModule;
  BrytonUsb: BrytonUsbModule;
  MageneBle: MageneBleModule;
  AmbitCatalog: AmbitCatalogModule;
}

export type NativeModuleName = keyof NativeModuleTable;

export type ModuleEventsOf<Name extends NativeModuleName> = NativeModuleTable[Name] extends {
  eventTypes?: infer Events;
}
  ? NonNullable<Events>
  : Record<never, never>;

export interface NativeModules {
  get<Name extends NativeModuleName>(name: Name): NativeModuleTable[Name] | undefined;
}

/** An error that callers recognise by its code. */
export class CodedError extends Error {
  readonly code: string;
  constructor(code: string, message = code) {
    super(message);
    this.code = code;
  }
}

export const codeOf = (error: unknown): string | undefined =>
  error instanceof Error && 'code' in error && typeof error.code === 'string' ? error.code : undefined;

/** Events of a module. Each subscription returns the function that ends it. */
export interface ModuleEvents<Events> {
  /** Only carries the type of the events. It doesn't exist at run time. */
  readonly eventTypes?: Events;
  on<Name extends keyof Events>(event: Name, listener: (payload: Events[Name]) => void): () => void;
}
