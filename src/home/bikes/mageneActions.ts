/*
 * Finds, connects, reads and forgets a Magene over Bluetooth, and keeps the bike store up to date
 * for the card. Scanning, connecting and importing go through one runner that lets a single action
 * run, clears the previous result and turns a thrown error into text. A successful scan leads on
 * to a connection, which reads the status and then may offer to bring the rider's profile in line
 * with intervals.icu.
 */
import { messageOf } from '../../app/errors.ts';
import { either } from '../../base/language.ts';
import { getKnownMagene, type KnownMagene, setKnownMagene } from '../../devices/bike/bikePreferences.ts';
import { readBattery, readInfo, setTime, setTimezone, withMagene } from '../../devices/bike/magene/device.ts';
import { readProfile, setProfile } from '../../devices/bike/magene/riderProfile.ts';
import { scan } from '../../devices/bike/magene/transport.ts';
import { diffProfile, intervalsValues } from '../../devices/bike/profileDiff.ts';
import { getAthleteThresholds } from '../../services/athleteThresholds.ts';
import { startExchange, syncMageneRides } from '../backgroundJobs.ts';
import { type BikeState, type BikeStore, initialBikeState } from './bikeState.ts';
import { offerProfileSync } from './offerProfileSync.ts';
import { ridesText } from './ridesText.ts';

const SCAN_MS = 6000;
export const MAGENE_NAME = 'Magene C406';

/**
 * Adds advice to the error's own message, for actions that need a device already known to answer.
 */
const wakeHint = (error: unknown): string =>
  `${messageOf(error)} — ${either('wake the C406 and keep it close.', 'réveillez le C406 et gardez-le tout près.')}`;

export type MageneActions = ReturnType<typeof createMageneActions>;

/** What Home does with a Magene over Bluetooth LE. */
export function createMageneActions(state: BikeStore) {
  const say = (mageneText: string) => state.set({ mageneText });

  /** Runs one action at a time, and shows the text for its failure. */
  async function act(
    mageneAction: BikeState['mageneAction'],
    work: () => Promise<void>,
    failureText: (error: unknown) => string,
  ): Promise<void> {
    // A call made during another action resolves without doing anything and without a message.
    if (state.get().mageneAction) return;
    // The last import is cleared along with its text. If it had failed, the next text would look like an error too.
    state.set({ mageneAction, mageneText: '', mageneRides: null });
    try {
      await work();
    } catch (error) {
      say(failureText(error));
    } finally {
      // Runs after success and failure alike; without it one failed action would block all later
      // ones.
      state.set({ mageneAction: '' });
    }
  }

  async function scanMagene(): Promise<void> {
    // Kept outside the search so that it can be used after the action has ended.
    let found: KnownMagene | undefined;
    const search = async () => {
      say(either('Searching…', 'Recherche…'));
      // Only the first hit is used, even if several devices answer.
      const [hit] = await scan(SCAN_MS);
      if (!hit) {
        return say(
          either(
            'No Magene found — wake it and open its pairing screen.',
            'Aucun Magene trouvé — réveillez-le et ouvrez son écran d’association.',
          ),
        );
      }
      // A device may come without a name; the general name is then stored, so the card and the
      // dialogs have something to show.
      found = { address: hit.address, name: hit.name || MAGENE_NAME };
      await setKnownMagene(found);
      state.set({ magene: found });
    };
    await act('scan', search, messageOf);
    // Connecting has to wait until the scan's action is over: from inside it, the runner would
    // still see "scan" and refuse. After a failure or an empty search nothing was found, and the
    // text stays.
    if (found) await connectMagene(found);
  }

  const connectMagene = (magene: KnownMagene): Promise<void> =>
    act(
      'status',
      async () => {
        const profile = await withMagene(magene.address, async () => {
          const battery = await readBattery();
          const { firmware, software } = await readInfo();
          await setTime();
          await setTimezone();
          const read = await readProfile();
          // Set while still connected, so the card shows battery and firmware even if the profile
          // comparison that follows comes to nothing. If firmware is null or undefined, the
          // software version stands in.
          state.set({ mageneStatus: { battery, firmware: firmware ?? software } });
          return read;
        });
        // Failing to get the thresholds doesn't make the connection a failure: the error becomes
        // null and the comparison is skipped.
        const athlete = profile && (await getAthleteThresholds().catch(() => null));
        if (!athlete) return;
        const diffs = diffProfile(profile, athlete);
        await offerProfileSync('magene', magene.name || 'Magene', diffs, () =>
          applyMageneProfile(magene, intervalsValues(diffs)),
        );
      },
      wakeHint,
    );

  // Opens a connection of its own, since the one that read the profile belongs to an earlier
  // withMagene call. Errors are caught and shown here, so they don't reach the caller.
  async function applyMageneProfile(
    { address }: KnownMagene,
    values: ReturnType<typeof intervalsValues>,
  ): Promise<void> {
    try {
      const profile = await withMagene(address, () => setProfile(values));
      say(
        profile
          ? either('Profile synced from intervals.icu ✓', 'Profil synchronisé depuis intervals.icu ✓')
          : either('The Magene didn’t accept the profile', 'Le Magene n’a pas accepté le profil'),
      );
    } catch (error) {
      say(messageOf(error));
    }
  }

  async function syncMagene(): Promise<void> {
    const { magene } = state.get();
    if (!magene) return;
    await act(
      'rides',
      async () => {
        // The address is taken from the Magene known at the start, while the progress is written
        // to the store as it arrives.
        const count = await syncMageneRides(magene.address, (mageneRides) => state.set({ mageneRides }));
        if (count) startExchange();
        const { mageneRides } = state.get();
        // An import can report failure through its last progress instead of throwing. Throwing
        // here sends it to the runner, which adds the wake hint; the error phase stays in the
        // store.
        if (mageneRides?.phase === 'error') throw new Error(mageneRides.error);
        if (mageneRides) say(ridesText(mageneRides));
      },
      wakeHint,
    );
  }

  async function forgetMagene(): Promise<void> {
    // The stored device is removed first, then the state, so a failure to remove it leaves the
    // card as it was.
    await setKnownMagene(null);
    // Only the Magene's fields go back to their initial values; the Bryton's progress is in the
    // same store and must stay.
    const { magene, mageneStatus, mageneText, mageneRides } = initialBikeState;
    state.set({ magene, mageneStatus, mageneText, mageneRides });
  }

  return {
    load: async () => state.set({ magene: await getKnownMagene() }),
    scanMagene,
    connectMagene,
    syncMagene,
    forgetMagene,
  };
}
