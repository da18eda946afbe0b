/*
 * Builds a made-up catalogue from a fixed seed. For each app it picks an idea, fills a number into
 * name and text, adds a suffix and a remark, and generates a program of random numbers;
 * catalogueText then wraps the list as JSON in the form that cutCatalogue reads. One random source
 * serves all apps in turn, so an added, removed or reordered draw changes the apps after it.
 */
import { type Random, seeded } from '../generator/random.ts';
import { ruleProgram } from '../watch/ruleProgram.ts';
import type { CatalogueApp } from './catalogueFile.ts';

/** Generates a catalogue like one that users have filled over the years: many good ideas, each in several versions. */

interface Idea {
  name: string;
  /** "{n}" stands for the number in the name. */
  about: string;
  /**
   * Each app takes one of these; without the list, a placeholder in the text would be replaced by
   * nothing.
   */
  numbers?: readonly (number | string)[];
  /** The watch's activity IDs. */
  sports: readonly number[];
}

/**
 * Names and numbers pair up by position, so a new sport must go into both lists at the same place:
 * HIKE is 96 and TRAIL is 82.
 */
const [ANY, RUN, RIDE, SWIM, HIKE, ROW, SKI, OPEN_WATER, TRAIL] = [1, 3, 4, 6, 96, 15, 20, 83, 82];
const METRES = [400, 800, 1000, 1500, 2000, 3000];
const RACES = ['5K', '10K', '15K', 'half marathon', 'marathon', '50K', '100K'];

/**
 * The length and order of this list affect which idea a draw picks, so adding one can change the
 * catalogue throughout.
 */
const IDEAS: readonly Idea[] = [
  {
    name: 'Finish time {n}',
    about: 'Predicts your {n} time from the pace so far.',
    numbers: RACES,
    sports: [RUN, TRAIL],
  },
  {
    name: 'Ghost runner {n} min',
    about: 'Metres ahead of or behind a runner at {n} min/km.',
    numbers: ['4:00', '4:30', '5:00', '5:30', '6:00'],
    sports: [RUN],
  },
  {
    name: 'Intervals {n} m',
    about: 'Beeps after {n} m of work and again after your rest.',
    numbers: METRES,
    sports: [RUN, RIDE, ROW],
  },
  {
    name: 'Cooper test',
    about: 'Estimates your VO2max after 12 minutes of running as far as you can.',
    sports: [RUN],
  },
  {
    name: 'Run/walk {n}',
    about: 'Run and walk in turns of {n} minutes.',
    numbers: ['4/1', '9/1', '5/2', '3/1'],
    sports: [RUN],
  },
  {
    name: 'Beers earned',
    about: 'How many beers the burnt calories are worth. Cheers!',
    sports: [ANY, HIKE, RIDE],
  },
  { name: 'Pizza slices burned', about: 'Energy so far, counted in slices of pizza.', sports: [ANY] },
  { name: 'Moon phase', about: 'Age of the moon in days: 0 is new, 15 is full.', sports: [ANY, HIKE] },
  {
    name: 'Time to summit',
    about: 'Minutes left at your present rate of climb up to {n} m.',
    numbers: [1500, 2000, 3000, 4000],
    sports: [HIKE, TRAIL],
  },
  {
    name: 'Gradient',
    about: 'Steepness of the last {n} m in percent.',
    numbers: [50, 100, 200],
    sports: [RIDE, HIKE, TRAIL],
  },
  {
    name: 'Virtual power',
    about: 'Estimates watts from speed, weight and climb, for riders without a power meter.',
    sports: [RIDE],
  },
  {
    name: 'Gear ratio',
    about: 'Shows which sprocket you are on, with {n} mm wheels.',
    numbers: [2096, 2114, 2288],
    sports: [RIDE],
  },
  {
    name: 'Drink reminder {n} min',
    about: 'Reminds you to drink every {n} minutes.',
    numbers: [10, 15, 20, 30],
    sports: [ANY, RIDE, TRAIL],
  },
  {
    name: 'Eat every {n} km',
    about: 'Beeps when it is time for a gel.',
    numbers: [5, 7, 10, 20],
    sports: [RUN, RIDE],
  },
  {
    name: 'Swim pace per {n}',
    about: 'Average pace per {n} m without the rests.',
    numbers: [50, 100],
    sports: [SWIM, OPEN_WATER],
  },
  {
    name: 'Stroke counter',
    about: 'Strokes of the current length, warns above {n}.',
    numbers: [14, 18, 22],
    sports: [SWIM],
  },
  {
    name: 'HR drift',
    about: 'Compares heart rate and pace of both halves: above 5 % you started too fast.',
    sports: [RUN, RIDE],
  },
  {
    name: 'Zone {n} keeper',
    about: 'Beeps whenever your heart rate leaves zone {n}.',
    numbers: [1, 2, 3, 4, 5],
    sports: [ANY, RUN, RIDE],
  },
  {
    name: 'Sunset countdown',
    about: 'Hours of daylight left. Carry a light anyway.',
    sports: [HIKE, TRAIL, RIDE],
  },
  {
    name: 'Storm warning',
    about: 'Watches the air pressure and warns when it drops fast.',
    sports: [HIKE, SKI],
  },
  { name: 'Ski runs', about: 'Counts runs and the metres of descent today.', sports: [SKI] },
  { name: 'Row split', about: 'Time for 500 m at the present speed.', sports: [ROW] },
  { name: 'Wind chill', about: 'How cold it feels at your speed.', sports: [SKI, RIDE, RUN] },
  { name: 'Battery saver clock', about: 'Big digits, nothing else.', sports: [ANY] },
];

