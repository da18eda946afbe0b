import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { isKeptSetting } from './bundleContent.ts';

const declared = vi.hoisted(() => new Set<string>());
vi.mock('../../phone/preferences.ts', async (load) => {
  const real = await load<typeof import('../../phone/preferences.ts')>();
  const preference: typeof real.preference = (key, ...rest) => {
    declared.add(key);
    return real.preference(key, ...rest);
  };
  return { ...real, preference };
});

/** What the user chose, typed or gathered, and what tells a phone that it needn't do it again. */
const saved = [
  'activity:advancedPower',
  'activity:swimLongest',
  'bikeImportSeen.v1',
  'bikeLatestRides.v1',
  'brytonProfileSync',
  'coach.hrProfile',
  'corvell:activityColumns',
  'corvell:coach:chatBackend',
  'corvell:demo:enabled',
  'corvell:demo:variant',
  'corvell:mapProvider',
  'corvell:markSynced',
  'corvell:routeNames',
  'corvell:settings:openSections',
  'corvell:strapHrvEnabled',
  'corvell:themeMode',
  'ephemeris.gpsOnly',
  'garmin_cable_notice_seen_v1',
  'gear.mirror.athlete',
  'glimra.recentFoods',
  'glimra.store',
  'health.sleepScoreSource',
  'health.watchActivity',
  'health.watchActivityByWatch',
  'health.watchRecovery',
  'health.watchRecoveryByWatch',
  'health.watchSteps',
  'health.watchStepsByWatch',
  'mageneDevice',
  'mageneProfileSync',
  'polarsleep/deviceId',
  'polarsleep/history',
  'race:customTag',
  'race:scenarios',
  'race:session',
  'race:stops',
  'scale.bodyFatOffset',
  'scale.config',
  'scale.profile',
  'scale.weighIns',
  'watchLogsGiven.v1',
  'weather_location_pref_v1',
  'weight.manualEntries',
  'weight.sendBodyFatToIntervals',
  'weight.sendToIntervals',
  'weight.typedOnIntervals',
  'workoutCalendar.onBikes.v1',
  'workoutCalendar.swimPrefs',
  'workoutCalendar.unsentRemovals.v1',
  'workoutCalendarPlan.v1',
];

test('of each stored choice it is known whether a backup holds it', async () => {
  const src = join(import.meta.dirname, '../..');
  const files = readdirSync(src, { recursive: true, encoding: 'utf8' }).filter(
    (file) => /(?<!\.test)\.tsx?$/.test(file) && /\bpreference\b/.test(readFileSync(join(src, file), 'utf8')),
  );
  for (const file of files) await import(join(src, file));
  // A new one belongs into the list above, or into the one of `bundleContent.ts` that leaves it out.
  expect([...declared].filter(isKeptSetting).sort()).toEqual(saved);
});
