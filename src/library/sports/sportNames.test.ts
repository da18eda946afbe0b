import { Profile } from '@garmin/fitsdk';
import { expect, test } from 'vitest';
import { sportTitle } from '../../app/texts/sportTitles.ts';
import { speakFrench } from '../../base/language.ts';
import { fitSportName, joinedSportName, toFitSport } from './fitSports.ts';
import {
  ACTIVITY_TYPES,
  activityForName,
  activityIconName,
  canonicalSportName,
  humanizeSportType,
  isFootSport,
  isIndoorSport,
  isKnownSport,
  sportNameForGpxType,
  sportNameForIntervalsType,
} from './sportNames.ts';

test.each([
  [canonicalSportName, '  running ', 'Running'],
  [canonicalSportName, 'Trail Running', 'Trail running'],
  [canonicalSportName, 'Swimming', 'Pool swimming'],
  [canonicalSportName, 'road_biking', 'Cycling'],
  [canonicalSportName, 'sailing_v2', 'Sailing'],
  [canonicalSportName, 'Kayaking v2', 'Kayaking'],
  [canonicalSportName, 'resort_skiing', 'Alpine skiing'],
  [canonicalSportName, 'Road', 'Cycling'],
  [canonicalSportName, 'kiteboarding_v2', 'Kitesurfing / kiting'],
  [canonicalSportName, 'resort_snowboarding', 'Snowboarding'],
  [canonicalSportName, 'Indoor Running', 'Treadmill'],
  [sportNameForGpxType, ' 9 ', 'Running'],
  [sportNameForGpxType, 'trail_running', 'Trail running'],
  [sportNameForGpxType, 'Course à pied', 'Running'],
  [canonicalSportName, 'BackcountrySnowboard', 'Backcountry snowboard'],
  [canonicalSportName, 'Morning Ride', 'Morning Ride'],
  [canonicalSportName, 'Home trainer', 'Indoor cycling'],
  [canonicalSportName, 'constructor', 'Constructor'],
  [canonicalSportName, '   ', ''],
  [sportNameForIntervalsType, 'Skateboard', 'Unspecified sport'],
  [sportNameForIntervalsType, ' Ride', 'Ride'],
  [sportNameForIntervalsType, undefined, 'Unspecified sport'],
  [humanizeSportType, 'HIITWorkout', 'Hiit workout'],
  [humanizeSportType, 'e_bike_mountain', 'E bike mountain'],
  [humanizeSportType, '___', 'Unspecified sport'],
  [activityIconName, 'Randonnée', 'walking'],
  [activityIconName, 'Pool swimming', 'swimming'],
  [activityIconName, 'Ski de randonnée', 'mountain'],
  [activityIconName, 'Tennis', 'activity'],
  [isFootSport, ' Trail Running ', true],
  [isIndoorSport, 'VirtualRide', true],
])('%o of "%s" is %s', (name, label, result) => {
  expect(name(label)).toBe(result);
});

/** Names in the public FIT profile that match none of our sports, or say too little by themselves. */
const UNKNOWN = {
  sport: `generic training flying boating skyDiving wakeboarding waterSkiing tactical jumpmaster shooting winterSport grinding
    videoGaming racket wheelchairPushWalk wheelchairPushRun meditation paraSport teamSport lacrosse waterTubing wakesurfing
    waterSport archery all`,
  subSport: `generic street trail track spin downhill recumbent warmUp match exercise challenge backcountry resort rcDrone
    wingsuit whitewater commuting mixedSurface navigate trackMe map virtualActivity breathing expedition ultra indoorGrinding
    esport pickleball padel indoorWheelchairWalk indoorWheelchairRun field ice ultimate platform overland trollingMotor
    flyCanopy flyParamotor flyPressurized flyNavigate flyTimer flyAltimeter flyWx flyVfr flyIfr enduro rally station all`,
};

test.each(['sport', 'subSport'] as const)(
  'each %s of the FIT profile is known, or listed as unknown',
  (type) => {
    const names = Object.values((Profile.types as Record<string, Record<string, string>>)[type]!);
    const inSnakeCase = (name: string) => name.replace(/[A-Z]/g, (letter) => `_${letter.toLowerCase()}`);
    for (const write of [(name: string) => name, inSnakeCase])
      expect(names.filter((name) => !isKnownSport(canonicalSportName(write(name))))).toEqual(
        UNKNOWN[type].split(/\s+/),
      );
  },
);

test.each([
  ['walk', 12],
  ['Yoga/Pilates', 10],
  ['Course à pied', 1],
  ['', 1],
])('"%s" has the sport id %i', (name, id) => expect(activityForName(name).id).toBe(id));

test('a sport has a French title, and a custom sport mode keeps its name', () => {
  speakFrench(true);
  const titles = ['Running', 'trail running', 'Morning Ride', 'constructor'].map(sportTitle);
  speakFrench(false);
  expect(titles).toEqual(['Course à pied', 'Trail', 'Morning Ride', 'Constructor']);
});

test.each([
  ['Running, Trail running', 'Running'],
  ['Openwater swimming, Transition, Cycling, Transition, Running', 'Triathlon'],
  ['Running, Transition, Mountain biking', 'Duathlon'],
  [', Transition, Running, Cycling', 'Multisport'],
  ['Hiking, Transition', 'Hiking'],
])('a recording of %s is a %s', (names, name) => expect(joinedSportName(names.split(', '))).toBe(name));

test.each([
  ['Trail running', 1, 3],
  ['Mountain biking', 2, 8],
  ['Indoor cycling', 2, 5],
  ['Openwater swimming', 5, 18],
  ['Nordic walking', 11, 0],
  ['Cheerleading', 0, 0],
])('a FIT file stores %s as %i and %i', (name, ...numbers) => expect(toFitSport(name)).toEqual(numbers));

test.each([
  ['fitness equipment', 4, 68, 'Climbing'],
  ['disc golf', 69, 0, 'Frisbee'],
  ['racket', 64, 85, ''],
])('the numbers of %s and its sub-sport name a sport, or none', (_, sport, subSport, name) =>
  expect(fitSportName(sport, subSport)).toBe(name),
);

test('most sports are read from a FIT file as they were written', () => {
  const names = Object.values(ACTIVITY_TYPES).map(({ name }) => name);
  const known = names.filter((name) => fitSportName(...toFitSport(name)) === name);
  expect(known.length).toBeGreaterThan(60);
});