/**
 * The empty entry appears three times among thirteen, so plain names come up more often than a
 * given suffix.
 */
const EXTRAS = [
  '',
  '',
  '',
  ' 2',
  ' v2',
  ' pro',
  ' light',
  ' metric',
  ' by Jussi',
  ' (beep)',
  ' XL',
  ' – fixed',
  ' deluxe',
];
/**
 * An empty remark leaves a space at the end of the description, which makeApp trims.
 */
const REMARKS = [
  '',
  'Tested on long days in the mountains.',
  'Shows -- until there is a GPS fix.',
  'Thanks to everybody who sent ideas!',
  'Needs a heart-rate belt.',
  'Change the numbers at the top to suit yourself.',
  'Beeps once a minute at most.',
];

export const CATALOGUE_SIZE = 13_100;

export function makeCatalogue(size = CATALOGUE_SIZE): CatalogueApp[] {
  // Seeding here and not at module level makes each call start over: a smaller size yields the
  // first apps of the full catalogue.
  const random = seeded('catalogue');
  // IDs rise in steps of 7 and so never repeat: the third app gets 10,000,014, the last of 13,100
  // gets 10,091,693.
  return Array.from({ length: size }, (_, i) => makeApp(random, 10_000_000 + 7 * i));
}

function makeApp(random: Random, ruleId: number): CatalogueApp {
  const idea = random.pick(IDEAS);
  // Drawn once per app so that name and description agree. Ideas without numbers still make a
  // draw, from a list with one empty string.
  const number = String(random.pick(idea.numbers ?? ['']));
  const filled = (text: string) => text.replaceAll('{n}', number);
  // The program is spread into a plain array, which JSON writes as a list and which passes the
  // Array.isArray test when the catalogue is read.
  return {
    name: filled(idea.name) + random.pick(EXTRAS),
    description: `${filled(idea.about)} ${random.pick(REMARKS)}`.trim(),
    activityId: random.pick(idea.sports),
    ruleId,
    binary: [...ruleProgram(someCode(random), ruleId)],
  };
}

/** Generates code that reads values, calculates, and writes results, as such programs do. */
function someCode(random: Random): number[] {
  const code: number[] = [];
  // Each round adds twelve numbers, so a length of 20 gives 240, and 241 with the closing 31.
  for (let length = random.whole(20, 100); length > 0; length--) {
    code.push(20, random.whole(1, 40), 0, 144, 0, 0, random.whole(0, 255), random.whole(62, 67));
    code.push(random.whole(1, 8), 21, random.whole(1, 40), 0);
  }
  return [...code, 31];
}

export const catalogueText = (size?: number): string => JSON.stringify({ entries: makeCatalogue(size) });
