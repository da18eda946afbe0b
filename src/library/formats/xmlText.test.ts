/*
 * Checks how the text of XML files is decoded, escaped, stripped of comments and searched for a
 * date. The tests are independent of each other, and the small builders at the top make the bytes
 * for the decoding cases.
 */
import { expect, test } from 'vitest';
import { cpuMs } from '../../phone/test/cpuMs.ts';
import { extractGpxMetadata } from './activityGpx.ts';
import { plainXml } from './gpxPoints.ts';
import { escapeXml } from './gpxWriter.ts';
import { decodeXml } from './xmlText.ts';

/**
 * The é tells the encodings apart: its single Latin-1 byte followed by "e" isn't valid UTF-8.
 */
const file = (encoding: string) => `<?xml version="1.0" encoding="${encoding}"?><name>Randonnée</name>`;
const latin1 = (text: string) => Uint8Array.from(text, (letter) => letter.charCodeAt(0));
/**
 * Writes the low byte first, and only the first code unit of each letter, so it suits text without
 * surrogate pairs.
 */
const utf16 = (text: string, mark: number[]) =>
  Uint8Array.from([
    ...mark,
    ...[...text].flatMap((letter) => [letter.charCodeAt(0) & 255, letter.charCodeAt(0) >> 8]),
  ]);

test.each([
  ['Latin-1', latin1(file('ISO-8859-1'))],
  ['Latin-1 that calls itself UTF-8', latin1(file('utf-8'))],
  ['UTF-16 with a byte order mark', utf16(file('UTF-16'), [0xff, 0xfe])],
  ['UTF-16 without one', utf16(file('UTF-16'), [])],
  ['an unknown encoding', new TextEncoder().encode(file('x-own'))],
])('%s is decoded correctly, and then declares UTF-8', (_, bytes) =>
  expect(decodeXml(bytes)).toBe(file('UTF-8')),
);

// The lone surrogate goes, but the pair that forms the runner stays, as does the tab.
test('characters that XML forbids are left out', () =>
  expect(escapeXml('Run\u0007 & \ud800fun\tat 7 🏃\ufffe')).toBe('Run &amp; fun\tat 7 🏃'));

test('comments that never end are still read quickly', () => {
  // Nothing here is closed, so the text must come back unchanged. Searching to the end again from
  // each of the 150,000 openings would take far too long.
  const text = `<gpx>${'<!--'.repeat(100_000)}${'<![CDATA['.repeat(50_000)}`;
  expect(cpuMs(() => expect(plainXml(text)).toBe(text))).toBeLessThan(400);
  // A closed comment vanishes and CDATA becomes escaped text, while the unclosed comment stays.
  expect(plainXml('a<!-- b -->c<![CDATA[<d> & e]]>f<!--g')).toBe('ac&lt;d&gt; &amp; ef<!--g');
});

test('an ambiguous date is ignored', () => {
  const point = (minute: number) =>
    `<trkpt lat="1" lon="2"><time>2024-05-01T07:0${minute}:00Z</time></trkpt>`;
  // With the metadata time ignored, the date comes from the first point, at 07:01.
  const gpx = `<gpx><metadata><time>01/05/2024</time></metadata><trk><trkseg>${point(1)}${point(2)}</trkseg></trk></gpx>`;
  expect(extractGpxMetadata(gpx).date).toBe('2024-05-01T07:01:00.000Z');
});
