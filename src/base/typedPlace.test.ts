/*
 * Checks that typed coordinates become degrees or null, and that a written place can be read back.
 */
import { expect, test } from 'vitest';
import { speakFrench } from './language.ts';
import { typedPlace, writtenPlace } from './typedPlace.ts';

// Minutes and seconds are added as fractions: 45°52'20" is 45 + 52/60 + 20/3600 = 45.872222. With
// a blank second text, the first must hold both coordinates.
test.each([
  ['45,5', '6', [45.5, 6]],
  ['33.9 S', '18.4 E', [-33.9, 18.4]],
  ['s33.9°', '18,4° O', [-33.9, -18.4]],
  ['45°52\'20"N', '6° 07′ 30″ W', [45.872222, -6.125]],
  ['45 52 20', '-6 7.5', [45.872222, -6.125]],
  ['N 45° 52.333’', "006° 07.5' E", [45.872217, 6.125]],
  ['+90', '−180', [90, -180]],
  ['90.0001', '0', null],
  ['45 61', '0', null],
  ['45,5,1', '0', null],
  ['33.9 E', '18.4 E', null],
  ['-33.9 S', '0', null],
  ['45.5 abc', '0', null],
  ['', '0', null],
  ['45.8722, 6.1290', '', [45.8722, 6.129]],
  ['45,8722, -6,1290', '', [45.8722, -6.129]],
  ['45.8722,6.1290', '', [45.8722, 6.129]],
  ['45°52\'20.0"N 6°07\'30.0"W', ' ', [45.872222, -6.125]],
  ['45.8722', '', null],
])('%j and %j are read as %j', (latitude, longitude, expected) => {
  const place = typedPlace(latitude, longitude);
  // A null place passes through as it is. Others are rounded, as thirds of a minute have endless
  // decimals.
  expect(place && [place.lat, place.lon].map((degrees) => Number(degrees.toFixed(6)))).toEqual(expected);
});

test.each([
  [false, '33.9000°\u00a0S, 18.4241°\u00a0E'],
  [true, '33,9000°\u00a0S, 18,4241°\u00a0E'],
])('a place is written so that it can be typed again (French: %s)', (french, text) => {
  speakFrench(french);
  const place = { lat: -33.9, lon: 18.4241 };
  const written = writtenPlace(place);
  // The language is shared state, so it is set back before a failing check could end the test.
  speakFrench(false);
  expect(written).toBe(text);
  expect(typedPlace(written, '')).toEqual(place);
});
