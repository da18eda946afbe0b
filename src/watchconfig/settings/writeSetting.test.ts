/*
 * Checks writeSetting against a virtual phone and watch. The first table fixes the bytes that a
 * watch holds and compares the exact payload sent back, for group writes and for whole-object
 * writes. The second walks through complete field tables and relies on the value read back after
 * each write. Both need connect to finish before the first write.
 */
import { expect, test } from 'vitest';
import { base64ToBytes, bytesToBase64 } from '../../base/bytes.ts';
import { connect } from '../../devices/watch/connector.ts';
import { phoneWithWatch } from '../../virtual/test/phoneWithWatch.ts';
import { AMBIT3_SETTINGS_FIELDS, DEDOZEV_SETTINGS_FIELDS, TRAVERSE_SETTINGS_FIELDS } from './fieldTables.ts';
import { type WriteDevice, writeSetting } from './writeSetting.ts';

const FIELDS = { ambit3: AMBIT3_SETTINGS_FIELDS, dedozev: DEDOZEV_SETTINGS_FIELDS };
const MAGIC = '83 66 69 77 48 49 48 50';
/**
 * The six bytes after the four year digits in entry 30. They must come through a year change
 * untouched.
 */
const APRIL_12 = '45 48 52 45 49 50';

/** Entries of id, length and content, separated by bars. */
test.each<[string, Exclude<WriteDevice, 'traverse'>, string, number, held: string, sent: string]>([
  [
    'the group of the setting in its own order, without invalid entries',
    'ambit3',
    'tones',
    2,
    `7 7 ${MAGIC} | 2 1 1 | 7 1 0 | 17 1 2 | 32 2 0 0 | 33 1 9 | 37 1 2 | 67 2 1 0 | 71 1 5`,
    `7 1 ${MAGIC} | 37 1 2 | 2 1 2 | 67 2 1 0 | 17 1 2`,
  ],
  ['only the units mode', 'ambit3', 'units_mode', 2, `0 ${MAGIC} | 7 1 0 | 10 1 0`, `1 ${MAGIC} | 7 1 2`],
  [
    'hundredths, low byte first',
    'ambit3',
    'body_weight',
    72.35,
    `0 ${MAGIC} | 25 2 0 0 | 28 1 75`,
    `1 ${MAGIC} | 28 1 75 | 25 2 67 28`,
  ],
  [
    'a new year with the old month and day',
    'ambit3',
    'birth_date',
    1990,
    `0 ${MAGIC} | 30 10 49 57 56 53 ${APRIL_12}`,
    `1 ${MAGIC} | 30 10 49 57 57 48 ${APRIL_12}`,
  ],
  [
    'everything that it holds, with only the setting changed',
    'dedozev',
    'home_longitude',
    -122.5,
    `7 7 ${MAGIC} | 54 8 1 2 3 4 5 6 7 8 | 2 1 9`,
    `7 7 ${MAGIC} | 54 8 1 2 3 4 192 251 251 182 | 2 1 9`,
  ],
])('a watch is sent %s', async (_, device, key, value, held, sent) => {
  const { port, plugIn } = phoneWithWatch();
  plugIn();
  await connect();
  // The pattern picks out only the numbers, so the bars in a row never become bytes.
  port.control.answerNext(
    'readSettingsRaw',
    bytesToBase64(Uint8Array.from(held.match(/\d+/g) ?? [], Number)),
  );
  port.control.answerNext('writeSettingsRaw', true);
  await writeSetting(key, value, FIELDS[device], device);
  // A refused change sends nothing, so find gives undefined and the test fails here, before the
  // comparison.
  const [payload] = port.control.calls.find(({ operation }) => operation === 'writeSettingsRaw')!.args;
  // For example, -122.5 degrees is stored as -1225000000, whose two's complement is 192 251 251
  // 182 with the low byte first.
  expect([...base64ToBytes(String(payload))].join(' ')).toBe(sent.replaceAll('| ', ''));
});

test.each([
  ['Emu', 'ambit3', AMBIT3_SETTINGS_FIELDS],
  ['Jabiru', 'traverse', TRAVERSE_SETTINGS_FIELDS],
] as const)('every setting that %s has can be changed', async (codename, device, fields) => {
  phoneWithWatch().plugIn(codename, { logs: [] });
  await connect();
  // Failures are collected so that one run names each refused or unconfirmed value.
  const lost: string[] = [];
  for (const { key, kind, choices = [], min = 0 } of fields) {
    // Two different values are tried, because a single one might equal what the watch already
    // holds. A field with min 30 and no choices gets 31, then 30.
    const values = choices.length ? choices.map(({ value }) => value) : [min + 1, min];
    for (const value of kind === 'bool' ? [1, 0] : values.slice(0, 2)) {
      const { ok } = await writeSetting(key, value, fields, device);
      if (!ok) lost.push(`${key} ${value}`);
    }
  }
  expect(lost, 'Add a new setting to a group in writeTables.ts').toEqual([]);
});
