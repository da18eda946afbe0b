/*
 * Turns raw file bytes into contents for the desk, along two separate paths. A route is decoded
 * from fixed 16-byte track records and accepted only if its summary agrees with them. A workout is
 * first split by messagesOf into numbered FIT messages, where definitions say how the data after
 * them is laid out; workoutOf then picks the workout and its steps, and stepOf puts each step into
 * words. Both paths give null when a stated count contradicts the data.
 */
import { viewOf } from '../../base/bytes.ts';
import { type DeskContent, deskIntensities } from '../deskContents.ts';
import { checksum } from '../generator/fitFile.ts';

/**
 * Reads the files that the app has written to the Aero 60 as the device itself would. Leaves out what the device
 * doesn't understand.
 */

export function routeOf(name: string, files: ReadonlyMap<string, Uint8Array>): DeskContent | null {
  const track = files.get(`Tracks/${name}.track`);
  const summary = files.get(`Tracks/${name}.smy`);
  // The .tinfo file has to exist and be empty: a missing one gives undefined, which also differs
  // from 0.
  if (!track?.length || summary?.length !== 60 || files.get(`Tracks/${name}.tinfo`)?.length !== 0)
    return null;
  const points = viewOf(track);
  const stated = viewOf(summary);
  // Array.from rounds a broken length down, so 40 bytes give two points and the last 8 are
  // ignored.
  const line = Array.from({ length: track.length / 16 }, (_, i) => ({
    lat: points.getInt32(i * 16, true) / 1e6,
    lon: points.getInt32(i * 16 + 4, true) / 1e6,
  }));
  const north = Math.max(...line.map(({ lat }) => lat));
  // Rounding undoes the division by 1e6, so that the two latitudes are compared as whole numbers.
  if (stated.getUint16(2, true) !== line.length || stated.getInt32(4, true) !== Math.round(north * 1e6))
    return null;
  const km = (stated.getUint32(20, true) / 1000).toFixed(1);
  return { kind: 'route', title: `${name}, ${km} km`, line };
}

type Message = Map<number, number | string>;

/** The messages of a small FIT file with their global numbers. Empty if a checksum is wrong. */
function messagesOf(bytes: Uint8Array): [global: number, message: Message][] {
  const view = viewOf(bytes);
  // Running the checksum over data that ends with its own checksum gives 0. The 14-byte header
  // carries one as well.
  if (checksum(bytes) !== 0 || checksum(bytes.subarray(0, 14)) !== 0) return [];
  const forms = new Map<number, { global: number; fields: [number, number, number][] }>();
  const messages: [number, Message][] = [];
  let at = view.getUint8(0);
  while (at < bytes.length - 2) {
    const head = view.getUint8(at);
    const local = head & 15;
    at++;
    // A definition: the global number, a field count, then three bytes for each field. It holds
    // for its local number until another replaces it.
    if (head & 0x40) {
      const count = view.getUint8(at + 4);
      const fields = Array.from({ length: count }, (_, i): [number, number, number] => {
        const field = at + 5 + i * 3;
        return [view.getUint8(field), view.getUint8(field + 1), view.getUint8(field + 2)];
      });
      forms.set(local, { global: view.getUint16(at + 2, true), fields });
      at += 5 + count * 3;
      continue;
    }
    const form = forms.get(local);
    // Without a definition, the length of this record is unknown and nothing after it can be
    // found.
    if (!form) return [];
    const message: Message = new Map();
    for (const [number, size, type] of form.fields) {
      const raw = bytes.subarray(at, at + size);
      const value = type === 7 ? String.fromCharCode(...raw).split('\0')[0]! : littleEndian(raw);
      message.set(number, value);
      at += size;
    }
    messages.push([form.global, message]);
  }
  return messages;
}

/**
 * Multiplies instead of shifting, so that four-byte values stay positive. The bytes 16, 39 give 39
 * * 256 + 16 = 10000.
 */
const littleEndian = (bytes: Uint8Array) => bytes.reduceRight((value, byte) => value * 256 + byte, 0);

/**
 * Keyed by the step's target type. For type 0, 10000 becomes 36.0 km/h; for type 245, 100090
 * becomes 90 % FTP.
 */
const targets: Record<number, (raw: number) => string> = {
  0: (raw) => `${((raw * 3.6) / 1000).toFixed(1)} km/h`,
  3: (raw) => `${raw} rpm`,
  245: (raw) => `${raw - 100000} % FTP`,
  248: (raw) => `${raw - 100000} % LTHR`,
  249: (raw) => `${raw - 100000} % MHR`,
};

export function workoutOf(bytes: Uint8Array): DeskContent | null {
  const messages = messagesOf(bytes);
  const workout = messages.find(([global]) => global === 26)?.[1];
  const steps = messages.filter(([global]) => global === 27).map(([, message]) => message);
  if (!workout || !steps.length || workout.get(6) !== steps.length) return null;
  return { kind: 'workout', title: String(workout.get(8)), steps: steps.map(stepOf) };
}

function stepOf(step: Message): string {
  const number = (field: number) => Number(step.get(field));
  // Durations of type 0 are in milliseconds, the others are taken as centimetres: 300000 is 300 s
  // or 3000 m.
  const length = number(1) === 0 ? `${number(2) / 1000} s` : `${number(2) / 100} m`;
  const target = targets[number(3)] ?? String;
  const [low, high] = [target(number(5)), target(number(6))];
  return `${deskIntensities[number(7)]}: ${length}, ${low === high ? low : `${low} to ${high}`}`;
}
