/*
 * Checks how a track gets its name in GPX text, and how a file without a time gets an id from its
 * text.
 */
import { expect, test } from 'vitest';
import { textHash, withTrackName } from './garminImport.ts';

// A trkseg tag also begins with “<trk”, but must not be taken for a track.
test.each([
  ['its name', '<trk>\n <name>Run</name><trkseg>', '<trk>\n <name>Hiking</name><trkseg>'],
  ['no name', '<trk><trkseg>', '<trk><name>Hiking</name><trkseg>'],
  ['attributes', '<trk n="1"><name>$&</name>', '<trk n="1"><name>Hiking</name>'],
  [
    'a name on the second track only',
    '<trk><a/></trk><trk><name>x</name>',
    '<trk><a/></trk><trk><name>Hiking</name>',
  ],
  ['no track', '<trkseg><name>x</name>', '<trkseg><name>x</name>'],
])('a track with %s is told as a hike', (_, gpx, expected) =>
  expect(withTrackName(gpx, 'Hiking')).toBe(expected),
);

test('a file without a time is known by its text', () => {
  // From the letter codes: (97 × 31 + 98) × 31 + 99 = 96354.
  expect(textHash('abc')).toBe((96354).toString(36));
  // Adds up to the one number that has no positive counterpart in 32 bits.
  expect(textHash('polygenelubricants')).toBe((2147483648).toString(36));
});
