import { base64ToBytes, bytesToBase64 } from '../../../base/bytes.ts';
import { createQueue } from '../../../base/runs.ts';
import type { MageneBleModule, MageneChannel, MageneDevice } from '../../../phone/modules/mageneBle.ts';
import { perPhone, phone } from '../../../phone/phone.ts';
import { requiredModule } from '../../../phone/requiredModule.ts';

/** Every call to the C406's module goes through here, one at a time. */

const SCAN_MS = 6000;
const REPLY_MS = 5000;

const mageneBle = () => requiredModule('MageneBle', 'The Magene module is missing from this build');
const calls = perPhone(createQueue);
const inTurn = <T>(call: (module: MageneBleModule) => Promise<T>): Promise<T> =>
  calls()(async () => call(mageneBle()));

export const isMageneAvailable = (): boolean => phone().native.get('MageneBle') !== undefined;

export const scan = (durationMs = SCAN_MS): Promise<MageneDevice[]> => mageneBle().scan(durationMs);

export const getMtu = (): Promise<number> => mageneBle().getMtu();

export const connect = (address: string): Promise<{ mtu: number }> =>
  inTurn((module) => module.connect(address));

export const disconnect = (): Promise<void> => inTurn((module) => module.disconnect());

export const write = (
  channel: MageneChannel,
  bytes: Uint8Array | readonly number[],
  withResponse = true,
): Promise<void> =>
  inTurn((module) => module.write(channel, bytesToBase64(Uint8Array.from(bytes)), withResponse));

export const read = (uuid: string): Promise<Uint8Array> =>
  inTurn(async (module) => base64ToBytes(await module.read(uuid)));

/** Returns the function that ends the subscription. */
export function onNotify(listener: (channel: MageneChannel, value: Uint8Array) => void): () => void {
  const module = phone().native.get('MageneBle');
  return module?.on('MageneNotify', ({ ch, data }) => listener(ch, base64ToBytes(data))) ?? (() => {});
}

const beginsWith = (value: Uint8Array, prefix: readonly number[]) =>
  prefix.every((byte, at) => value[at] === byte);

/**
 * Sends a command and returns the first reply that begins with `prefix`, or null when the time is up. The time runs
 * from now, even while other calls have their turn.
 */
export async function command(
  request: readonly number[],
  prefix: readonly number[] = [],
  timeoutMs = REPLY_MS,
): Promise<Uint8Array | null> {
  let settle: (reply: Uint8Array | null) => void = () => {};
  const reply = new Promise<Uint8Array | null>((resolve) => {
    settle = resolve;
  });
  const stopListening = onNotify((channel, value) => {
    if (channel === 'cc02' && beginsWith(value, prefix)) settle(value);
  });
  const stopTimer = phone().clock.after(timeoutMs, () => settle(null));
  try {
    await write('cc02', request);
    return await reply;
  } finally {
    stopTimer();
    stopListening();
  }
}
