import type { ModuleEvents } from '../nativeModules.ts';

/** Commands and their answers go over "cc02", files over "cc03". */
export type MageneChannel = 'cc02' | 'cc03';

export interface MageneDevice {
  address: string;
  name: string;
}

/** A Magene C406 over Bluetooth LE. All values go as base64. */
export interface MageneBleModule extends ModuleEvents<{ MageneNotify: { ch: MageneChannel; data: string } }> {
  scan(durationMs: number): Promise<MageneDevice[]>;
  connect(address: string): Promise<{ mtu: number }>;
  disconnect(): Promise<void>;
  getMtu(): Promise<number>;
  write(channel: MageneChannel, base64: string, withResponse: boolean): Promise<void>;
  /** Of a standard characteristic, by its full UUID. */
  read(uuid: string): Promise<string>;
}
