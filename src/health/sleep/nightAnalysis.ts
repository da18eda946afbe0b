import { either } from '../../base/language.ts';
import { addTo, median } from '../../base/lists.ts';
import type { PpgRecording } from '../../phone/modules/polarSleep.ts';
import { type HrvSummary, hrvSummary, tenths } from '../hrv/hrvMeasures.ts';
import { ACC_HZ, ppgToRr } from './ppgBeats.ts';
import { packed, sampleCount } from './samples.ts';

/** What the beats of a night tell: rest shows in its calm stretches, not in its mean. */

export interface HrvWindow {
  startS: number;
  rmssdMs: number | null;
  meanHrBpm: number | null;
  nBeats: number;
  sdnnMs: number | null;
}

export interface OvernightSummary {
  /** The middle one of all windows. */
  overnightRmssdMs: number | null;
  overnightLnRmssdX20: number | null;
  /** A tenth of the windows are calmer. */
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
  /** Why not. */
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
/** Fewer tell nothing, of a window as of a night. */
const LEAST_BEATS = 20;

export function analyseNight(
  rrMs: readonly number[],
  beatTimesS: readonly number[],
  windowS = WINDOW_S,
): NightAnalysis {
  const byWindow = new Map<number, number[]>();
  beatTimesS.forEach((timeS, i) => {
    addTo(byWindow, Math.floor(timeS / windowS), rrMs[i]!);
  });
  const windows = [...byWindow]
    .filter(([, own]) => own.length >= LEAST_BEATS)
    .map(([window, own]) => {
      const { rmssdMs, meanHrBpm, nBeats, sdnnMs } = hrvSummary(own);
      return { startS: window * windowS, rmssdMs, meanHrBpm, nBeats, sdnnMs };
    });
  const overall = hrvSummary(rrMs);
  const rmssdMs = median(windows.flatMap((window) => window.rmssdMs ?? []));
  const rates = windows.flatMap(({ meanHrBpm }) => meanHrBpm ?? []).sort((a, b) => a - b);
  return {
    windows,
    overall,
    overnight: {
      overnightRmssdMs: tenths(rmssdMs),
      overnightLnRmssdX20: rmssdMs ? tenths(20 * Math.log(rmssdMs)) : null,
      restingHrBpm: tenths(atShare(rates, 0.1)),
      minHrBpm: tenths(rates[0] ?? null),
      meanHrBpm: overall.meanHrBpm,
      nWindows: windows.length,
      recordingSpanMin: tenths((beatTimesS.at(-1) ?? 0) / 60)!,
    },
  };
}

/** The value below which that share of a sorted list lies. */
function atShare(sorted: readonly number[], share: number): number | null {
  const place = share * (sorted.length - 1);
  const below = sorted[Math.floor(place)];
  if (below === undefined) return null;
  return below + (sorted[Math.ceil(place)]! - below) * (place - Math.floor(place));
}

export function processRecording({ ppg, ppg_hz, acc, acc_hz, start_time }: PpgRecording): NightResult {
  const pulses = packed(ppg);
  if (!sampleCount(pulses)) {
    return failed(either('The recording holds no pulse.', 'L’enregistrement ne contient aucun pouls.'));
  }
  const { rrMs, beatTimesS, droppedMotion } = ppgToRr(pulses, ppg_hz || PPG_HZ, acc, acc_hz || ACC_HZ);
  if (rrMs.length < LEAST_BEATS) {
    const error = either(
      'The band felt too few heartbeats. Wear it snugly on your arm.',
      'Le brassard a senti trop peu de battements. Portez-le bien ajusté au bras.',
    );
    return failed(error, rrMs.length, droppedMotion);
  }
  const { overnight, overall, windows } = analyseNight(rrMs, beatTimesS);
  return {
    ok: true,
    startTime: start_time,
    source: 'polar_verity_sense_offline_ppg',
    beatsUsed: rrMs.length,
    beatsDroppedMotion: droppedMotion,
    overnight,
    overallHrv: overall,
    windows,
  };
}

function failed(error: string, beatsUsed = 0, beatsDroppedMotion = 0): NightResult {
  const { overnight, overall, windows } = analyseNight([], []);
  return {
    ok: false,
    error,
    source: 'polar_verity_sense_offline_ppg',
    beatsUsed,
    beatsDroppedMotion,
    overnight,
    overallHrv: overall,
    windows,
  };
}
