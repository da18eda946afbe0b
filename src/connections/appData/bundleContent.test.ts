import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { isKeptSetting } from './bundleContent.ts';
import { LOGS } from './restoreSettings.ts';

const declared = vi.hoisted(() => new Set<string>());
vi.mock('../../phone/preferences.ts', async (load) => {
  const real = await load<typeof import('../../phone/preferences.ts')>();
  const preference: typeof real.preference = (key, ...rest) => {
    declared.add(key);
    return real.preference(key, ...rest);
  };
  return { ...real, preference };
});

/** Choices that aren't merged: where both phones have one, a restore keeps this phone's. */
const choices = [
  'activity:advancedPower',
  'brytonProfileSync',
  'coach.dayOff',
  'coach.hrProfile',
  'corvell:activityColumns',
  'corvell:coach:chatBackend',
  'corvell:demo:enabled',
  'corvell:demo:variant',
  'corvell:experimental:appZone',
  'corvell:experimental:coach',
  'corvell:experimental:intervals',
  'corvell:experimental:magene',
  'corvell:experimental:smartSensor',
  'corvell:experimental:workoutCalendar',
  'corvell:mapProvider',
  'corvell:markSynced',
  'corvell:settings:openSections',
  'corvell:strapHrvEnabled',
  'corvell:themeMode',
  'ephemeris.gpsOnly',
  'garmin_cable_notice_seen_v1',
  'gear.mirror.athlete',
  'glimra.unlocked',
  'health.sleepScoreSource',
  'health.watchRecovery',
  'health.watchRecoveryByWatch',
  'mageneDevice',
  'mageneProfileSync',
  'polarsleep/deviceId',
  'race:customTag',
  'race:enabled',
  'race:session',
  'scale.bodyFatOffset',
  'scale.config',
  'scale.profile',
  'weather_location_pref_v1',
  'weight.sendBodyFatToIntervals',
  'weight.sendToIntervals',
  'weight.typedOnIntervals',
  'workoutCalendar.swimPrefs',
  'workoutCalendar.unsentRemovals.v1',
];

test('every stored choice is listed, so that backups and restores treat it as they should', async () => {
  const src = join(import.meta.dirname, '../..');
  const files = readdirSync(src, { recursive: true, encoding: 'utf8' }).filter(
    (file) => /(?<!\.test)\.tsx?$/.test(file) && /\bpreference\b/.test(readFileSync(join(src, file), 'utf8')),
  );
  for (const file of files) await import(join(src, file));
  const saved = [...declared].filter(isKeptSetting);
  expect(
    saved.filter((key) => !LOGS.has(key)).sort(),
    'Add a new choice to the list here. If it grows entry by entry, add it to LOGS in restoreSettings.ts instead; if it can be made or fetched again, to bundleContent.ts',
  ).toEqual(choices);
  expect(saved).toEqual(expect.arrayContaining([...LOGS.keys()]));
});
