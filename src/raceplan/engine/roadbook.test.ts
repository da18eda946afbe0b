import { describe, expect, test } from 'vitest';
import { generateBrevet } from '../../virtual/generator/brevet.ts';
import { clockText } from './dayMinutes.ts';
import { importRoadbook, parseRoadbook } from './roadbook.ts';
import { minuteOfDay } from './wallClock.ts';

const rows = (text: string) =>
  parseRoadbook(text).map(({ label, name, km, open, close }) => [label, name, km, open, close].join('|'));

/** The controls of a 300 km brevet that starts at five in the morning. */
const brevet = [
  { n: 1, town: 'Dol', km: 62.1, stage: 62.1, miles: 38.6, up: 520, opens: '06:50', closes: '09:08' },
  { n: 2, town: 'Vire', km: 121.4, stage: 59.3, miles: 75.4, up: 1130, opens: '08:34', closes: '13:06' },
  { n: 3, town: 'Flers', km: 178, stage: 56.6, miles: 110.6, up: 1790, opens: '10:14', closes: '16:52' },
  { n: 4, town: 'Mayenne', km: 240.7, stage: 62.7, miles: 149.6, up: 2310, opens: '12:09', closes: '21:03' },
  { n: 5, town: 'Rennes', km: 304.2, stage: 63.5, miles: 189, up: 2680, opens: '14:00', closes: '01:00' },
];
type Row = (typeof brevet)[number];
const inPlace = (cells: readonly (string | number)[]) =>
  cells.map((cell, i) => (i ? String(cell).padStart(9) : String(cell).padEnd(16))).join('');
const day = ({ closes }: Row, earlier: string, later: string) => (closes < '05:00' ? later : earlier);
const halfDay = (clock: string) => {
  const hour = Number(clock.slice(0, 2));
  return `${hour % 12 || 12}${clock.slice(2)} ${hour < 12 ? 'AM' : 'PM'}`;
};

describe('the same controls are read', () => {
  test.each<[string, (row: Row) => string, heads?: string]>([
    ['as a plain table', (r) => `C${r.n} - ${r.town}   ${r.km}   ${r.opens}   ${r.closes}`],
    [
      'with the distance of the stage first',
      (r) => `CP${r.n} : ${r.town} ${r.stage} ${r.km} ${r.opens} ${r.closes}`,
    ],
    [
      'with the distance of the stage last',
      (r) => `CP${r.n} ${r.town} ${r.km} ${r.stage} ${r.opens} ${r.closes}`,
    ],
    [
      'with miles, too',
      (r) => `Control ${r.n}: ${r.town}  ${r.miles} mi  ${r.km} km  ${r.opens}  ${r.closes}`,
    ],
    ['with heights', (r) => `K${r.n} – ${r.town}  ${r.km}  ${r.up}  ${r.opens}  ${r.closes}`],
    [
      'with dates',
      (r) =>
        `Kontrolle ${r.n} - ${r.town}  ${r.km}  24.06. ${r.opens}  ${day(r, '24.06.', '25.06.')} ${r.closes}`,
    ],
    [
      'with weekdays',
      (r) => `C${r.n} - ${r.town} ${r.km} Sat 24 ${r.opens} ${day(r, 'Sat 24', 'Sun 25')} ${r.closes}`,
    ],
    ['with AM and PM', (r) => `C${r.n} - ${r.town} ${r.km} ${halfDay(r.opens)} ${halfDay(r.closes)}`],
    [
      'with A and P for AM and PM',
      (r) =>
        `C${r.n} - ${r.town} ${r.km} ${halfDay(r.opens).replace(/ (.)M/, '$1')} ${halfDay(r.closes).replace(/ (.)M/, '$1')}`,
    ],
    [
      'with roads, cafés and the hours of shops',
      (r) =>
        `C${r.n} - ${r.town}   ${r.km}   ${r.opens}   ${r.closes}   ${r.n % 2 ? 'D 112, 2 cafés' : 'Bar 07:00-19:30'}`,
    ],
    [
      'with planned times and allowed durations',
      (r) => `C${r.n} - ${r.town}  ${r.km}  ${8 + r.n * 2}:15  ${r.opens}  ${r.closes}  ${r.n * 4}:00`,
    ],
    ['with the closing time first', (r) => `C${r.n} - ${r.town}  ${r.km}  ${r.closes}  ${r.opens}`],
    [
      'with notes below',
      (r) => `C${r.n} - ${r.town}  ${r.km}  ${r.opens}  ${r.closes}\n    Boulangerie dès 6h30, fermée le 24`,
    ],
    [
      'in words',
      (r) =>
        `Contrôle n° ${r.n} - ${r.town} (km ${r.km}) ouvert de ${r.opens.replace(':', 'h')} à ${r.closes.replace(':', 'h')}`,
    ],
    ['with one cell in each line', (r) => `C${r.n}\n${r.town}\n${r.km}\n${r.opens}\n${r.closes}`],
    [
      'as cards',
      (r) => `Contrôle n°${r.n}\n${r.town}\nKm ${r.km}\nOuverture : ${r.opens}\nFermeture : ${r.closes}`,
    ],
    ['with tabs', (r) => `C${r.n}\t${r.town}\t${r.stage}\t${r.km}\t${r.opens}\t${r.closes}\t`],
  ])('%s', (_, rowOf, heads = '') => {
    const expected = brevet.map((r) => [`C${r.n}`, r.town, r.km, r.opens, r.closes].join('|'));
    expect(rows([heads, ...brevet.map(rowOf)].join('\n'))).toEqual(expected);
  });

  test('from two tables side by side, with the finish labelled by name', () => {
    const cell = (r: Row) =>
      inPlace([r.n < 5 ? `C${r.n} - ${r.town}` : 'Arrivée - RENNES', r.km, r.opens, r.closes]);
    const [a, b, c, d, e] = brevet.map(cell);
    expect(rows(`${a}    ${d}\n${b}    ${e}\n${c}`).map((row) => row.split('|')[0])).toEqual([
      'C1',
      'C2',
      'C3',
      'C4',
      'Arrivée',
    ]);
  });

  test('from a table that names only places', () => {
    const table = brevet.map((r) => inPlace([r.town, r.stage, r.km, r.opens, r.closes])).join('\n');
    const expected = brevet.map((r) => ['', r.town, r.km, r.opens, r.closes].join('|'));
    expect(rows(table)).toEqual(expected);
    const below = brevet.map((r) => `${inPlace([r.town, r.km, r.opens])}\n${inPlace(['', '', r.closes])}`);
    expect(rows(below.join('\n'))).toEqual(expected);
  });
});

