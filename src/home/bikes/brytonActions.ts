/*
 * Watches for a Bryton on the cable, checks its profile once per connection and imports its rides
 * on request. A repeated detection writes hasBryton to the Home store, and on the first round with
 * access granted it starts the profile check without waiting for it. Import progress goes to the
 * bike store, which also serves as the guard against a second import.
 */
import { connectBryton, detectBryton } from '../../devices/bike/bryton/brytonUsb.ts';
import { readProfile, writeProfile } from '../../devices/bike/bryton/profileFile.ts';
import { diffProfile, intervalsValues } from '../../devices/bike/profileDiff.ts';
import type { Clock } from '../../phone/clock.ts';
import { getAthleteThresholds } from '../../services/athleteThresholds.ts';
import { startExchange, syncBrytonRides } from '../backgroundJobs.ts';
import type { HomeStore } from '../homeState.ts';
import { type BikeStore, isImportingBryton } from './bikeState.ts';
import { offerProfileSync } from './offerProfileSync.ts';

const DETECTION_MS = 4000;

/** What Home does with a Bryton connected by cable. */
export function createBrytonActions(state: BikeStore, home: HomeStore, clock: Clock) {
  /** Whether its profile was checked since it was plugged in. */
  let isProfileChecked = false;
  // Detection is asynchronous and may take longer than the interval; a round that finds another
  // still running does nothing.
  let isDetecting = false;
  let isOver = false;

  async function detect(): Promise<void> {
    if (isDetecting) return;
    isDetecting = true;
    const { plugged, granted } = await detectBryton();
    isDetecting = false;
    // A detection that was under way when the hub was stopped may end later, and must not change
    // the stores then.
    if (isOver) return;
    if (home.get().hasBryton !== plugged) {
      // What the last import found may no longer be true, but a failed one still has to be repeated.
      if (state.get().brytonRides?.phase === 'done') state.set({ brytonRides: null });
      home.set({ hasBryton: plugged });
    }
    // Unplugging resets the check, so the next connection compares the profile again.
    if (!plugged) isProfileChecked = false;
    else if (granted && !isProfileChecked) {
      // Set before the check begins, since the check may still be waiting when the next round
      // comes 4 seconds later and would otherwise be started twice. Without access nothing is
      // marked, so a later round can still do it.
      isProfileChecked = true;
      checkBrytonProfile().catch(() => {});
    }
  }

  async function checkBrytonProfile(): Promise<void> {
    const athlete = await getAthleteThresholds();
    if (!athlete) return;
    await connectBryton();
    const profile = await readProfile();
    // The Bryton's profile says gender where the comparison says sex, so the field is renamed here
    // and renamed back before writing.
    const diffs = diffProfile({ ...profile, sex: profile.gender }, athlete);
    await offerProfileSync('bryton', 'Bryton', diffs, () => {
      // Gender is added only if it is among the differences; the profile read before is passed
      // along with the changed values.
      const { sex, ...values } = intervalsValues(diffs);
      return writeProfile(sex === undefined ? values : { ...values, gender: sex }, profile);
    });
  }

  async function syncBryton(): Promise<void> {
    if (isImportingBryton(state.get())) return;
    const count = await syncBrytonRides((brytonRides) => state.set({ brytonRides }));
    // The exchange is started but not awaited, so the import counts as finished without it.
    if (count) startExchange();
  }

  /** Returns the function that stops it. */
  function start(): () => void {
    isOver = false;
    detect();
    const stop = clock.every(DETECTION_MS, detect);
    return () => {
      isOver = true;
      stop();
    };
  }

  return { start, syncBryton };
}
