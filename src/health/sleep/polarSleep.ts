import { byDay, localDate } from '../../base/calendarDays.ts';
import { toDate } from '../../base/dates.ts';
import { inWorker } from '../../base/ownWorker.ts';
import { isRecord } from '../../phone/answers.ts';
import type { FoundBand, PpgRecording } from '../../phone/modules/polarSleep.ts';
import { phone } from '../../phone/phone.ts';
import { listOf, preference, text } from '../../phone/preferences.ts';
import { requiredModule } from '../../phone/requiredModule.ts';
import { today } from '../../phone/today.ts';
import { type HrvWindow, type NightResult, nightsIn, type OvernightSummary } from './nightAnalysis.ts';
import { packed } from './samples.ts';

/** Controls the band that records nights on its own, and keeps the nights read from it. */

export interface SleepNight
  extends Pick<OvernightSummary, 'overnightRmssdMs' | 'restingHrBpm' | 'minHrBpm' | 'overnightLnRmssdX20'> {
  /** The day on which the sleeper woke up. */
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

const band = () => requiredModule('PolarSleep', 'native-missing');

export const searchBands = async (): Promise<FoundBand[]> => band().search();

/** Returns the kinds of measurement that are now running. */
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
  nightsIn,
);

/** Runs in a worker, since a night takes a while. The samples are gone afterwards. */
function processLocalRecording({ ppg, acc, ...rest }: PpgRecording): Promise<NightResult[]> {
  const recording = { ...rest, ppg: packed(ppg), acc: packed(acc) };
  const samples = [recording.ppg, recording.acc].map(({ values }) => values.buffer as ArrayBuffer);
  return analyse(recording, samples);
}

/** Reads the latest recording from the band, and returns its latest night. Stores all nights that could be analysed. */
export async function fetchAndProcess(deviceId: string, stop = true): Promise<NightResult> {
  const module = band();
  await saveDeviceId(deviceId);
  const results = await processLocalRecording(await module.fetchLatest(deviceId, stop));
  const read = results.filter(({ ok }) => ok).map(nightOf);
  // If there is no room to store them, the latest night is still shown now.
  if (read.length) await nights.change((known) => read.reduce(withNight, known)).catch(() => {});
  return results.at(-1)!;
}

type Measured = Pick<SleepNight, 'windows'>;

/** If two ended on the same day, the longer one is the night. */
export const isLonger = (one: Partial<Measured>, other: Partial<Measured>): boolean =>
  (one.windows?.length ?? 0) > (other.windows?.length ?? 0);

export function nightOf({ startTime, overnight, beatsUsed, windows }: NightResult): SleepNight {
  const { overnightRmssdMs, restingHrBpm, minHrBpm, overnightLnRmssdX20, recordingSpanMin } = overnight;
  const endMs = toDate(startTime ?? '').getTime() + recordingSpanMin * 60_000;
  return {
    date: Number.isNaN(endMs) ? today() : localDate(endMs),
    startTime,
    overnightRmssdMs,
    restingHrBpm,
    minHrBpm,
    overnightLnRmssdX20,
    beatsUsed,
    windows: windows.map(({ startS, rmssdMs, meanHrBpm }) => ({ startS, rmssdMs, meanHrBpm })),
  };
}

/** Adds a night. A nap, or a few minutes of trying out the band, doesn't replace the night of that day. */
export function withNight(known: SleepNight[], night: SleepNight): SleepNight[] {
  const same = known.find(({ date }) => date === night.date);
  if (same && isLonger(same, night)) return known;
  return [...known.filter((one) => one !== same), night].sort(byDay).slice(-MOST_NIGHTS);
}
