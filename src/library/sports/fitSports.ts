import type { SportName } from '../../app/texts/sportTitles.ts';

/** The library's names for the sports of the published FIT profile, by number. */

const sports: Readonly<Record<number, SportName>> = {
  1: 'Running',
  2: 'Cycling',
  3: 'Transition',
  4: 'Indoor training',
  5: 'Pool swimming',
  6: 'Basketball',
  7: 'Soccer / football',
  8: 'Tennis',
  9: 'American football',
  10: 'Indoor training',
  11: 'Walking',
  12: 'Cross-country skiing',
  13: 'Alpine skiing',
  14: 'Snowboarding',
  15: 'Rowing',
  16: 'Mountaineering',
  17: 'Hiking',
  18: 'Multisport',
  19: 'Kayaking',
  21: 'Cycling',
  22: 'Motorsports',
  25: 'Golf',
  26: 'Paragliding',
  27: 'Horseback riding',
  28: 'Hunting',
  29: 'Fishing',
  30: 'Roller skating',
  31: 'Climbing',
  32: 'Sailing',
  33: 'Ice skating',
  35: 'Snow shoeing',
  37: 'Standup paddling',
  38: 'Surfing',
  41: 'Kayaking',
  43: 'Windsurfing',
  44: 'Kitesurfing / kiting',
  47: 'Boxing',
  48: 'Indoor training',
  49: 'Baseball',
  53: 'Scuba diving',
  62: 'Circuit training',
  71: 'Cricket',
  72: 'Rugby',
  73: 'Ice hockey',
  75: 'Volleyball',
  82: 'Snorkeling',
  83: 'Dancing',
  85: 'Free diving',
  88: 'Canoeing',
};

/** Numbers that are read but never written. Their sports are part of one of ours, or close to it. */
const closeSports: Readonly<Record<number, SportName>> = {
  24: 'Motorsports',
  36: 'Motorsports',
  42: 'Kayaking',
  69: 'Frisbee',
  80: 'Martial arts',
  81: 'Motorsports',
  84: 'Indoor training',
  86: 'Stretching',
  87: 'Hiking',
};

/** Sub-sports that are clear by themselves, and the sport that each belongs to. */
const subSports: Readonly<Record<number, [name: SportName, sport: number]>> = {
  14: ['Indoor rowing', 15],
  15: ['Crosstrainer', 4],
  17: ['Pool swimming', 5],
  18: ['Openwater swimming', 5],
  19: ['Stretching', 10],
  20: ['Weight training', 10],
  43: ['Yoga / pilates', 10],
  44: ['Yoga / pilates', 10],
  56: ['Free diving', 53],
  57: ['Free diving', 53],
  59: ['Obstacle racing', 1],
  68: ['Climbing', 31],
  69: ['Climbing', 31],
  70: ['Circuit training', 62],
  78: ['Triathlon', 18],
  79: ['Duathlon', 18],
  81: ['Swimrun', 18],
  82: ['Adventure racing', 18],
  94: ['Squash', 64],
  95: ['Badminton', 64],
  96: ['Racquet ball', 64],
  97: ['Table tennis', 64],
  111: ['Paragliding', 20],
  126: ['Triathlon', 18],
};

/** What a sub-sport means within one sport. */
const kinds: Readonly<Record<string, Readonly<Record<number, SportName>>>> = {
  Running: { 1: 'Treadmill', 3: 'Trail running', 45: 'Treadmill', 58: 'Treadmill' },
  Cycling: {
    5: 'Indoor cycling',
    6: 'Indoor cycling',
    8: 'Mountain biking',
    9: 'Mountain biking',
    47: 'Mountain biking',
    58: 'Indoor cycling',
    88: 'Indoor cycling',
    123: 'Mountain biking',
    127: 'Mountain biking',
  },
  Walking: { 1: 'Treadmill', 27: 'Treadmill' },
  'Alpine skiing': { 37: 'Ski touring' },
};

/** "" for numbers that name no sport. */
export function fitSportName(sport: number, subSport: number): string {
  const name = sports[sport] ?? closeSports[sport] ?? '';
  return kinds[name]?.[subSport] ?? subSports[subSport]?.[0] ?? name;
}

/** The closest sports for those that the profile lacks. */
const closest: Readonly<Record<string, SportName>> = {
  'Nordic walking': 'Walking',
  Trekking: 'Hiking',
  Orienteering: 'Running',
  'Track and field': 'Running',
  'Roller skiing': 'Cross-country skiing',
  'Telemark skiing': 'Alpine skiing',
};

const keyOf = (table: Readonly<Record<string, string>>, wanted: string): string | undefined =>
  Object.keys(table).find((key) => table[key] === wanted);

/** A sport's numbers in FIT files; zeros if it has none. */
export function toFitSport(name: string): [sport: number, subSport: number] {
  const wanted = closest[name] ?? name;
  const sport = keyOf(sports, wanted);
  if (sport) return [Number(sport), 0];
  for (const [main, table] of Object.entries(kinds)) {
    const kind = keyOf(table, wanted);
    if (kind) return [toFitSport(main)[0], Number(kind)];
  }
  const [subSport, names] = Object.entries(subSports).find(([, [own]]) => own === wanted) ?? [0, ['', 0]];
  return [Number(names[1]), Number(subSport)];
}

export const isSwim = (name: string) => /swim/i.test(name);
export const isRide = (name: string) => /cycling|biking/i.test(name);
const isRun = (name: string) => /running|treadmill/i.test(name);

/** One name for a recording of several sports. An empty name stands for a sport without one. */
export function joinedSportName(names: readonly string[]): string {
  const parts = [...new Set(names)].filter((name) => name !== 'Transition');
  const known = parts.filter(Boolean);
  if (known.length < 2) return known[0] ?? names[0] ?? '';
  if (known.every(isRun)) return 'Running';
  if (known.every(isRide)) return 'Cycling';
  if (known.every(isSwim)) return known[0]!;
  const has = [isSwim, isRide, isRun].map((test) => known.some(test));
  if (!parts.every((name) => isSwim(name) || isRide(name) || isRun(name))) return 'Multisport';
  if (has.every(Boolean)) return 'Triathlon';
  if (has[1] && has[2]) return 'Duathlon';
  return has[0] && has[2] ? 'Aquathlon' : 'Multisport';
}
