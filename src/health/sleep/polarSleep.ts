import { inWorker } from '../../base/ownWorker.ts';
import { isRecord } from '../../phone/answers.ts';
import type { FoundBand, PolarSleepModule, PpgRecording } from '../../phone/modules/polarSleep.ts';
import { phone } from '../../phone/phone.ts';
import { listOf, preference, text } from '../../phone/preferences.ts';
import { today } from '../../phone/today.ts';
import {
  type HrvWindow,
  type NightResult,
  type OvernightSummary,
  processRecording,
} from './nightAnalysis.ts';
import { packed } from './samples.ts';

/** The band that records nights on its own, and the nights that it brought. */

export interface SleepNight
  extends Pick<OvernightSummary, 'overnightRmssdMs' | 'restingHrBpm' | 'minHrBpm' | 'overnightLnRmssdX20'> {
  /** The day on which the night was first fetched. */
  date: string;
  startTime?: string;
  beatsUsed: number;
  windows: Pick<HrvWindow, 'startS' | 'rmssdMs' | 'meanHrBpm'>[];
}

const MOST_NIGHTS = 120;

const device = preference('polarsleep/deviceId', text, '');
const nights = preference(
  'polarsleep/history',
  listOf((entry): entry is SleepNight => isRecord(entry) && typeof entry.date === 'string'),
  [],
);

export const getSavedDeviceId = async (): Promise<string | null> => (await device.get()) || null;
export const saveDeviceId = (deviceId: string): Promise<void> => device.keep(deviceId);

export const getHistory = nights.get;
/** Nothing in the app calls this yet. */
export const clearHistory = (): Promise<void> => nights.clear().catch(() => {});

export const isPolarSleepAvailable = (): boolean => phone().native.get('PolarSleep') !== undefined;

function band(): PolarSleepModule {
  const module = phone().native.get('PolarSleep');
  if (!module) throw new Error('native-missing');
  return module;
}

export const searchBands = async (): Promise<FoundBand[]> => band().search();

/** Answers the kinds of measurement that run now. */
export async function armForNight(deviceId: string): Promise<{ types: string[] }> {
  const module = band();
  await saveDeviceId(deviceId);
  return module.arm(deviceId);
}

export const getStatus = async (deviceId: string) => band().status(deviceId);

/** Nothing in the app calls this yet. */
export const stopRecording = async (deviceId: string): Promise<void> => band().stop(deviceId);

const analyse = inWorker(
  () => new Worker(new URL('./nightWorker.ts', import.meta.url), { type: 'module' }),
  processRecording,
);

/** A night takes a second or so, beside the screen. The samples are gone afterwards. */
function processLocalRecording({ ppg, acc, ...rest }: PpgRecording): Promise<NightResult> {
  const recording = { ...rest, ppg: packed(ppg), acc: packed(acc) };
  const samples = [recording.ppg, recording.acc].map(({ values }) => values.buffer as ArrayBuffer);
  return analyse(recording, samples);
}

/** Reads the latest recording off the band. A night that could be analysed is kept. */
export async function fetchAndProcess(deviceId: string, stop = true): Promise<NightResult> {
  const module = band();
  await saveDeviceId(deviceId);
  const result = await processLocalRecording(await module.fetchLatest(deviceId, stop));
  // Without room for it, the night still shows now.
  if (result.ok) await keepNight(result).catch(() => {});
  return result;
}

type Measured = Pick<SleepNight, 'windows'>;

/** Of two that ended on one day, the longer one is the night. */
export const isLonger = (one: Partial<Measured>, other: Partial<Measured>): boolean =>
  (one.windows?.length ?? 0) > (other.windows?.length ?? 0);

async function keepNight({ startTime, overnight, beatsUsed, windows }: NightResult): Promise<void> {
  const { overnightRmssdMs, restingHrBpm, minHrBpm, overnightLnRmssdX20 } = overnight;
  const measured: Omit<SleepNight, 'date'> = {
    startTime,
    overnightRmssdMs,
    restingHrBpm,
    minHrBpm,
    overnightLnRmssdX20,
    beatsUsed,
    windows: windows.map(({ startS, rmssdMs, meanHrBpm }) => ({ startS, rmssdMs, meanHrBpm })),
  };
  await nights.change((known) => {
    // A band that wasn't started since gives the same night again, which stays on its day.
    const same = known.find((night) => startTime && night.startTime === startTime);
    const date = same?.date ?? today();
    // A nap, or a band tried for some minutes, doesn't take the place of the night.
    if (known.some((night) => night.date === date && isLonger(night, measured))) return known;
    return [...known.filter((night) => night.date !== date), { date, ...measured }]
      .sort((a, b) => (a.date < b.date ? -1 : 1))
      .slice(-MOST_NIGHTS);
  });
}
