import { recordingOf } from '../../library/outings/recording.ts';
import { canonicalSportName } from '../../library/sports/sportNames.ts';
import type { ActivityRow } from '../../library/store/activityStore.ts';
import { activityIdAt, talvorUid, withZone } from '../../library/store/activityUid.ts';
import { isJunkActivity } from '../../library/store/junk.ts';
import { type Answer, firstText, numberOr0 } from '../../phone/answers.ts';
import { phone } from '../../phone/phone.ts';
import { isImported } from '../../services/intervalsIds.ts';
import { isName, isUsualName } from './trackNames.ts';

/** Converts an activity to the server's record and back. */

interface SharedFileFlags {
  has_track: boolean;
  has_fit: boolean;
  /** Absent if this phone doesn't have the track. */
  track_bytes?: number;
}

export function recordOf(row: ActivityRow & { uid: string }, files: SharedFileFlags) {
  const { startMs, endMs, isLogged } = recordingOf(row);
  // An activity that came through an older version of the app has only its local time, without the time zone.
  const isGuessed = isLogged && !row.end_ms && !isImported(row);
  // Without its time zone, a training log's date would be another instant on a phone in another zone.
  const start = isLogged && !isGuessed ? withZone(row.date, startMs) : row.date;
  const isShown = isUsualName(row.uid) && !row.beside;
  return {
    uid: row.uid,
    device: row.device,
    name: row.activity_type,
    activity_type: row.activity_type,
    // Older versions of the app skip records without `start_time`.
    ...(isShown ? { start_time: start } : { other_start_time: start }),
    end_ms: isGuessed ? 0 : endMs,
    duration_s: row.duration_s,
    distance_m: row.distance_m,
    ascent_m: row.d_plus,
    energy_kcal: row.energy_kcal,
    ...(isImported(row) ? { source: 'intervals', id: row.id } : { source: 'watch' }),
    track_fmt: 'gpx',
    chosen_at: row.chosen_at,
    updated_at: row.updated_at || row.synced_at,
    ...files,
  };
}

/** A recording as another phone reports it. */
export interface ReportedRecording {
  /** Still without its files. */
  row: ActivityRow & { uid: string };
  hasTrack: boolean;
  /** Absent if the record comes from an older version of the app. */
  hasFit?: boolean;
  /** 0 if the record comes from an older version of the app. */
  trackBytes: number;
}

/** Null if the record has no full start minute or is only a false start. */
export function readRecord(record: Answer): ReportedRecording | null {
  const start = firstText(record.start_time, record.other_start_time);
  // A training log's local time, followed by its time zone.
  const startMs = /[+-]\d\d:\d\d$/.test(start) ? Date.parse(start) : undefined;
  const date = startMs ? start.slice(0, 19) : start;
  const device = firstText(record.device);
  const uid = firstText(record.uid) || talvorUid(device, date);
  const duration_s = numberOr0(record.duration_s);
  const distance_m = numberOr0(record.distance_m);
  if (!date || !isName(uid) || isJunkActivity(duration_s, distance_m)) return null;
  const now = phone().clock.now();
  const row = {
    // Activities from the training log have an id already.
    id: firstText(record.id) || idFromDate(date, uid),
    synced_at: now,
    gpx_path: '',
    date,
    duration_s,
    distance_m,
    d_plus: numberOr0(record.ascent_m),
    activity_type: canonicalSportName(firstText(record.activity_type, record.name)),
    device,
    energy_kcal: Math.round(numberOr0(record.energy_kcal)),
    updated_at: numberOr0(record.updated_at) || now,
    start_ms: startMs,
    end_ms: numberOr0(record.end_ms) || (startMs && startMs + duration_s * 1000),
    chosen_at: numberOr0(record.chosen_at),
    uid,
  };
  return {
    row,
    hasTrack: record.has_track === true,
    hasFit: typeof record.has_fit === 'boolean' ? record.has_fit : undefined,
    trackBytes: numberOr0(record.track_bytes),
  };
}

/** The id that a watch gives to an activity with this start. */
const idFromDate = (startTime: string, uid: string): string =>
  activityIdAt(startTime) || `talvor_${uid.replace(/[^A-Za-z0-9]/g, '_')}`;
