/*
 * Simulates an armband that stores no samples, only when a recording began and how long it lasted.
 * Arming sets the start, stopping moves the recording to latest, and fetching turns either one
 * into a full night in a worker. Calls that name the band first pass checkLink, whereas search
 * just finds nothing while it is off. State changes go through change, which reports them so that
 * the owner can save the state.
 */
import { inWorker } from '../../base/ownWorker.ts';
import type { PolarSleepModule } from '../../phone/modules/polarSleep.ts';
import { phone } from '../../phone/phone.ts';
import { type CallControl, createCallRunner } from '../callControl.ts';
import { seeded } from '../generator/random.ts';
import { makeNight, type NightPlan } from './makeNight.ts';

export interface BandState {
  /** Whether the band is out of its case and near the phone. */
  isOn: boolean;
  /** When the recording started; null without one. */
  recordsSinceMs: number | null;
  latest: Recording | null;
}

interface Recording {
  startMs: number;
  minutes: number;
}

export interface SleepBand {
  module: PolarSleepModule;
  control: CallControl;
  /** Everything that survives a restart. */
  state: BandState;
  switchOn(on: boolean): void;
  /** Makes the recording this much longer. */
  sleepFor(minutes: number): void;
}

const DEVICE_ID = 'B5C3A12E';
const TYPES = ['PPG', 'ACC'];

const makeBeside = inWorker(
  () => new Worker(new URL('./makeNightWorker.ts', import.meta.url), { type: 'module' }),
  makeNight,
);

export function createSleepBand(onChange = () => {}, kept?: BandState | null): SleepBand {
  const control = createCallRunner();
  const state: BandState = kept ?? { isOn: false, recordsSinceMs: null, latest: null };
  // Updates the one state object in place, because callers hold a reference to it.
  const change = (next: Partial<BandState>) => {
    Object.assign(state, next);
    onChange();
  };
  const checkLink = (isKnown = true) => {
    if (!state.isOn || !isKnown) throw new Error('CONNECT_FAILED: the band does not answer');
  };
  const call = <T>(operation: string, args: unknown[], work: () => T | Promise<T>) =>
    control.run(operation, args, () => {
      checkLink(args[0] === DEVICE_ID);
      return work();
    });
  // The length of a running recording is worked out from the clock, so it grows without updates.
  const running = (): Recording | null => {
    const startMs = state.recordsSinceMs;
    return startMs === null ? null : { startMs, minutes: (phone().clock.now() - startMs) / 60_000 };
  };
  // Does nothing without a running recording, so a second stop leaves latest intact.
  const endRecording = () => {
    const latest = running();
    if (latest) change({ recordsSinceMs: null, latest });
  };

  return {
    control,
    state,
    switchOn: (isOn) => change({ isOn }),
    // Moves the start back instead of the clock forward: 480 minutes take 28,800,000 ms off
    // recordsSinceMs.
    sleepFor: (minutes) =>
      state.recordsSinceMs !== null && change({ recordsSinceMs: state.recordsSinceMs - minutes * 60_000 }),
    module: {
      search: () =>
        control.run('search', [], () =>
          state.isOn ? [{ deviceId: DEVICE_ID, name: `Polar Sense ${DEVICE_ID}`, rssi: -58 }] : [],
        ),
      arm: (deviceId) =>
        call('arm', [deviceId], () => {
          // Arming again keeps the earlier start.
          if (state.recordsSinceMs === null) change({ recordsSinceMs: phone().clock.now() });
          return { types: TYPES };
        }),
      status: (deviceId) =>
        call('status', [deviceId], () => {
          const recording = running() !== null;
          return { recording, types: recording ? TYPES : [] };
        }),
      fetchLatest: (deviceId, stop) =>
        call('fetchLatest', [deviceId, stop], async () => {
          const recording = running() ?? state.latest;
          if (!recording) throw new Error('NO_RECORDING: the band holds no recording');
          // The recording is already held in a local, and it stays in latest if the fetch fails
          // later.
          if (stop) endRecording();
          const night = await makeBeside(planOf(recording));
          // The band may have been put away while the night was being made.
          checkLink();
          return night;
        }),
      stop: (deviceId) => call('stop', [deviceId], endRecording),
    },
  };
}

/** Each night is a little different, but the same one each time it is read. */
function planOf({ startMs, minutes }: Recording): NightPlan {
  // The start alone sets the seed, so sleepFor, which moves the start, also leads to a different
  // night.
  const seed = `night ${startMs}`;
  const random = seeded(seed);
  return {
    seed,
    startMs,
    minutes: Math.max(0, minutes),
    heartRate: random.between(46, 52),
    variationMs: random.between(38, 62),
  };
}
