import { describe, expect, test } from 'vitest';
import { isPlaceholderName, titleCase } from './placeNames.ts';
import { parsePitstopperGpx } from './routePlaces.ts';
import { findElements } from './xmlReader.ts';

describe('XML', () => {
  test('is searched for elements and their contents', () => {
    const source = `\ufeff<?xml version="1.0"?><!DOCTYPE gpx><!-- <a> --><gpx><b>no</b>
      <g:a x="1>0" y='&#233;&#xe9;&other;' x = "2"> one &amp; <![CDATA[<two>]]><b/>lost<b> c </b></g:a></gpx>`;
    const b = { tag: 'b', attrs: {}, children: [], text: '' };
    expect(findElements(source, 'a')).toEqual([
      {
        tag: 'g:a',
        attrs: { x: '2', y: 'éé&other;' },
        text: ' one & <two>',
        children: [b, { ...b, text: ' c ' }],
      },
    ]);
  });
  test.each([
    ['<!-- ', 'unclosed comment'],
    ['<a><![CDATA[ ]]', 'unclosed CDATA'],
    ['<?xml', 'unclosed PI'],
    ['<!DOCTYPE', 'unclosed decl'],
    ['<a b="', 'unclosed tag'],
    ['<a></b></a>', 'mismatched tag: b'],
    ['</a>', 'mismatched tag: a'],
    ['<a>1 < 2</a>', 'bad tag'],
    ['<a>', 'unclosed element'],
    ['text', 'no element found'],
  ])('%s fails', (source, fault) => expect(() => findElements(source, 'x')).toThrow(fault));
});

const place = (fields: { name?: string; cmt?: string; sym?: string; desc?: string }, tag?: string) => {
  const children = Object.entries(fields).map(([name, text]) => `<${name}>${text}</${name}>`);
  return parsePitstopperGpx(`<gpx><wpt lat="45.1" lon="5.2">${children.join('')}</wpt></gpx>`, tag)[0];
};

test('a place is read with its name, kind, distances and hours', () => {
  const desc = 'Full name: Café du Port. Restaurant. Hours: Mo-Su 08:00-22:00. Website: https://cafe.example';
  expect(place({ name: '^^Cafe du L120 m', cmt: 'Food. at 12.5 km and later at 130 km', desc })).toEqual({
    lat: 45.1,
    lon: 5.2,
    name: 'Café du Port',
    cat: 'food',
    kms: [12.5, 130],
    sub: 'food',
    kind: 'Restaurant',
    group: 'Food & Drink',
    cyclist: true,
    hours: 'Mo-Su 08:00-22:00',
  });
});

test.each([
  ['a cleaned name', { name: '^^Fontaine L120 m', cmt: 'Water.' }, 'Fontaine', 'water', ''],
  [
    'a name that says nothing',
    { name: 'drinking_water2', cmt: 'water', desc: 'Drinking Fountains' },
    'Drinking Fountain',
    'water',
    'Drinking Fountain',
  ],
  ['no name at all', { cmt: 'convenience_store. x' }, 'Convenience_Store', 'food', ''],
  [
    'undrinkable water',
    { name: 'X', cmt: 'Water', desc: 'Non-potable water' },
    'X',
    'other',
    'Non-potable water',
  ],
  [
    'a supermarket',
    { name: 'X', cmt: 'Shopping', desc: 'Supermarket - Outbound' },
    'X',
    'food',
    'Supermarket',
  ],
  [
    'a hut',
    { name: 'Wilderness hut', cmt: 'Generic', desc: 'Wilderness hut' },
    'Wilderness hut',
    'shelter',
    'Wilderness hut',
  ],
  [
    'only a symbol',
    { name: 'X', sym: 'Campground', desc: 'Full name: Camping. du Lac' },
    'Camping',
    'shelter',
    'du Lac',
  ],
  ['nothing known', { name: 'Bus stop', desc: 'Bus.' }, 'Bus stop', 'other', 'Bus'],
])('%s', (_, fields, name, cat, kind) => expect(place(fields)).toMatchObject({ name, cat, kind }));

test('a place with the custom tag is what the rider uses the tag for', () => {
  const custom = { name: 'POI12', cmt: 'Generic', desc: 'POI' };
  expect(place(custom, 'water')).toMatchObject({
    name: 'Water',
    cat: 'water',
    kind: 'Water',
    group: 'Custom tag',
  });
  expect(place({ ...custom, name: 'Saint-Malo' }, 'toString')).toMatchObject({
    name: 'Saint-Malo',
    cat: 'cemetery',
  });
});

test('a place without a position is left out, and a broken file has no places', () => {
  const gpx = (cmt: string) => `<gpx><wpt lon="x"><cmt>${cmt}</cmt></wpt></gpx>`;
  expect(parsePitstopperGpx(gpx('Water'))).toEqual([]);
  expect(parsePitstopperGpx(gpx('Water at 7 km'))).toMatchObject([{ kms: [7] }]);
  expect(parsePitstopperGpx('<gpx><wpt lat="1" lon="1"><name>a < b</name></wpt></gpx>')).toEqual([]);
});

test('names', () => {
  expect(isPlaceholderName('Water3', 'water')).toBe(true);
  expect(isPlaceholderName('Water 3', 'water')).toBe(false);
  expect(isPlaceholderName('Toilets', 'Toilet')).toBe(true);
  expect(isPlaceholderName('Café', 'Bar')).toBe(false);
  expect(titleCase('bike_shop ÉTÉ 2nd')).toBe('Bike_Shop Été 2Nd');
});
