/*
 * Rebuilds a route or workout from numbered packets. The command that announces the file becomes
 * the header, take checks and collects the packets one at a time, and finish joins them, compares
 * them with the stated totals and the header's checksum, and only then decodes the
 * protocol-buffers content. The readers compare the content with further header values. They
 * report a problem by throwing, which finish turns into a refusal code, so no half-read file gets
 * out.
 */
import { viewOf } from '../../base/bytes.ts';
import { type DeskRoute, type DeskWorkout, deskIntensities } from '../deskContents.ts';
import { checksum } from '../generator/fitFile.ts';

/** Receives files from the app as the C406 does: packet by packet, and then as a whole or not at all. */

const REFUSALS = { badPacket: 2, missingPackets: 3, wrongChecksum: 4, notUnderstood: 5 } as const;

const [WORKOUT, ROUTE] = [0x88, 0x8d];

export interface FileReceiver {
  /** Returns the code of a refusal, or 0. */
  take(packet: Uint8Array): number;
  /**
   * Counts accepted packets only. A refused packet leaves it unchanged, so the same number is
   * expected again.
   */
  count(): number;
  /** Called when all packets were sent. Returns the content of the file, or the code of a refusal. */
  finish(): DeskRoute | DeskWorkout | number;
}

export function receiveFile(header: Uint8Array): FileReceiver {
  const packets: Uint8Array[] = [];
  return {
    count: () => packets.length,
    take(packet) {
      const view = viewOf(packet);
      // Packet numbers start at 1 and must follow without gaps. After two accepted packets only
      // number 3 fits, so repeated and skipped ones are refused.
      const isNext = packet.length >= 13 && view.getUint16(10, true) === packets.length + 1;
      const isSound = isNext && view.getUint32(0) === 0xa55a5aa5 && view.getUint8(12) === packet.length - 13;
      if (!isSound) return REFUSALS.badPacket;
      packets.push(packet);
      return 0;
    },
    finish() {
      const [first] = packets;
      if (!first) return REFUSALS.missingPackets;
      const stated = viewOf(first);
      const file = Uint8Array.from(packets.flatMap((packet) => [...packet.subarray(13)]));
      // The totals come from the first packet. The file length counts the content without the
      // 13-byte packet heads.
      if (stated.getUint16(8, true) !== packets.length || stated.getUint32(4, true) !== file.length) {
        return REFUSALS.missingPackets;
      }
      const isRoute = header[1] === ROUTE;
      const head = viewOf(header);
      if (head.getUint16(isRoute ? 11 : 12, true) !== checksum(file)) return REFUSALS.wrongChecksum;
      // Catches failed checks, messages that break off, and reads beyond the end of a DataView,
      // which throw a RangeError.
      try {
        // Unlike the file length, this includes the packet heads: 3 packets with 500 bytes of
        // content count as 539.
        const sentBytes = packets.reduce((sum, { length }) => sum + length, 0);
        if (isRoute) return readRoute(head, file, sentBytes);
        return header[1] === WORKOUT ? readWorkout(head, file) : REFUSALS.notUnderstood;
      } catch {
        return REFUSALS.notUnderstood;
      }
    },
  };
}

/** The values of a protocol-buffers message, by field number. */
type Fields = Map<number, (number | Uint8Array)[]>;

function fieldsOf(bytes: Uint8Array): Fields {
  const fields: Fields = new Map();
  let at = 0;
  // Reads a number in groups of seven bits, lowest first; a byte under 128 ends it. The bytes 172,
  // 2 give 44 + 2 * 128 = 300. Multiplying avoids the 32-bit limit of shifts.
  const number = () => {
    let value = 0;
    for (let unit = 1; ; unit *= 128) {
      const byte = bytes[at++];
      if (byte === undefined) throw new Error('The message breaks off');
      value += (byte & 127) * unit;
      if (byte < 128) return value;
    }
  };
  while (at < bytes.length) {
    const key = number();
    const value = number();
    const field = Math.floor(key / 8);
    const isNested = key % 8 === 2;
    if (isNested && at + value > bytes.length) throw new Error('The message breaks off');
    const content = isNested ? bytes.subarray(at, at + value) : value;
    if (isNested) at += value;
    // Repeated fields are collected in their order, which the points and steps depend on.
    fields.set(field, [...(fields.get(field) ?? []), content]);
  }
  return fields;
}

