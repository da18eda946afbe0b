import { le32 } from '../../../base/bytes.ts';
import { wholeNumber } from '../../../base/figures.ts';
import { createJobQueue, type OnWaiting } from '../../../base/runs.ts';
import { perPhone, phone } from '../../../phone/phone.ts';
import { command, connect, disconnect, read } from './transport.ts';

const exchanges = perPhone(createJobQueue);

/**
 * Everything that talks to a C406 runs in here, over one connection at a time, whichever screen asked for it. The other
 * operations expect that open connection, so they never call this themselves.
 */
export const withMagene = <T>(
  address: string,
  work: (mtu: number) => Promise<T>,
  onWaiting?: OnWaiting,
): Promise<T> =>
  exchanges().run(async () => {
    const { mtu } = await connect(address);
    try {
      return await work(mtu);
    } finally {
      await disconnect().catch(() => {});
    }
  }, onWaiting);

/** Whether a reply confirms that the command was done. */
export const isDone = (reply: Uint8Array | null): reply is Uint8Array =>
  reply !== null && reply.length >= 3 && reply[2] === 0;

export interface MageneDeviceInfo {
  manufacturer: string | null;
  model: string | null;
  serial: string | null;
  firmware: string | null;
  hardware: string | null;
  software: string | null;
}

const standardUuid = (id: number) => `0000${id.toString(16).padStart(4, '0')}-0000-1000-8000-00805f9b34fb`;

async function readText(id: number): Promise<string | null> {
  try {
    const bytes = await read(standardUuid(id));
    return String.fromCharCode(...bytes)
      .replace(/\0+$/, '')
      .trim();
  } catch {
    return null;
  }
}

export const readInfo = async (): Promise<MageneDeviceInfo> => ({
  manufacturer: await readText(0x2a29),
  model: await readText(0x2a24),
  serial: await readText(0x2a25),
  firmware: await readText(0x2a26),
  hardware: await readText(0x2a27),
  software: await readText(0x2a28),
});

/** Percent. */
export const readBattery = (): Promise<number | null> =>
  read(standardUuid(0x2a19)).then(
    ([percent]) => percent ?? null,
    () => null,
  );

const isAnswered = async (request: readonly number[], timeoutMs?: number): Promise<boolean> =>
  (await command(request, request.slice(0, 2), timeoutMs)) !== null;

/** Sets the device's clock to the phone's time. */
export const setTime = (): Promise<boolean> =>
  isAnswered([0x40, 0x4e, ...le32(Math.floor(phone().clock.now() / 1000))]);

/** East of Greenwich is positive. */
export const localOffsetSeconds = (): number => -new Date(phone().clock.now()).getTimezoneOffset() * 60;

export async function setTimezone(offsetSeconds = localOffsetSeconds()): Promise<boolean> {
  const hours = await isAnswered([0x40, 0x4f, wholeNumber(offsetSeconds / 3600) & 255]);
  const seconds = await isAnswered([0x40, 0x57, ...le32(offsetSeconds)]);
  return hours || seconds;
}

/** Makes the device take its altitude from GPS. */
export const altitudeCorrect = (): Promise<boolean> => isAnswered([0x40, 0x55], 8000);
