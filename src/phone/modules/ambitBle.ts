import type { ModuleEvents } from '../nativeModules.ts';

export interface BondedWatch {
  address: string;
  name: string;
}

export interface AmbitBleEvents {
  /** "adapter_off", or another text for other reasons. */
  AmbitBleDisconnected: { reason: string };
  AmbitBleReconnected: { address: string };
  AmbitBleSyncRequested: undefined;
}

/** Connects an Ambit-family watch over Bluetooth LE. Its data then comes through `AmbitUsbModule`. */
export interface AmbitBleModule extends ModuleEvents<AmbitBleEvents> {
  /** Returns the address of the connected watch. */
  scanAndConnect(): Promise<string>;
  scanAndConnectTo?(address: string): Promise<string>;
  listBondedWatches?(): Promise<BondedWatch[]>;
  armAutoReconnect?(address: string): Promise<boolean>;
}
