import type { ModuleEvents } from '../nativeModules.ts';

export interface ScaleBleEvents {
  /** One advertisement of any scale nearby, its 20 bytes as hex; `rssi` in dBm. */
  ScaleBleAdvert: { hex: string; rssi: number };
  /** The scan failed and has ended. */
  ScaleBleError: { code: number };
}

/** Bathroom scales that send their readings in Bluetooth advertisements, without pairing. */
export interface ScaleBleModule extends ModuleEvents<ScaleBleEvents> {
  /** Resolves once the scan is running. A scan that is already running continues. */
  start(): Promise<void>;
  stop(): Promise<void>;
}
