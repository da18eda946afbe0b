/*
 * Checks both ways in which a compiled app comes back, as a picked file and as pasted text. They
 * share the JSON reading, but a file without a result counts as a raw program, while such a text
 * gives null.
 */
import { expect, test } from 'vitest';
import { bytesToBase64 } from '../../base/bytes.ts';
import { MAGIC } from './appsRegion.ts';
import { isCompiledFile, parseCompiledApp, parseCompiledText } from './compiledApp.ts';

const app = (binary: number[], activityId = 0, name = 'Mine') => ({
  binary: Uint8Array.from(binary),
  activityId,
  name,
});
const base64 = (text: string) => bytesToBase64(new TextEncoder().encode(text));

// A file's numbers are forced into bytes: 256 becomes 0, -1 becomes 255, 3.7 becomes 3 and "x"
// becomes 0. A pasted text with such values is refused.
test.each([
  ['{"binary":[1,2,3],"activityId":259,"name":"Été"}', app([1, 2, 3], 3, 'Été'), true],
  ['\ufeff [{"binary":[9],"activityId":-1},{"binary":[8]}]\n', app([9], 255), true],
  ['{"binary":[4],"name":""}', app([4], 0, ''), true],
  ['{"binary":[256,-1,3.7,"2","x"],"name":null}', app([0, 255, 3, 2, 0]), false],
  ['{"binary":[]}', app([]), false],
])('reads the result %s', (text, result, isPasted) => {
  expect(parseCompiledApp(base64(text), 'Mine')).toEqual(result);
  expect(parseCompiledText(text, 'Mine')).toEqual(isPasted ? result : null);
});

test.each([
  ['{"binary":[1,2', false],
  ['{"binary":"AQ=="}', false],
  ['', false],
  [String.fromCharCode(...MAGIC, 1, 2), true],
])('a file with "%s" is read as a raw program, and is an app: %s', (text, isApp) => {
  expect(parseCompiledApp(base64(text), 'Mine')).toEqual(app([...new TextEncoder().encode(text)]));
  expect(isCompiledFile(base64(text))).toBe(isApp);
  expect(parseCompiledText(text, 'Mine')).toBeNull();
});
