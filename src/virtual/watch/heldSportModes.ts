import { u16 } from '../../base/bytes.ts';
import type { DeskSportMode } from '../deskContents.ts';
import { LEGACY_SPORT_MODES } from './models.ts';
import type { VirtualWatch } from './virtualWatch.ts';

/** A part of the region. Its content may contain further parts. */
interface Piece {
  id: number;
  bytes: Uint8Array;
}

export function inside(bytes: Uint8Array, wanted: number): Uint8Array[] {
  const pieces: Piece[] = [];
  for (let at = 0; at + 4 <= bytes.length && u16(bytes, at) !== 0xffff; at += 4 + u16(bytes, at + 2)) {
    pieces.push({ id: u16(bytes, at), bytes: bytes.subarray(at + 4, at + 4 + u16(bytes, at + 2)) });
  }
  return pieces.filter(({ id }) => id === wanted).map((piece) => piece.bytes);
}

/** Returns the first part with this ID, or an empty one. */
export const first = (bytes: Uint8Array, wanted: number) => inside(bytes, wanted)[0] ?? new Uint8Array();

export const nameAt = (bytes: Uint8Array, width: number): string =>
  new TextDecoder('iso-8859-15').decode(bytes.subarray(0, width)).replace(/\0.*$/s, '');

/** Reads the sport modes in the watch's memory as the watch itself does, in the order of its menu. */
export function heldSportModes({ model, memory }: VirtualWatch): DeskSportMode[] {
  const isFirst = model.generation === 'first';
  const region = isFirst ? LEGACY_SPORT_MODES : model.regions.CustomModes;
  if (!region) return [];
  const root = first(memory.read(region.base, region.size), 3);
  const modes = inside(first(root, 256), 257);
  if (isFirst) return modes.map((mode) => sportMode(first(mode, 258), 16, 22, 30));

  const exercises = modes.map((mode) => ({
    ...sportMode(first(mode, 259), 64, 70, 78),
    screens: inside(first(mode, 261), 262)
      .filter((screen) => u16(first(screen, 263), 2) === 10)
      .map((screen) => inside(screen, 264).map(shownFirst)),
  }));
  const order = (entry: Uint8Array) => u16(first(entry, 766), 0);
  return inside(first(root, 512), 528)
    .sort((a, b) => order(a) - order(b))
    .map((entry): DeskSportMode => {
      const title = nameAt(first(entry, 533), 64);
      const [only, ...others] = inside(entry, 532).flatMap((leg) => exercises[u16(leg, 0)] ?? []);
      if (only && !others.length) return { ...only, title };
      const legs = [only, ...others].map((leg) => leg?.title ?? '?');
      return { kind: 'sportMode', title, settings: legs.join(' → '), screens: [] };
    });
}

/** What a field shows until somebody scrolls through its shortcuts. */
const shownFirst = (field: Uint8Array) => u16(first(field, 265), 2) || u16(first(field, 266), 0) || 0;

const SENSORS = [
  [1, 'heart-rate strap'],
  [256, 'foot pod'],
  [2048, 'bike pod'],
  [128, 'cadence pod'],
  [64, 'power pod'],
] as const;

/** From the autolap field on, both generations store the same numbers in the same order. */
function sportMode(
  bytes: Uint8Array,
  nameWidth: number,
  sensorsAt: number,
  autolapAt: number,
): DeskSportMode {
  const [autolapM, high, low, isLimited] = [0, 2, 4, 6].map((at) => u16(bytes, autolapAt + at));
  const settings = [
    `autolap ${autolapM} m`,
    isLimited && `heart rate ${low} to ${high}`,
    ...SENSORS.map(([bit, name]) => u16(bytes, sensorsAt) & bit && name),
  ];
  return {
    kind: 'sportMode',
    title: nameAt(bytes, nameWidth),
    settings: settings.filter(Boolean).join(', '),
    screens: [],
  };
}
