/*
 * Pins down which base64 texts are read or refused, that long arrays survive the way to text and
 * back, and when bytes count as Latin-1 instead of UTF-8.
 */
import { expect, test } from 'vitest';
import { base64ToBytes, bytesToBase64, bytesToUtf8 } from './bytes.ts';

test.each([
  ['', []],
  ['AQID', [1, 2, 3]],
  ['AQ==', [1]],
  ['AQI', [1, 2]],
  ['AQ\r\nID\t /w', [1, 2, 3, 255]],
])('reads %j', (text, bytes) => {
  expect([...base64ToBytes(text)]).toEqual(bytes);
});

// "AQIDB" leaves one character over, whose 6 bits can't make a byte.
test.each(['AQIDB', 'AQ==AQID', 'AQI==', 'AQ-_', 'AQ=D'])('refuses %j', (text) => {
  expect(() => base64ToBytes(text)).toThrow();
});

test('writes only the bytes of a view, however many', () => {
  // Longer than one slice of `latin1`, and the view starts at byte 1, so using the whole buffer
  // would show up as an extra leading 0.
  const all = Uint8Array.from({ length: 100_001 }, (_, at) => at % 251);
  const view = all.subarray(1);
  expect(base64ToBytes(bytesToBase64(view))).toEqual(view.slice());
});

test.each([
  ['valid UTF-8', [0x76, 0xc3, 0xa9], 'v\u00e9'],
  ['Latin-1', [0x76, 0xe9], 'v\u00e9'],
  ['UTF-8 with one stray byte', [0xc3, 0xa9, 0x80], '\u00c3\u00a9\u0080'],
  ['a byte order mark', [0xef, 0xbb, 0xbf, 0x61], '\ufeffa'],
  ['an overlong zero', [0xc0, 0x80], '\u00c0\u0080'],
])('reads %s as text', (_, bytes, text) => {
  expect(bytesToUtf8(Uint8Array.from(bytes))).toBe(text);
});
