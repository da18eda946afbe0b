import { AMBIT3_SETTINGS_FIELDS, TRAVERSE_SETTINGS_FIELDS } from './fieldTables.ts';
import type { SettingField } from './watchSetting.ts';

/** What a watch expects when one of its settings changes: always a whole group of entries. */

export type WriteFamily = 'ambit3' | 'traverse';
type WriteGroup = 'general' | 'units' | 'units_mode' | 'personal';

const FIELDS: Record<WriteFamily, readonly SettingField[]> = {
  ambit3: AMBIT3_SETTINGS_FIELDS,
  traverse: TRAVERSE_SETTINGS_FIELDS,
};

const perFamily = <T>(make: (fields: readonly SettingField[]) => T): Record<WriteFamily, T> => ({
  ambit3: make(FIELDS.ambit3),
  traverse: make(FIELDS.traverse),
});

/** The group that each setting is sent with. */
export const KEY_SCREEN = perFamily(
  (fields): ReadonlyMap<string, WriteGroup> =>
    new Map(fields.map(({ key, screen }) => [key, key === 'units_mode' ? key : screen!])),
);

/** Entry ids in the order in which they are sent. Some belong to settings that the app doesn't know. */
export const WRITE_TEMPLATES: Record<WriteFamily, Record<WriteGroup, readonly number[]>> = {
  ambit3: {
    general: [37, 39, 2, 5, 6, 4, 34, 33, 32, 3, 67, 44, 20, 17, 18],
    units: [1, 67, 44, 19, 8, 9, 15, 10, 16, 11, 12, 13, 14],
    units_mode: [7],
    personal: [28, 30, 24, 29, 26, 27, 25, 67, 44],
  },
  traverse: {
    general: [41, 42, 2, 6, 7, 5, 35, 36, 34, 47, 43, 44, 45, 46, 4, 48, 21, 18, 19, 3],
    units: [1, 48, 20, 9, 10, 16, 11, 17, 12, 13, 14, 15],
    units_mode: [8],
    personal: [30, 32, 26, 31, 28, 29, 27, 48],
  },
};

/** Entries that are one byte, 0 or 1: the storm alarm and the dark display. */
export const BOOL_ENTRIES: Record<WriteFamily, readonly number[]> = { ambit3: [39, 32], traverse: [42, 47] };

const NO_OR_YES = [0, 1];
const choiceValues = (family: WriteFamily): [number, readonly number[]][] =>
  FIELDS[family]
    .filter(({ kind, entryId }) => kind === 'enum' && !BOOL_ENTRIES[family].includes(entryId))
    .map(({ entryId, choices = [] }) => [entryId, choices.map(({ value }) => value)]);

/** The valid values of an entry's first byte. */
export const ENUM_VALUES: Record<WriteFamily, ReadonlyMap<number, readonly number[]>> = {
  ambit3: new Map([...choiceValues('ambit3'), [44, NO_OR_YES]]),
  // 44 and 46 are the alerts at sunrise and sunset.
  traverse: new Map([...choiceValues('traverse'), [44, NO_OR_YES], [46, NO_OR_YES], [48, NO_OR_YES]]),
};
