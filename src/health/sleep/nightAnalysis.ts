import { toDate } from '../../base/dates.ts';
import { either } from '../../base/language.ts';
import { addTo, median } from '../../base/lists.ts';
import type { PpgRecording } from '../../phone/modules/polarSleep.ts';
import { type HrvSummary, hrvSummary, tenths } from '../hrv/hrvMeasures.ts';
import { ACC_HZ, type PpgBeats, ppgToRr } from './ppgBeats.ts';
import { packed, sampleCount } from './samples.ts';

/** Works out what the beats of a night show. Rest shows in the calm stretches, not in the mean. */

export interface HrvWindow {
  startS: number;
  rmssdMs: number | null;
  meanHrBpm: number | null;
  nBeats: number;
  sdnnMs: number | null;
}

export interface OvernightSummary {
  /** The median of all windows. */
  overnightRmssdMs: number | null;
  overnightLnRmssdX20: number | null;
  /** The heart rate below which a tenth of the windows are. */
  restingHrBpm: number | null;
  minHrBpm: number | null;
  meanHrBpm: number | null;
  nWindows: number;
  recordingSpanMin: number;
}

export interface NightAnalysis {
  overnight: OvernightSummary;
  windows: HrvWindow[];
  overall: HrvSummary;
}

export interface NightResult {
  ok: boolean;
  /** Why it isn't. */
  error?: string;
  startTime?: string;
  source: 'polar_verity_sense_offline_ppg';
  beatsUsed: number;
  beatsDroppedMotion: number;
  overnight: OvernightSummary;
  overallHrv: HrvSummary;
  windows: HrvWindow[];
}

const PPG_HZ = 55;
const WINDOW_S = 300;
/** A window or night with fewer beats than this isn't analysed. */
const LEAST_BEATS = 20;

export function analyseNight(
  rrMs: readonly number[],
  beatTimesS: readonly number[],
  windowS = WINDOW_S,
): NightAnalysis {
  const windows = windowsOf(rrMs, beatTimesS, windowS);
  const overall = hrvSummary(rrMs);
  const rmssdMs = median(windows.map((window) => window.rmssdMs));
  const rates = ratesOf(windows);
  return {
    windows,
    overall,
    overnight: {
      overnightRmssdMs: tenths(rmssdMs),
      overnightLnRmssdX20: rmssdMs ? tenths(20 * Math.log(rmssdMs)) : null,
      restingHrBpm: restingRate(rates),
      minHrBpm: tenths(rates[0] ?? null),
      meanHrBpm: overall.meanHrBpm,
      nWindows: windows.length,
      recordingSpanMin: tenths((beatTimesS.at(-1) ?? 0) / 60)!,
    },
  };
}

function windowsOf(rrMs: readonly number[], beatTimesS: readonly number[], windowS: number): HrvWindow[] {
  const byWindow = new Map<number, number[]>();
  beatTimesS.forEach((timeS, i) => {
    addTo(byWindow, Math.floor(timeS / windowS), rrMs[i]!);
  });
  return [...byWindow]
    .filter(([, own]) => own.length >= LEAST_BEATS)
    .map(([window, own]) => {
      const { rmssdMs, meanHrBpm, nBeats, sdnnMs } = hrvSummary(own);
      return { startS: window * windowS, rmssdMs, meanHrBpm, nBeats, sdnnMs };
    });
}

/** The heart rates of the windows, the lowest first. */
const ratesOf = (windows: readonly HrvWindow[]): number[] =>
  windows.flatMap(({ meanHrBpm }) => meanHrBpm ?? []).sort((a, b) => a - b);

const restingRate = (rates: readonly number[]): number | null => tenths(atShare(rates, 0.1));

/** The value below which that share of a sorted list lies. */
function atShare(sorted: readonly number[], share: number): number | null {
  const place = share * (sorted.length - 1);
  const below = sorted[Math.floor(place)];
  if (below === undefined) return null;
  return below + (sorted[Math.ceil(place)]! - below) * (place - Math.floor(place));
}

