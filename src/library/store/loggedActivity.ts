import { toDate } from '../../base/dates.ts';
import { type Answer, firstText, numberOr0 } from '../../phone/answers.ts';
import { phone } from '../../phone/phone.ts';
import { localId } from '../../services/intervalsIds.ts';
import { sportNameForIntervalsType } from '../sports/sportNames.ts';
import type { ActivityRow } from './activityStore.ts';
import { hasZone, startMsOf } from './activityUid.ts';

/** The date in local time. A date with a zone is converted to the phone's zone; one without stays as it is. */
function localWallClock(date: string): string {
  const instant = new Date(hasZone(date) ? date : Number.NaN);
  if (Number.isNaN(instant.getTime())) return date.slice(0, 19);
  return new Date(instant.getTime() - instant.getTimezoneOffset() * 60_000).toISOString().slice(0, 19);
}

/** An activity from the training log, as a row of the library. */
export function loggedActivity(remote: Answer): ActivityRow {
  const now = phone().clock.now();
  const localDate = firstText(remote.start_date_local);
  const date = localDate ? localDate.slice(0, 19) : localWallClock(firstText(remote.start_date));
  // The local time alone would mean another instant in each time zone that the phone visits.
  const start_ms = toDate(firstText(remote.start_date)).getTime() || undefined;
  const elapsedMs = numberOr0(remote.elapsed_time ?? remote.moving_time) * 1000;
  return {
    id: localId(remote.id),
    synced_at: now,
    gpx_path: '',
    date,
    duration_s: Math.round(numberOr0(remote.moving_time ?? remote.elapsed_time)),
    distance_m: Math.round(numberOr0(remote.icu_distance ?? remote.distance)),
    d_plus: Math.round(numberOr0(remote.total_elevation_gain ?? remote.icu_elevation_gain)),
    activity_type: sportNameForIntervalsType(firstText(remote.type)),
    device: firstText(remote.device_name, remote.source).trim(),
    energy_kcal: Math.round(numberOr0(remote.calories)),
    updated_at: now,
    start_ms,
    end_ms: (start_ms ?? startMsOf(date)) + elapsedMs,
  };
}