describe('names in the lines above and below their figures', () => {
  const line = (label: string, name: string, ...figures: (string | number)[]) =>
    label.padEnd(10) + name.padEnd(20) + figures.map((cell) => String(cell).padEnd(9)).join('');
  const row = (r: Row, name = '') => line(`C${r.n}`, name, r.km, r.opens, r.closes);

  test.each<[string, (r: Row) => string[], string]>([
    ['around them', (r) => [line('', 'Villedieu'), row(r), line('', 'les Poêles')], 'Villedieu les Poêles'],
    ['above them', (r) => [line('', 'Villedieu'), row(r)], 'Villedieu'],
    ['with a hyphen', (r) => [line('', 'Villedieu-les-'), row(r, 'Poêles')], 'Villedieu-les-Poêles'],
    ['notes below', (r) => [row(r), line('', 'Bar du Port')], ''],
    ['notes below a name', (r) => [row(r, 'Vire'), line('', 'Bar du Port')], 'Vire'],
  ])('%s', (_, rowsOf, name) => {
    const table = [line('Contrôle', 'Lieu', 'km', 'Ouvre', 'Ferme'), ...brevet.flatMap(rowsOf)];
    expect(parseRoadbook(table.join('\n')).map((control) => control.name)).toEqual(brevet.map(() => name));
  });
});

test.each(['Start/Finish', 'Départ - Arrivée'])(
  '"%s" is the start above the controls, and the finish below',
  (end) => {
    const tableOf = (label: (r: Row) => string) =>
      [
        inPlace([end, 0, '05:00', '06:00']),
        ...brevet.map((r) => inPlace([r.n < 5 ? label(r) : end, r.km, r.opens, r.closes])),
      ].join('\n');
    const kms = [0, ...brevet.map(({ km }) => km)];
    for (const table of [tableOf((r) => `C${r.n} - ${r.town}`), tableOf((r) => r.town)])
      expect(parseRoadbook(table).map(({ km }) => km)).toEqual(kms);
  },
);

