import { recordingOf } from '../../library/outings/sameOuting.ts';
import { canonicalSportName, isJunkActivity } from '../../library/sports/sportNames.ts';
import type { ActivityRow } from '../../library/store/activityStore.ts';
import { activityIdAt, talvorUid, withZone } from '../../library/store/activityUid.ts';
import { type Answer, firstText, numberOr0 } from '../../phone/answers.ts';
import { phone } from '../../phone/phone.ts';
import { isImported } from '../../services/intervalsIds.ts';
import { isOtherName, type SharedActivity } from './sharedNames.ts';
import { namesStart } from './talvorDeletions.ts';
import type { ToldContent } from './tellsMore.ts';

/** An activity as the server keeps it. */

interface ToldFiles {
  has_track: boolean;
  has_fit: boolean;
  /** None where this phone hasn't got it. */
  track_bytes?: number;
  /** This phone was told of a track that the server doesn't have: whoever sent it has to do so again. */
  is_track_lost: boolean;
}

export function recordOf({ row, uid }: SharedActivity, { is_track_lost, ...files }: ToldFiles) {
  const { startMs, endMs, isLogged, isGuessed } = recordingOf(row);
  // A training log's date alone would be another instant on a phone in another zone.
  const start = isLogged && !isGuessed ? withZone(row.date, startMs) : row.date;
  return {
    uid,
    device: row.device ?? '',
    name: row.activity_type,
    activity_type: row.activity_type,
    // Older versions of the app leave aside what tells no start.
    ...(isOtherName(uid) ? { other_start_time: start } : { start_time: start }),
    end_ms: isGuessed ? 0 : endMs,
    duration_s: row.duration_s,
    distance_m: row.distance_m,
    ascent_m: row.d_plus,
    energy_kcal: row.energy_kcal ?? 0,
    source: isImported(row) ? 'intervals' : 'watch',
    track_fmt: 'gpx',
    updated_at: row.updated_at || row.synced_at,
    ...files,
    ...(is_track_lost && { is_track_lost }),
  };
}

/** What another phone tells of a recording. */
export interface ToldRecording {
  uid: string;
  row: ActivityRow;
  content: ToldContent;
  /** As the server gave it. */
  record: Answer;
}

/** None when it names no minute or is only a false start. */
export function readRecord(record: Answer): ToldRecording | null {
  const told = firstText(record.start_time, record.other_start_time);
  // The training log's time on the wall, with its zone behind it.
  const startMs = /[+-]\d\d:\d\d$/.test(told) ? Date.parse(told) : undefined;
  const date = startMs ? told.slice(0, 19) : told;
  const device = firstText(record.device);
  const uid = firstText(record.uid) || talvorUid(device, date);
  const duration_s = numberOr0(record.duration_s);
  const distance_m = numberOr0(record.distance_m);
  const isNamed = namesStart(uid) || isOtherName(uid);
  if (!date || !isNamed || isJunkActivity(duration_s, distance_m)) return null;
  const now = phone().clock.now();
  const row = {
    id: idFromDate(date, uid),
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
  };
  const files = {
    hasTrack: record.has_track === true,
    hasDeviceFile: record.has_fit === true,
    trackBytes: numberOr0(record.track_bytes),
  };
  return { uid, row, content: { ...recordingOf(row), ...files }, record };
}

/** The id that a watch gives to an activity of that start. */
const idFromDate = (startTime: string, uid: string): string =>
  activityIdAt(startTime) || `talvor_${uid.replace(/[^A-Za-z0-9]/g, '_')}`;
