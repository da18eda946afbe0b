/*
 * Simulates a Bluetooth bike computer behind the interface of the phone's native module. Writes to
 * channel cc02 go to takeCommand, which opens or ends a file transfer or lets answer build a
 * reply; other writes are packets for the current file receiver. Replies and credits come back a
 * little later as events on cc02, and ride files as packets on cc03. Lasting state sits in one
 * memory object, and onChange reports its changes so that the caller can store them. The device
 * must be switched on before connect can succeed.
 */
import { base64ToBytes, bytesToBase64, concat, le16, le32 } from '../../base/bytes.ts';
import { DAY_MS } from '../../base/calendarDays.ts';
import { either } from '../../base/language.ts';
import { sleep } from '../../phone/clock.ts';
import type { MageneBleModule, MageneChannel } from '../../phone/modules/mageneBle.ts';
import { CodedError, type ModuleEventsOf } from '../../phone/nativeModules.ts';
import { phone } from '../../phone/phone.ts';
import { createCable } from '../cable.ts';
import { createCallRunner } from '../callControl.ts';
import type { DeskContent, DeskWorkout } from '../deskContents.ts';
import { createEvents, type EventSource } from '../events.ts';
import type { SportKind } from '../generator/activities.ts';
import { toFit } from '../generator/encodeFit.ts';
import { textZ } from '../watch/byteParts.ts';
import { activityOf, newLog, type WatchLog } from '../watch/watchLogs.ts';
import { type FileReceiver, receiveFile } from './mageneFiles.ts';
import { freshMemory, isSettingsBlock, type MageneMemory, pagesOf } from './mageneMemory.ts';

export type VirtualMagene = ReturnType<typeof createMagene>;

export interface MageneOptions {
  events?: EventSource<ModuleEventsOf<'MageneBle'>>;
  onChange?: () => void;
  kept?: MageneMemory | null;
  mtu?: number;
  /** How the device reports the number of packets that it accepts. "never" stands for old firmware. */
  credits?: 'steady' | 'once' | 'never';
  delayMs?: number;
}

const maker = { manufacturer: 107, product: 406, serial: 4060123 };
const CREDIT = 8;
const FRAMES_AT_ONCE = 20;
const FRAMES_PAUSE_MS = 15;
const STORING_MS = 1000;
const FIRST_SEED = 950;

const texts: Record<string, string> = {
  '2a29': 'Magene',
  '2a24': 'C406',
  '2a25': '4060123',
  '2a26': '1.42',
  '2a27': '2.0',
  '2a28': '1.42.7',
};

/** A workout replaces another one with the same name, whatever its stress score. */
const nameOf = ({ title }: DeskWorkout) => title.replace(/, TSS [\d.]+$/, '');

/**
 * The start in whole seconds identifies a ride in the list, as a cursor and in each packet of its
 * file: 1700000000000 ms becomes 1700000000, which fits into four bytes.
 */
export const rideId = ({ startMs }: WatchLog): number => startMs / 1000;

