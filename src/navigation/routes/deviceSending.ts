import { messageOf } from '../../app/errors.ts';
import { either } from '../../base/language.ts';
import { createStore } from '../../base/store.ts';
import { getKnownMagene, type KnownMagene } from '../../devices/bike/bikePreferences.ts';
import { detectBryton } from '../../devices/bike/bryton/brytonUsb.ts';
import { MOST_POINTS as MOST_ON_BRYTON, sendRouteToBryton } from '../../devices/bike/bryton/routeFiles.ts';
import { MOST_POINTS as MOST_ON_MAGENE, sendRoute } from '../../devices/bike/magene/routeFile.ts';
import type { GarminCard } from '../../devices/garmin/linkedGarmin.ts';
import { withEjectHint } from '../../phone/drives.ts';
import { sendToCard } from '../garmin/sendToCard.ts';
import { inWorker } from '../inWorker.ts';
import { offRoadText } from '../routeTexts.ts';
import type { PreparedRoute } from './preparedRoute.ts';

/** A handheld is identified by the number of its card, because there may be several. */
export type Device = 'bryton' | 'magene' | `garmin ${number}`;

interface DeviceSending {
  hasBryton: boolean;
  magene: KnownMagene | null;
  sendingTo: Device | null;
  /** The outcome of the last transfer. */
  outcome: { text: string; isDone: boolean } | null;
}

/** A route with its full source, because each device gets as much of it as it can hold. */
export interface FullRoute {
  name: string;
  source: PreparedRoute['source'];
}

/** Sends routes to bike computers and Garmin handhelds. */
export function createDeviceSending() {
  const store = createStore<DeviceSending>({
    hasBryton: false,
    magene: null,
    sendingTo: null,
    outcome: null,
  });

  async function send(to: Device, job: () => Promise<string>): Promise<void> {
    if (store.get().sendingTo) return;
    store.set({ sendingTo: to, outcome: null });
    try {
      store.set({ outcome: { text: await job(), isDone: true } });
    } catch (error) {
      store.set({ outcome: { text: messageOf(error) || sendFailed(), isDone: false } });
    }
    store.set({ sendingTo: null });
  }

  return {
    ...store,
    /** Checks which bike computers are connected. */
    async findBikes(): Promise<void> {
      const [bryton, magene] = await Promise.all([
        detectBryton().catch(() => null),
        getKnownMagene().catch(() => null),
      ]);
      const hasBryton = !!bryton?.plugged && bryton.granted;
      const known = store.get();
      // The screen checks every few seconds, and is drawn again whenever something is set.
      if (hasBryton === known.hasBryton && magene?.address === known.magene?.address) return;
      store.set({ hasBryton, magene });
    },
    toBryton: (route: FullRoute): Promise<void> =>
      send('bryton', async () => {
        const { gpx, offRoadM } = await inWorker('thinnedGpx', route.source, route.name, MOST_ON_BRYTON);
        const { name } = await sendRouteToBryton(gpx, route.name);
        const sent = either(
          `“${name}” is on the Bryton ✓ — unplug it, then choose the route under Follow Track.`,
          `« ${name} » est sur le Bryton ✓ — débranchez-le, puis choisissez l’itinéraire dans le suivi de trace.`,
        );
        return withEjectHint(`${sent} ${offRoadText(offRoadM)}`.trim(), 'bryton');
      }),
    toMagene: ({ address }: KnownMagene, { name, source }: FullRoute): Promise<void> =>
      send('magene', async () => {
        const { gpx, offRoadM } = await inWorker('thinnedGpx', source, name, MOST_ON_MAGENE);
        const { ok, error } = await sendRoute(address, gpx);
        if (!ok) throw new Error(error || sendFailed());
        const sent = either(
          'Sent to the Magene C406 ✓ (it keeps one route)',
          'Envoyé au Magene C406 ✓ (il garde un seul itinéraire)',
        );
        return `${sent} ${offRoadText(offRoadM)}`.trim();
      }),
    toCard: (card: GarminCard, { name, source }: FullRoute): Promise<void> =>
      send(`garmin ${card.volumeIndex}`, async () => {
        const { fileName, note } = await sendToCard(card, source, { name, isChosen: true });
        const sent = either(
          `“${fileName}” is on the handheld’s memory card ✓`,
          `« ${fileName} » est sur la carte mémoire du GPS ✓`,
        );
        return withEjectHint(`${sent} ${note}`.trim(), 'card');
      }),
  };
}

const sendFailed = () => either('Send failed', 'L’envoi a échoué');

export type DeviceSender = ReturnType<typeof createDeviceSending>;