/**
 * Undoes the zigzag coding of signed numbers: 1 is -1, 2 is 1, 3 is -2.
 */
const signed = (value: number) => (value % 2 ? -(value + 1) / 2 : value / 2);
/**
 * A missing field gives NaN, which equals nothing, so a check that compares it fails.
 */
const numberOf = (fields: Fields, field: number) => Number(fields.get(field)?.[0]);
const messagesOf = (fields: Fields, field: number) =>
  (fields.get(field) ?? []).map((content) => fieldsOf(content as Uint8Array));
const messageOf = (fields: Fields, field: number) => messagesOf(fields, field)[0]!;

const check = (isRight: boolean, what: string) => {
  if (!isRight) throw new Error(`The ${what} is wrong`);
};

/**
 * The full half circle of 180 degrees is 2 ** 31, so a signed value of 2 ** 30 is 90 degrees.
 */
const placeOf = (point: Fields) => ({
  lat: (signed(numberOf(point, 1)) * 180) / 2 ** 31,
  lon: (signed(numberOf(point, 2)) * 180) / 2 ** 31,
});

function readRoute(head: DataView, file: Uint8Array, sentBytes: number): DeskRoute {
  const view = viewOf(file);
  const line: { lat: number; lon: number }[] = [];
  let at = 0;
  const next = () => {
    const length = view.getUint32(at, true);
    const message = fieldsOf(file.subarray(at + 4, at + 4 + length));
    at += 4 + length;
    return message;
  };
  let steps = 0;
  // Steps follow each other, each after its length, until four bytes of 255 stand in place of a
  // length. The previews come after that mark.
  for (; view.getUint32(at, true) !== 0xffffffff; steps++) {
    const step = next();
    const points = messagesOf(step, 3);
    check(numberOf(step, 2) === points.length && points.length <= 51, 'number of points');
    // Steps after the first leave out their first point: two steps of 51 points make a line of
    // 101.
    line.push(...points.slice(steps ? 1 : 0).map(placeOf));
  }
  at += 4;
  check(head.getUint8(13) === steps, 'number of steps');
  check(head.getUint32(14, true) === sentBytes, 'length of the packets');
  check(head.getUint32(42, true) === at, 'position of the preview');
  let previews = 0;
  // The previews are parsed and counted for the check below, but add nothing to the line.
  for (; at < file.length; previews++) messageOf(next(), 1);
  check(head.getUint32(46, true) === previews, 'length of the preview');
  return { kind: 'route', title: `Route, ${(head.getUint32(6, true) / 1000).toFixed(1)} km`, line };
}

function readWorkout(head: DataView, file: Uint8Array): DeskWorkout {
  const workout = fieldsOf(file);
  let totalS = 0;
  const steps = messagesOf(workout, 2).map((step) => {
    const seconds = numberOf(messageOf(step, 1), 2);
    totalS += seconds;
    // The order decides the meaning: power first, then cadence. A target that is 0 or missing is
    // left out of the text.
    const [watts, rpm] = messagesOf(step, 2).map((target) => signed(numberOf(target, 3)));
    const parts = [
      `${deskIntensities[numberOf(step, 3)]}: ${seconds} s`,
      watts && `${watts} W`,
      rpm && `${rpm} rpm`,
    ];
    return parts.filter(Boolean).join(', ');
  });
  check(numberOf(messageOf(workout, 1), 1) === steps.length, 'number of steps');
  check(head.getUint32(8, true) === totalS, 'total time');
  // Byte 14 holds the length of the name in bytes. The view may start inside a larger buffer, so
  // byteOffset has to be added.
  const name = new Uint8Array(head.buffer, head.byteOffset + 15, head.getUint8(14));
  const stress = (head.getUint16(6, true) / 10).toFixed(1);
  return { kind: 'workout', title: `${new TextDecoder().decode(name)}, TSS ${stress}`, steps };
}