export function createMagene(options: MageneOptions = {}) {
  const { events = createEvents(), onChange = () => {}, mtu = 247, credits = 'steady' } = options;
  const control = createCallRunner(options.delayMs);
  const memory =
    options.kept ??
    freshMemory(
      [5, 2].map((daysAgo, i) => newLog('ride', FIRST_SEED + i, phone().clock.now() - daysAgo * DAY_MS)),
    );
  const address = 'C4:06:5A:01:23:45';
  const link = createCable(
    control,
    'NOT_CONNECTED',
    either('The C406 is not connected', 'Le C406 n’est pas connecté'),
  );
  let isOn = false;
  let receiver: FileReceiver | undefined;

  // Sends nothing once the line is closed. A long transfer passes the line that it began on, so
  // that its packets don't end up on a later connection.
  const notify = (ch: MageneChannel, data: Uint8Array | number[], own = link.line()) => {
    if (own?.isOpen()) events.emit('MageneNotify', { ch, data: bytesToBase64(Uint8Array.from(data)) });
  };
  /** For what the device does by itself a moment later. */
  const soon = (ms: number, work: () => void) => {
    // The line is taken now and not when the timer fires, so work that was planned for a
    // connection is dropped if that connection closes first.
    const own = link.line();
    phone().clock.after(ms, () => own?.isOpen() && work());
  };
  const grant = (packets: number) => notify('cc02', [0x40, 0x8c, 0, packets]);
  const refuse = (reason: number) => notify('cc02', [0x40, 0x8c, reason]);

  /** Returns the answer to a command, or null if the command has none. */
  function answer([code = 0, ...content]: number[]): number[] | null {
    // The four zero bytes let every case read a 32-bit value even if the command has less content.
    // A ride list request without a cursor therefore reads 0 and gets the first page.
    const view = new DataView(Uint8Array.from([...content, 0, 0, 0, 0]).buffer);
    switch (code) {
      case 0x40:
        return [0, ...memory.profile];
      case 0x41:
        // Five single bytes and three 16-bit values make 11. Any other length leaves the old
        // profile in place.
        if (content.length !== 11) return [1];
        memory.profile = content;
        return [0];
      case 0x42:
        return [0, ...memory.pages];
      case 0x43:
        if (!pagesOf(content)) return [1];
        // The answer 2 goes out long before the pages are stored. Since takeCommand has reported
        // its change by then, the late one needs its own onChange.
        soon(STORING_MS, () => {
          memory.pages = content;
          onChange();
        });
        return [2];
      case 0x49:
        return rideListPage(view.getUint32(0, true));
      case 0x4a:
        return sendRide(view.getUint32(0, true));
      case 0x4c:
        return [0, ...memory.settings];
      case 0x4d:
        // The old settings are needed for the check: the length and the first four bytes have to
        // stay as they were.
        if (!isSettingsBlock(content, memory.settings)) return [1];
        memory.settings = content;
        return [0];
      case 0x4e:
        memory.clockS = view.getUint32(0, true);
        return [0];
      case 0x4f:
        memory.zoneHours = view.getInt8(0);
        return [0];
      case 0x57:
        memory.zoneS = view.getInt32(0, true);
        return [0];
      case 0x55:
        memory.altitudeFixes++;
        return [0];
      default:
        return null;
    }
  }

  // Lists the ride numbers that follow the cursor, which is the last number of the page before. A
  // cursor that isn't found makes indexOf return -1, so the list starts again from the beginning.
  function rideListPage(cursor: number): number[] {
    const ids = memory.rides.map(rideId);
    const from = cursor ? ids.indexOf(cursor) + 1 : 0;
    // Of the 8 bytes, 3 are Bluetooth overhead, 2 are the lead and code of the reply, and 3 are
    // the status, count and "more" flag. An MTU of 247 leaves room for 59 numbers.
    const room = Math.floor((mtu - 8) / 4);
    const page = ids.slice(from, from + room);
    return [0, page.length, from + room < ids.length ? 1 : 0, ...page.flatMap(le32)];
  }

  function sendRide(id: number): number[] {
    const ride = memory.rides.find((each) => rideId(each) === id);
    if (!ride) return [1];
    const file = toFit(activityOf(ride), maker);
    // Takes off 3 bytes of Bluetooth overhead and the 13-byte head built below. With an MTU of
    // 247, each packet carries up to 231 bytes, so a file of 10000 bytes needs 44 packets.
    const size = mtu - 3 - 13;
    const count = Math.ceil(file.length / size);
    let sent = 0;
    const own = link.line();
    // Sends one burst and plans the next. The counter lives outside, so each burst goes on where
    // the last one stopped: 44 packets leave as 20, 20 and 4.
    const sendSome = () => {
      for (const end = Math.min(count, sent + FRAMES_AT_ONCE); sent < end; sent++) {
        // Holds the ride number, the number of packets still to come, and the packet's own index
        // from 0. The last packet is the one with 0 to come.
        const head = [...le32(id), ...le32(count - 1 - sent), 0, 0, ...le16(sent), 0];
        notify('cc03', concat(head, file.subarray(sent * size, (sent + 1) * size)), own);
      }
      if (sent < count && own?.isOpen()) phone().clock.after(FRAMES_PAUSE_MS, sendSome);
    };
    soon(1, sendSome);
    return [0];
  }

  function takeCommand(bytes: Uint8Array): void {
    const [lead, code = 0, ...content] = bytes;
    if (lead !== 0x40) return;
    // Both codes announce a file. A new header replaces a receiver that is still open, and the
    // packets it had taken are lost.
    if (code === 0x88 || code === 0x8d) {
      receiver = receiveFile(bytes);
      if (credits !== 'never') soon(50, () => grant(CREDIT));
      return;
    }
    const reply = code === 0x52 ? endFile() : answer([code, ...content]);
    // Unknown commands and the end of a file have no reply here. Every other command counts as a
    // change, even one that only reads.
    if (!reply) return;
    onChange();
    soon(5, () => notify('cc02', [0x40, code, ...reply]));
  }

  function takePacket(bytes: Uint8Array): void {
    // A packet without an announced file is refused with 1. An accepted packet gives 0, which the
    // ?? operator leaves alone.
    const refusal = receiver?.take(bytes) ?? 1;
    // With steady credits, every eighth accepted packet earns eight more. With "once", the app has
    // only the grant that followed the header.
    if (refusal) refuse(refusal);
    else if (credits === 'steady' && receiver!.count() % CREDIT === 0) soon(10, () => grant(CREDIT));
  }

  /** The app expects no answer. Only a refusal is reported. */
  function endFile(): null {
    const content = receiver?.finish() ?? 1;
    receiver = undefined;
    if (typeof content === 'number') refuse(content);
    else if (content.kind === 'route') memory.route = content;
    else memory.workouts = [...memory.workouts.filter((held) => nameOf(held) !== nameOf(content)), content];
    onChange();
    return null;
  }

  async function scan(durationMs: number) {
    const { clock } = phone();
    const end = clock.now() + durationMs;
    // Looks again every 200 ms, so a device that is switched on during the scan is still found,
    // and the scan then ends early.
    while (!isOn && clock.now() < end) await sleep(clock, 200);
    return isOn ? [{ address, name: 'C406-0123' }] : [];
  }

  const module: MageneBleModule = {
    on: events.on,
    scan: (durationMs) => control.run('scan', [durationMs], () => scan(durationMs)),
    connect: (to) =>
      control.run('connect', [to], async () => {
        if (!isOn || to !== address) {
          await sleep(phone().clock, 1500);
          throw new CodedError('UNREACHABLE', either('The C406 does not answer', 'Le C406 ne répond pas'));
        }
        link.plugIn();
        onChange();
        return { mtu };
      }),
    disconnect: () =>
      control.run('disconnect', [], () => {
        link.unplug('The link was closed');
        onChange();
      }),
    getMtu: () => link.call('getMtu', [], () => mtu),
    write: (channel, base64, withResponse) =>
      link.call('write', [channel, base64, withResponse], () => {
        const bytes = base64ToBytes(base64);
        if (channel === 'cc02') takeCommand(bytes);
        else takePacket(bytes);
      }),
    read: (uuid) =>
      link.call('read', [uuid], () => {
        // Only UUIDs built on the Bluetooth base are recognised, in lower case. Their four
        // variable digits select the characteristic, such as 2a19 for the battery level in
        // percent.
        const id = /^0000([0-9a-f]{4})-0000-1000-8000-00805f9b34fb$/.exec(uuid)?.[1] ?? '';
        if (id === '2a19') return bytesToBase64(Uint8Array.of(76));
        const text = texts[id];
        if (!text) throw new CodedError('NO_CHARACTERISTIC', `There is no characteristic ${uuid}`);
        return bytesToBase64(textZ(text));
      }),
  };
  return {
    control,
    address,
    memory,
    module,
    /** Brings the device into range and wakes it up. */
    switchOn() {
      isOn = true;
    },
    switchOff() {
      isOn = false;
      link.unplug(either('The link to the C406 was lost', 'La liaison avec le C406 a été perdue'));
    },
    isOn: () => isOn,
    isLinked: link.isPlugged,
    record(sport: SportKind) {
      const { rides } = memory;
      // The seed grows with the number of rides, so each recorded ride gets a different one from
      // those before it.
      rides.push(newLog(sport, FIRST_SEED + rides.length, phone().clock.now(), rides));
      onChange();
    },
    contents: (): DeskContent[] => [
      { kind: 'screens', maker: 'magene', screens: pagesOf(memory.pages) ?? [] },
      ...(memory.route ? [memory.route] : []),
      ...memory.workouts,
    ],
  };
}
