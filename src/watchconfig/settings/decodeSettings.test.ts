/*
 * Checks the decoding of settings with small containers built byte by byte, and that of
 * first-generation settings with JSON texts. The helpers wrap entries into a container and reduce
 * the decoded settings to keys and values, so each case shows just its bytes and the expected
 * result.
 */
import { expect, test } from 'vitest';
import { bytesToBase64 } from '../../base/bytes.ts';
import { installTestPhone } from '../../phone/test/testPhone.ts';
import { decodeSettings } from './decodeSettings.ts';
import { AMBIT3_SETTINGS_FIELDS, DEDOZEV_SETTINGS_FIELDS, TRAVERSE_SETTINGS_FIELDS } from './fieldTables.ts';
import { decodePersonalSettings } from './personalSettings.ts';

const text = (value: string) => [...new TextEncoder().encode(value)];
/** A header that ends with the start of the magic number, then the container. */
const object = (...entries: number[]) =>
  bytesToBase64(Uint8Array.from([...text('SBEM'), ...text('SBEM0102'), ...entries]));

const values = (base64: string, fields = AMBIT3_SETTINGS_FIELDS) =>
  Object.fromEntries(decodeSettings(base64, fields).map(({ key, value }) => [key, value]));

// In the incomplete entry, the length byte 255 announces four more bytes of length, here 9, but a
// single byte follows, so reading stops and the entry before it survives. The weight is
// little-endian: 82 + 28 × 256 = 7250, or 72.5 kg in hundredths.
test.each([
  ['no magic', bytesToBase64(Uint8Array.from(text('SBEM0103'))), {}],
  ['no entries', object(), {}],
  ['an incomplete entry after a whole one', object(26, 1, 188, 27, 255, 9, 0, 0, 0, 50), { max_hr: 188 }],
  ['an id twice', object(26, 1, 188, 26, 1, 175), { max_hr: 175 }],
  ['an id of 255, which is an ordinary id', object(255, 1, 7, 26, 1, 188), { max_hr: 188 }],
  ['an entry too short for its field', object(25, 1, 7, 29, 0), {}],
  ['tenths and hundredths', object(28, 1, 75, 25, 2, 82, 28), { activity_level: 7.5, body_weight: 72.5 }],
  ['a birth date', object(30, 10, ...text('1985-04-12')), { birth_date: 1985 }],
  ['a year somewhere in the text', object(30, 6, ...text('xx1985')), { birth_date: 1985 }],
  ['no year', object(30, 4, ...text('19-5')), { birth_date: 0 }],
])('%s', (_, base64, expected) => expect(values(base64)).toEqual(expected));

test('the same entry is a different setting on another model', () => {
  expect(values(object(17, 1, 1))).toEqual({ language: 1 });
  expect(values(object(17, 1, 1), TRAVERSE_SETTINGS_FIELDS)).toEqual({ heartrate_unit: 1 });
});

test('a position can be in the west', () => {
  // One entry holds both coordinates as signed numbers in ten-millionths of a degree, latitude
  // first: 455,000,000 is 45.5°.
  const entry = new DataView(new ArrayBuffer(8));
  entry.setInt32(0, 455_000_000, true);
  entry.setInt32(4, -1_225_000_000, true);
  const home = object(54, 8, ...new Uint8Array(entry.buffer));
  expect(values(home, [...DEDOZEV_SETTINGS_FIELDS])).toEqual({ home_latitude: 45.5, home_longitude: -122.5 });
});

test.each([
  [0, true],
  [2, undefined],
])('the units mode %i locks single units: %s', (mode, locked) => {
  // Three entries of one byte each: the units mode, the distance unit and the compass unit. The
  // compass unit is there to show that the lock spares units which the mode doesn't own.
  const settings = decodeSettings(object(7, 1, mode, 10, 1, 0, 15, 1, 0), AMBIT3_SETTINGS_FIELDS);
  expect(settings.map((setting) => [setting.key, setting.locked])).toEqual([
    ['units_mode', undefined],
    ['distance_unit', locked],
    ['compass_unit', undefined],
  ]);
});

test('a first-generation watch shows what is set, and what was never set', () => {
  installTestPhone();
  const read = (settings: object) =>
    decodePersonalSettings(JSON.stringify(settings)).map(({ key, value, isUnset }) => [
      key,
      isUnset ? 'unset' : value,
    ]);
  // A gender of 0 is a real value, while a resting heart rate of 0 and a birth year of 1899 count
  // as unset. The weight of 7205 hundredths is rounded to tenths, and the heart rate given as a
  // string is dropped. The result has the decoder's order, not that of the input.
  expect(
    read({ rest_hr: 0, weight: 7205, max_hr: '190', gender: 0, backlight_mode: 7, birth_year: 1899 }),
  ).toEqual([
    ['backlight_mode', 7],
    ['gender', 0],
    ['birth_year', 'unset'],
    ['weight', 72.1],
    ['rest_hr', 'unset'],
  ]);
  // None of these texts holds a JSON object, and each must give an empty list instead of throwing.
  expect(['', 'null', '[1]', '7'].flatMap(decodePersonalSettings)).toEqual([]);
});
