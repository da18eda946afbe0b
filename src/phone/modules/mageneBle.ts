import type { ModuleEvents } from '../nativeModules.ts';

/** Commands and their answers use "cc02", files use "cc03". */
export type MageneChannel = 'cc02' | 'cc03';

export interface MageneDevice {
  address: string;
  name: string;
}

/** A Magene C406 over Bluetooth LE. All values are passed as base64. */
export interface MageneBleModule extends ModuleEvents<{ MageneNotify: { ch: MageneChannel; data: string } }> {
  scan(durationMs: number): Promise<MageneDevice[]>;
  connect(address: string): Promise<{ mtu: number }>;
  disconnect(): Promise<void>;
  getMtu(): Promise<number>;
  write(channel: MageneChannel, base64: string, withResponse: boolean): Promise<void>;
  /** Reads a standard characteristic by its full UUID. */
  read(uuid: string): Promise<string>;
}