test.each([
  'Départ : parking à 2 km, accueil 5h00 à 6h00',
  'Start: car park, 20 spaces, 5:50 to 7:00',
  '0  Старт, парковка  5:00',
])('a line about the start isn’t a control: %s', (line) => {
  const labelled = brevet.map((r) => `C${r.n} - ${r.town}  ${r.km}  ${r.opens}  ${r.closes}`);
  const places = brevet.map((r) => inPlace([r.town, r.km, r.opens, r.closes]));
  const namesIn = (...lines: string[]) => {
    const roadbook = importRoadbook({ text: lines.join('\n') });
    return roadbook.ok && [...roadbook.controls, ...roadbook.unread].map(({ name }) => name);
  };
  const towns = brevet.map((r) => r.town);
  expect(namesIn(line, ...labelled)).toEqual(towns);
  expect(namesIn(line, ...places)).toEqual(towns);
  expect(namesIn('Départ - Rennes  0  5:00  6:00', line, ...labelled)).toEqual(['Rennes', ...towns]);
});

describe('with several start groups', () => {
  const later = (clock: string, minutes: number) => clockText(minuteOfDay(clock)! + minutes);
  const read = (lines: string[], start: string | null) => {
    const roadbook = importRoadbook({
      text: lines.join('\n'),
      start_min: start === null ? null : minuteOfDay(start),
    });
    return roadbook.ok ? roadbook.controls.map(({ close }) => close) : [];
  };
  const closes = brevet.map((r) => r.closes);

  test.each<[string, string[], (row: Row) => (string | number)[]]>([
    ['only closing times', ['km', 'Départ 5h', 'Départ 6h'], (r) => [r.km, r.closes, later(r.closes, 60)]],
    [
      'opening and closing times',
      ['Open', 'Close', 'Open', 'Close', 'km'],
      (r) => [r.opens, r.closes, later(r.opens, 60), later(r.closes, 60), r.km],
    ],
  ])('the limits of the rider’s own group count: %s', (_, heads, cells) => {
    const table = [['', ...heads], ...brevet.map((r) => [`C${r.n} - ${r.town}`, ...cells(r)])].map(inPlace);
    expect(read(table, '05:00')).toEqual(closes);
    expect(read(table, '06:00')).toEqual(closes.map((clock) => later(clock, 60)));
    expect([read(table, '07:00'), read(table, null)]).toEqual([[], []]);
  });

  test('a missing time isn’t taken from the next group', () => {
    const table = brevet.map((r) =>
      inPlace([`C${r.n} - ${r.town}`, r.km, r.n === 4 ? '' : r.closes, later(r.closes, 15)]),
    );
    expect(read(table, '05:00')).toEqual(closes.toSpliced(3, 1));
  });

  test('a group with less time has other limits', () => {
    const { controls } = generateBrevet(1200);
    const table = (laterMin: number) =>
      controls.map(({ town, km, closes: usual }, i) =>
        inPlace([`C${i + 1} - ${town}`, km, usual, later(usual, laterMin - km / 2)]),
      );
    expect(read(table(0), '06:00')).toEqual([]);
    expect(read(table(-120), '04:00')).toEqual([]);
    expect(read(table(-120), '06:00')).toEqual(controls.map((control) => later(control.closes, 0)));
  });
});

test.each(['1046.1', '1 046,1', '1\u202f046,1', '1,046.1', '1.046,1', '1’046.1'])(
  '"%s" is a distance',
  (written) => {
    const table = ['C1 - Niort  812,7  12:36  21:37', `C2 - Angers  ${written}  21:12  18:28`];
    expect(parseRoadbook(table.join('\n')).map(({ km }) => km)).toEqual([812.7, 1046.1]);
    expect(parseRoadbook(table[1]!).map(({ km }) => km)).toEqual([1046.1]);
  },
);