/**
 * Returns the nights of a recording. A band that isn't read in the morning keeps recording through the day, and into
 * the next night.
 */
export function nightsIn({ ppg, ppg_hz, acc, acc_hz, start_time }: PpgRecording): NightResult[] {
  const pulses = packed(ppg);
  const beats = ppgToRr(pulses, ppg_hz || PPG_HZ, acc, acc_hz || ACC_HZ);
  const { rrMs, beatTimesS } = beats;
  if (rrMs.length < LEAST_BEATS) {
    const error = sampleCount(pulses)
      ? either(
          'The band detected too few heartbeats. Wear it snugly on your arm.',
          'Le brassard a détecté trop peu de battements. Portez-le bien ajusté au bras.',
        )
      : either('The recording contains no pulse.', 'L’enregistrement ne contient aucun pouls.');
    return [resultOf(beats, { ok: false, error })];
  }
  return sleepsIn(beats).map(([fromS, toS]) => {
    const isAsleep = (_: number, i: number) => beatTimesS[i]! >= fromS && beatTimesS[i]! < toS;
    const times = beatTimesS.filter(isAsleep).map((timeS) => timeS - fromS);
    const startTime = start_time && laterBy(start_time, fromS);
    return resultOf({ ...beats, rrMs: rrMs.filter(isAsleep), beatTimesS: times }, { ok: true, startTime });
  });
}

function resultOf(
  { rrMs, beatTimesS, droppedMotion }: PpgBeats,
  outcome: Pick<NightResult, 'ok' | 'error' | 'startTime'>,
): NightResult {
  const { overnight, overall, windows } = outcome.ok ? analyseNight(rrMs, beatTimesS) : analyseNight([], []);
  return {
    ...outcome,
    source: 'polar_verity_sense_offline_ppg',
    beatsUsed: rrMs.length,
    beatsDroppedMotion: droppedMotion,
    overnight,
    overallHrv: overall,
    windows,
  };
}

/** Returns the latest night of a recording. Nothing in the app calls this yet. */
export const processRecording = (recording: PpgRecording): NightResult => nightsIn(recording).at(-1)!;

function laterBy(time: string, seconds: number): string {
  const ms = toDate(time).getTime() + seconds * 1000;
  return seconds && !Number.isNaN(ms) ? new Date(ms).toISOString() : time;
}

/** During sleep, the heart rate is at most this many times the calmest one. */
const CALM = 1.25;
/** Somebody who is awake for longer than this has got up, and somebody who is calm for less has only sat still. */
const LONGEST_BREAK_S = 3600;

/**
 * Returns when the wearer slept, as start and end in seconds. Sleep that is much shorter than the longest one is only a
 * rest.
 */
export function sleepsIn({ rrMs, beatTimesS }: PpgBeats): [fromS: number, toS: number][] {
  const windows = windowsOf(rrMs, beatTimesS, WINDOW_S);
  const resting = restingRate(ratesOf(windows));
  const sleeps: [number, number][] = [];
  for (const { startS } of windows) {
    const around = windows.filter((one) => Math.abs(one.startS - startS) <= LONGEST_BREAK_S);
    const usual = median(around.map(({ meanHrBpm }) => meanHrBpm));
    if (usual === null || usual > CALM * resting!) continue;
    const latest = sleeps.at(-1);
    if (latest && startS - latest[1] <= LONGEST_BREAK_S) latest[1] = startS + WINDOW_S;
    else sleeps.push([startS, startS + WINDOW_S]);
  }
  const longest = Math.max(...sleeps.map(([from, to]) => to - from));
  return sleeps.length
    ? sleeps.filter(([from, to]) => 2 * (to - from) >= longest)
    : [[0, Number.POSITIVE_INFINITY]];
}
