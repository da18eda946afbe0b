import type { BondedWatch } from '../../phone/modules/ambitBle.ts';
import { requiredModule } from '../../phone/requiredModule.ts';

/** Finds and links a watch over Bluetooth LE; its data then comes through the connector. */

export type { BondedWatch } from '../../phone/modules/ambitBle.ts';

const ble = () =>
  requiredModule(
    'AmbitBleModule',
    'The native module AmbitBleModule is missing. Verify its package registration and the native build.',
  );

/** Whether this phone can link watches at all. */
export const reachesWatches = (): boolean => ble().scanAndConnect !== undefined;

/** Both return the address of the linked watch. */
export const scanAndConnect = (): Promise<string> => ble().scanAndConnect();
export async function scanAndConnectTo(address: string): Promise<string> {
  const module = ble();
  return module.scanAndConnectTo ? module.scanAndConnectTo(address) : module.scanAndConnect();
}

export const listBondedWatches = async (): Promise<BondedWatch[]> =>
  (await ble().listBondedWatches?.()) ?? [];

/**
 * Asks the phone to link the watch by itself whenever the watch opens its connection window again. False when the phone
 * can't.
 */
export const armAutoReconnect = async (address: string): Promise<boolean> =>
  Boolean(await ble().armAutoReconnect?.(address));

export const onBleDisconnected = (listener: (event: { reason: string }) => void) =>
  ble().on('AmbitBleDisconnected', listener);
export const onBleReconnected = (listener: (event: { address: string }) => void) =>
  ble().on('AmbitBleReconnected', listener);
export const onBleSyncRequested = (listener: () => void) => ble().on('AmbitBleSyncRequested', listener);