describe('limits that don’t follow the brevet rules', () => {
  const cutOff = ({ km }: Row) => `${(5 + Math.floor(km / 12)) % 24}:30`;
  const table = (heads: string[], cells: (row: Row) => (string | number)[]) =>
    [heads, ...brevet.slice(0, 4).map((r) => [`CP${r.n} ${r.town}`, ...cells(r)])].map(inPlace).join('\n');
  const expected = brevet.slice(0, 4).map((r) => `C${r.n}|${r.town}|${r.km}||${cutOff(r).padStart(5, '0')}`);

  test('are read by their column headings', () => {
    const text = table(['', 'Leg', 'Total', 'ETA', 'Cut-off'], (r) => [
      r.stage,
      r.km,
      `${6 + r.n * 3}:00`,
      cutOff(r),
    ]);
    expect(rows(text)).toEqual(expected);
    expect(rows(table([''], (r) => [r.km, cutOff(r)]))).toEqual(expected);
  });
  test.each<[string, string[], (row: Row) => (string | number)[]]>([
    ['two distances without headings', [''], (r) => [r.stage, r.km, cutOff(r)]],
    ['planned times', [''], (r) => [r.km, `${5 + Math.floor(r.km / 20)}:10`]],
    [
      'arrivals and departures',
      [''],
      (r) => [r.km, `${5 + Math.floor(r.km / 20)}:10`, `${5 + Math.floor(r.km / 20)}:40`],
    ],
    ['only openings', ['', 'km', 'Ouverture'], (r) => [r.km, r.opens]],
    [
      'allowed durations',
      ['', 'km', 'Temps'],
      (r) => [r.km, `${Math.floor(r.km / 15)}:${String(Math.round((r.km * 4) % 60)).padStart(2, '0')}`],
    ],
    ['distances that restart with each stage', [''], (r) => [r.stage, r.opens, r.closes]],
  ])('%s are not mistaken for them', (_, heads, cells) => {
    expect(importRoadbook({ text: table(heads, cells), start_min: 300 })).toMatchObject({
      error: expect.stringContaining("its table isn't understood"),
    });
  });
});

test('a single row is read if its figures are unambiguous', () => {
  expect(rows('C1 - VILLEFRANCHE   112,5   9:19   12:30')).toEqual(['C1|VILLEFRANCHE|112.5|09:19|12:30']);
  expect(rows('C1 - MARMANDE 47   112,5   9:19   12:30   D 112, 2 cafés')).toEqual([
    'C1|MARMANDE|112.5|09:19|12:30',
  ]);
  expect(rows('CP 02 : Somewhere 200 8h30')).toEqual(['C2|Somewhere|200||08:30']);
  expect(rows('C5 \u2212 LA GRANDE-\nCROIX  150,2  13h')).toEqual(['C5|LA GRANDE-CROIX|150.2||13:00']);
  expect(rows('C5 - LA GRANDE-  150,2  13h\nCROIX')).toEqual(['C5|LA GRANDE-CROIX|150.2||13:00']);
  expect(rows('C3 – X Y  300.25  10H05 14:00 18:00')).toEqual([]);
  expect(rows('C7 - 12:30')).toEqual([]);
});

test('rows without limits, or with limits that don’t fit the rest, are listed separately with their distance', () => {
  const text = brevet.map((r) =>
    r.n === 2
      ? `C2 - ${r.town} (photo)  ${r.km}`
      : `C${r.n} - ${r.town}  ${r.km}  ${r.opens}  ${r.n === 4 ? '11:03' : r.closes}`,
  );
  expect(importRoadbook({ text: [...text, ...text].join('\r\n\f') })).toMatchObject({
    count: 3,
    start_min: 300,
    unread: [
      { label: 'C2', km: 121.4, hasTimes: false, place: 1 },
      { label: 'C4', km: 240.7, hasTimes: true, place: 2 },
    ],
  });
});

test.each<[string, (row: Row) => string]>([
  ['with openings', (r) => `C${r.n} - ${r.town}  ${r.miles}  ${r.opens}  ${r.closes}`],
  ['without', (r) => `C${r.n} - ${r.town}  ${r.miles}  ${r.closes}`],
  [
    'among the turns of a cue sheet',
    (r) =>
      `${r.miles}  CONTROL #${r.n}: ${r.town}. Open: ${r.opens} Close: ${r.closes}  0.2\n9.9  L  Main St  3.4`,
  ],
])('miles are recognised by the limits and the length of the whole brevet: %s', (_, rowOf) => {
  const read = parseRoadbook(brevet.map(rowOf).join('\n'));
  expect(read.map(({ name, km }) => `${name} ${Math.round(km)}`)).toEqual([
    'Dol 62',
    'Vire 121',
    'Flers 178',
    'Mayenne 241',
    'Rennes 304',
  ]);
});

test('a control with contradictory figures is refused, and so is a text without controls', () => {
  const table = (later: number) =>
    brevet.map((r) => `C${r.n} - ${r.town}  ${r.km + later}  ${r.opens}  ${r.closes}`).join('\n');
  expect(rows(`${table(0)}\n${table(3)}`)).toEqual([]);
  expect(importRoadbook({})).toMatchObject({ error: 'no roadbook text or readable PDF provided' });
  expect(importRoadbook({ text: 'Départ à 6h00, 12 km de piste. Bonne route !' })).toMatchObject({
    error: expect.stringContaining('no control rows found'),
  });
});
