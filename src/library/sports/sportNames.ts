import type { SportName } from '../../app/texts/sportTitles.ts';
import { ACTIVITY_TYPES, type ActivityTypeEntry } from './activityTypes.ts';
import { aliases, garmin, gpxTypes, intervals } from './sportLabels.ts';

export { ACTIVITY_TYPES, type ActivityTypeEntry } from './activityTypes.ts';

export const foot: readonly SportName[] = [
  'Running',
  'Trail running',
  'Treadmill',
  'Walking',
  'Nordic walking',
  'Hiking',
  'Trekking',
  'Orienteering',
  'Mountaineering',
  'Snow shoeing',
  'Track and field',
];

/** The first match counts. */
const ICONS: readonly [sport: RegExp, icon: string][] = [
  [/ski|snow|mountaineering|climbing|alpinisme/i, 'mountain'],
  [/swim|natation/i, 'swimming'],
  [/running|treadmill|trail|course à pied/i, 'running'],
  [/cycling|mountain biking|cyclisme|vtt/i, 'cycling'],
  [/walking|hiking|trekking|randonnée|marche/i, 'walking'],
  [/^(wind|kite)surfing|sailing/i, 'windsurf'],
];

export const UNSPECIFIED = 'Unspecified sport';
const entries = Object.values(ACTIVITY_TYPES);
const unspecified = ACTIVITY_TYPES[1] as ActivityTypeEntry;

const intervalsNames = new Map(Object.entries(intervals));
const garminNames = new Map(Object.entries(garmin));
const gpxNames = new Map(Object.entries(gpxTypes));
const lettersAndDigits = (name: string) => name.toLowerCase().replace(/[^a-z0-9]/g, '');

const labels = [garmin, intervals, aliases].flatMap(Object.entries<SportName>);
/**
 * Finds a label however a program writes it: "rock_climbing", "RockClimbing". If two sources share a label, the last
 * one counts.
 */
const labelNames = new Map(labels.map(([label, name]) => [lettersAndDigits(label), name]));
const footNames = new Set(foot.map((name) => name.toLowerCase()));

const entriesByLetters = new Map(entries.map((entry) => [lettersAndDigits(entry.name), entry]));

/** "TrailRun" and "trail_run" become "Trail run". */
export function humanizeSportType(label?: string | null): string {
  const words = (label ?? '')
    .replaceAll('_', ' ')
    .replace(/([a-z0-9])(?=[A-Z])/g, '$1 ')
    .replace(/([A-Z])(?=[A-Z][a-z])/g, '$1 ')
    .replace(/\s+/g, ' ')
    .trim()
    .toLowerCase();
  return words ? words.charAt(0).toUpperCase() + words.slice(1) : UNSPECIFIED;
}

const knownName = (label: string): string | undefined =>
  entryFor(label)?.name ?? labelNames.get(lettersAndDigits(label));

/** New keys often begin like known ones: "sailing_v2", "resort_skiing". */
function nameByBeginning(label: string): string | undefined {
  const [older] = label.split(/[_ ](?=v\d+$|ws$)/);
  const longer = label.includes('_') && labels.find(([known]) => known.startsWith(`${label}_`));
  return knownName(older!) ?? (longer ? longer[1] : undefined);
}

/** The app's name for a sport label from any source. */
export function canonicalSportName(label?: string | null): string {
  const text = (label ?? '').trim();
  if (!text) return '';
  const letters = text.toLowerCase();
  const known = knownName(letters) ?? nameByBeginning(letters);
  return known ?? (/\s/.test(text) ? text : humanizeSportType(text));
}

/** The sport in a track file's `type`, which is a label from any source, or a number. */
export const sportNameForGpxType = (type?: string | null): string =>
  gpxNames.get((type ?? '').trim().toLowerCase()) ?? canonicalSportName(type);

export const sportNameForIntervalsType = (type?: string | null): string =>
  intervalsNames.get(type ?? '') ?? humanizeSportType(type);

/** The first type for the sport, or else the most general one. */
export const intervalsTypeForSport = (name: string): string =>
  Object.entries(intervals).find(([, sport]) => sport === name)?.[0] ??
  (isFootSport(name) ? 'Walk' : 'Other');

/** Nothing in the app calls this yet. */
export const sportNameForGarminType = (type?: string | null): string =>
  garminNames.get(type ?? '') ?? humanizeSportType(type);

export const isFootSport = (name?: string | null): boolean =>
  footNames.has((name ?? '').trim().toLowerCase());

export const isIndoorSport = (name?: string | null): boolean =>
  /indoor|virtual|trainer|treadmill|pool/i.test(name ?? '');

const kinds = {
  foot: [...foot, 'Crosstrainer'],
  bike: ['Cycling', 'Mountain biking', 'Indoor cycling'],
  water: [
    'Pool swimming',
    'Openwater swimming',
    'Snorkeling',
    'Sailing',
    'Windsurfing',
    'Kitesurfing / kiting',
    'Surfing',
    'Standup paddling',
    'Kayaking',
    'Canoeing',
    'Rowing',
    'Indoor rowing',
  ],
  gym: [
    'Weight training',
    'Kettlebell',
    'Aerobics',
    'Gymnastics',
    'Yoga / pilates',
    'Stretching',
    'Dancing',
    'Boxing',
    'Martial arts',
  ],
  several: ['Multisport', 'Triathlon', 'Duathlon', 'Aquathlon', 'Swimrun'],
} satisfies Record<string, readonly SportName[]>;
export type SportKind = keyof typeof kinds;
const kindsByName = new Map<string, SportKind>(
  Object.entries(kinds).flatMap(([kind, names]) => names.map((name) => [name, kind as SportKind])),
);

/** Undefined if the sport has no clear kind, or is unknown. */
export const kindOfSport = (name: string): SportKind | undefined => kindsByName.get(canonicalSportName(name));

export function areOfTwoKinds(sport: string, other: string): boolean {
  const [kind, otherKind] = [kindOfSport(sport), kindOfSport(other)];
  return kind !== undefined && otherKind !== undefined && kind !== otherKind;
}

/** People name sport modes as they like: "Home trainer". */
function kindOfOwnName(letters: string): string {
  if (letters === 'walk') return 'walking';
  return letters.endsWith('trainer') ? 'indoorcycling' : '';
}

function entryFor(name: string): ActivityTypeEntry | undefined {
  const letters = lettersAndDigits(name);
  return entriesByLetters.get(letters) ?? entriesByLetters.get(kindOfOwnName(letters));
}

export const activityForName = (name?: string | null): ActivityTypeEntry =>
  entryFor(name ?? '') ?? unspecified;

/** True for sport modes that users named themselves, too. */
export const isSpecified = (sport: string): boolean => sport !== '' && sport !== UNSPECIFIED;

export const isKnownSport = (name?: string | null): boolean => activityForName(name) !== unspecified;

export const colorForName = (name?: string | null): string => activityForName(name).color;

export const activityIconName = (name?: string | null): string =>
  ICONS.find(([sport]) => sport.test(name ?? ''))?.[1] ?? 'activity';
