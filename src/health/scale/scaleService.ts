import { messageOf } from '../../app/errors.ts';
import { either } from '../../base/language.ts';
import { createNewest, createQueue } from '../../base/runs.ts';
import { sleep } from '../../phone/clock.ts';
import type { ScaleBleEvents, ScaleBleModule } from '../../phone/modules/scaleBle.ts';
import { perPhone, phone } from '../../phone/phone.ts';
import { loadWeightSeries, shareDay } from '../weight/weightSeries.ts';
import { getScaleAddress, savedScale } from './savedScale.ts';
import { decodeScale, type ScaleReading } from './scaleAdvert.ts';
import { Settle } from './settle.ts';
import { addWeighIn } from './weighIns.ts';

/**
 * Everything that talks to the bathroom scale goes through here. It listens as long as the app runs, whatever screen is
 * open.
 */

export interface ScaleStatus {
  /** Whether this phone can detect scales at all. */
  available: boolean;
  listening: boolean;
  error: string | null;
  /** Seconds since 1970 when the user's scale was last detected. */
  lastSeen: number | null;
}

export interface FoundScale {
  address: string;
  weightKg: number;
  /** dBm */
  rssi: number;
}

type Collector = (reading: ScaleReading, rssi: number) => void;

const service = perPhone(() => ({
  listening: false,
  error: null as string | null,
  lastSeen: null as number | null,
  settle: new Settle(),
  listeners: new Set<() => void>(),
  /** One collector for each running search. */
  collectors: new Set<Collector>(),
  starts: createNewest(),
  startsUnderWay: 0,
  isSubscribed: false,
  /** Makes readings reach `settle` in the order in which they came. */
  inTurn: createQueue(),
}));

const scaleModule = () => phone().native.get('ScaleBle');

const isScaleAvailable = (): boolean => scaleModule() !== undefined;

export function scaleStatus(): ScaleStatus {
  const { listening, error, lastSeen } = service();
  return { available: isScaleAvailable(), listening, error, lastSeen };
}

/** Calls the listener for each new weigh-in, and whenever listening starts or stops. */
export function onScaleChange(listener: () => void): () => void {
  const { listeners } = service();
  listeners.add(listener);
  return () => void listeners.delete(listener);
}

function notifyListeners(): void {
  for (const listener of [...service().listeners]) {
    try {
      listener();
    } catch {
      // The other listeners are still called.
    }
  }
}

const noScaleText = () =>
  either(
    'This device can’t reach a Bluetooth scale.',
    'Cet appareil ne peut pas se connecter à une balance Bluetooth.',
  );

function subscribe(module: ScaleBleModule): void {
  const state = service();
  if (state.isSubscribed) return;
  state.isSubscribed = true;
  module.on('ScaleBleAdvert', receiveAdvert);
  module.on('ScaleBleError', ({ code }) => {
    state.listening = false;
    state.error = either(
      `The scale can’t be detected: Bluetooth failed (${code}).`,
      `La balance n’est plus détectée : le Bluetooth a échoué (${code}).`,
    );
    notifyListeners();
  });
}

/** Never fails: `scaleStatus` says whether it worked. */
export async function startListening(): Promise<void> {
  const state = service();
  const module = scaleModule();
  if (!module) {
    state.error = noScaleText();
    return notifyListeners();
  }
  subscribe(module);
  state.settle = new Settle();
  const isNewest = state.starts.begin();
  state.startsUnderWay++;
  const error = await module.start().then(() => null, messageOf);
  state.startsUnderWay--;
  if (!isNewest()) return stopUnusedScan(module);
  state.listening = error === null;
  state.error = error;
  notifyListeners();
}

export function stopListening(): void {
  const state = service();
  const module = scaleModule();
  if (!module) return;
  state.starts.drop();
  state.listening = false;
  stopUnusedScan(module);
  notifyListeners();
}

/** A search and listening share one scan. */
function stopUnusedScan(module: ScaleBleModule): void {
  const { listening, startsUnderWay, collectors } = service();
  if (!listening && !startsUnderWay && !collectors.size) module.stop().catch(() => {});
}

export async function resumeIfConfigured(): Promise<void> {
  if (!service().listening && (await getScaleAddress())) await startListening();
}

/** Keeps the weigh-ins. */
export async function forgetScale(): Promise<void> {
  stopListening();
  await savedScale.clear();
}

/** Returns every scale that is detected within this time, with the strongest signal first. */
export async function findScales(seconds = 20): Promise<FoundScale[]> {
  const module = scaleModule();
  if (!module) throw new Error(noScaleText());
  subscribe(module);
  const found = new Map<string, FoundScale>();
  const collect: Collector = ({ address, weightKg }, rssi) =>
    void found.set(address, { address, weightKg, rssi });
  const { collectors } = service();
  collectors.add(collect);
  try {
    await module.start();
    await sleep(phone().clock, seconds * 1000);
  } finally {
    collectors.delete(collect);
    stopUnusedScan(module);
  }
  return [...found.values()].sort((a, b) => b.rssi - a.rssi);
}

function receiveAdvert({ hex, rssi }: ScaleBleEvents['ScaleBleAdvert']): void {
  const reading = decodeScale(hex);
  if (!reading) return;
  const { collectors, inTurn } = service();
  for (const collect of collectors) collect(reading, rssi);
  const receivedAt = phone().clock.now() / 1000;
  inTurn(() => storeReading(reading, receivedAt)).catch((error) =>
    console.warn('[scale] the weigh-in could not be stored:', error),
  );
}

/** Stores the reading when it completes a weigh-in on the user's own scale. */
async function storeReading(reading: ScaleReading, receivedAt: number): Promise<void> {
  if (reading.address !== (await getScaleAddress())) return;
  const state = service();
  state.lastSeen = receivedAt;
  const settled = state.settle.feed(reading, receivedAt);
  if (!settled) return;
  const changed = await addWeighIn(settled, receivedAt, await loadWeightSeries());
  notifyListeners();
  for (const { day, removedKg } of changed) await shareDay(day, removedKg);
}
