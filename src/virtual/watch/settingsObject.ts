import { f32, textBytes, u16, u32 } from './byteParts.ts';
import type { WatchModel } from './models.ts';
import { decodeSbem, encodeSbem, entry, type SbemEntry } from './sbem.ts';

const owner = { weight: 7250, maxHr: 188, restHr: 52, height: 179, activityClass: 75, born: '1985-04-12' };
const declination = f32((2 * Math.PI) / 180);
const home = [...u32(Math.round(45.899 * 1e7)), ...u32(Math.round(6.129 * 1e7))];

/** By entry id, in the order in which the watch stores them. */
function initialEntries(model: WatchModel): SbemEntry[] {
  const small = (from: number, ...values: number[]) => values.map((value, i) => entry(from + i, [value]));
  if (model.generation === 'dedozev') {
    return [
      ...small(1, 0, 1, 1),
      entry(6, [0, 0]),
      ...small(7, 0, 2, 0),
      ...small(15, 60, 0, 70),
      ...small(23, 1),
      ...small(39, 0),
      entry(54, home),
      entry(61, u32(1)),
    ];
  }
  if (model.generation === 'traverse') {
    return [
      ...small(1, 0, 1, 1, 0),
      entry(5, declination),
      ...small(6, 1, 1, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 2, 0, 0, 0),
      entry(22, u32(0)),
      ...small(26, 1),
      entry(27, u16(owner.weight)),
      ...small(28, owner.maxHr, owner.restHr, owner.activityClass, owner.height),
      entry(32, textBytes(owner.born)),
      ...small(34, 0, 60, 0),
      ...small(41, 2, 1, 30, 0, 30, 0, 0, 0),
      entry(70, [3, 0, 0]),
    ];
  }
  const vertical = model.codename === 'Kaka';
  // The Vertical has one more entry before the units, and so every later one moves up.
  const up = vertical ? 1 : 0;
  return [
    ...small(1, 0, 1),
    entry(3 + up, [0]),
    entry(4 + up, declination),
    ...small(5 + up, 1, 1, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 2, 0, 0, 0),
    entry(21 + up, u32(0)),
    entry(24 + up, [1]),
    entry(25 + up, u16(owner.weight)),
    ...small(26 + up, owner.maxHr, owner.restHr, owner.activityClass, owner.height),
    entry(30 + up, textBytes(owner.born)),
    ...(vertical ? small(33, 0, 60) : [...small(32, 0, 0, 60), ...small(37, 2), ...small(39, 1)]),
    ...(vertical ? small(39, 0) : []),
    entry(44, [0]),
    entry(67, [1, 0, 0, 0]),
    entry(71, [5, 0]),
  ];
}

export const initialSettings = (model: WatchModel) => encodeSbem(initialEntries(model));

/**
 * What the watch makes of a write. A Dedozev takes the whole object; the others take a group of entries, each in
 * place of the stored one of its id, and keep what the new one is too short for. None when it takes no such write.
 */
export function writtenSettings(model: WatchModel, stored: Uint8Array, sent: Uint8Array): Uint8Array | null {
  const group = decodeSbem(sent);
  const entries = decodeSbem(stored);
  if (!group?.length || !entries || model.codename === 'Kaka') return null;
  if (model.generation === 'dedozev') return encodeSbem(group);

  const seen = new Map<number, number>();
  for (const { id, payload } of group) {
    const occurrence = seen.get(id) ?? 0;
    seen.set(id, occurrence + 1);
    const target = entries.filter((each) => each.id === id)[occurrence];
    if (!target) return null;
    const kept = target.payload.subarray(payload.length);
    target.payload = new Uint8Array([...payload, ...kept]);
  }
  return encodeSbem(entries);
}
