import type { ModuleEvents } from '../nativeModules.ts';

export interface BondedWatch {
  address: string;
  name: string;
}

export interface AmbitBleEvents {
  /** "adapter_off", or another text for any other reason. */
  AmbitBleDisconnected: { reason: string };
  AmbitBleReconnected: { address: string };
  AmbitBleSyncRequested: undefined;
}

/** Links an Ambit-family watch over Bluetooth LE; its data then comes through `AmbitUsbModule`. */
export interface AmbitBleModule extends ModuleEvents<AmbitBleEvents> {
  /** Answers the address of the linked watch. */
  scanAndConnect(): Promise<string>;
  scanAndConnectTo?(address: string): Promise<string>;
  listBondedWatches?(): Promise<BondedWatch[]>;
  armAutoReconnect?(address: string): Promise<boolean>;
}
