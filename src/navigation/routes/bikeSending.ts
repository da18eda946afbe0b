import { messageOf } from '../../app/errors.ts';
import { either } from '../../base/language.ts';
import { createStore } from '../../base/store.ts';
import { getKnownMagene, type KnownMagene } from '../../devices/bike/bikePreferences.ts';
import { detectBryton } from '../../devices/bike/bryton/brytonUsb.ts';
import { sendRouteToBryton } from '../../devices/bike/bryton/routeFiles.ts';
import { sendRoute } from '../../devices/bike/magene/routeFile.ts';
import type { WatchRoute } from '../../phone/modules/ambitUsb.ts';
import { routeGpx } from '../pins/withPins.ts';

interface BikeSending {
  hasBryton: boolean;
  magene: KnownMagene | null;
  sendingTo: 'bryton' | 'magene' | null;
  /** How the last sending went. */
  outcome: { text: string; isDone: boolean } | null;
}

/** The bike computers that a route can go to. */
export function createBikeSending() {
  const store = createStore<BikeSending>({ hasBryton: false, magene: null, sendingTo: null, outcome: null });

  async function send(to: 'bryton' | 'magene', job: () => Promise<string>): Promise<void> {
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
    /** Looks which ones are there. */
    async look(): Promise<void> {
      const [bryton, magene] = await Promise.all([
        detectBryton().catch(() => null),
        getKnownMagene().catch(() => null),
      ]);
      store.set({ hasBryton: !!bryton?.plugged && bryton.granted, magene });
    },
    toBryton: (route: WatchRoute): Promise<void> =>
      send('bryton', async () => {
        const { name } = await sendRouteToBryton(routeGpx(route), route.name);
        return either(
          `“${name}” installed on the Bryton ✓ — Follow Track after unplugging.`,
          `« ${name} » installée sur le Bryton ✓ — Follow Track après débranchement.`,
        );
      }),
    toMagene: ({ address }: KnownMagene, route: WatchRoute): Promise<void> =>
      send('magene', async () => {
        const { ok, error } = await sendRoute(address, routeGpx(route));
        if (!ok) throw new Error(error || sendFailed());
        return either(
          'Sent to the Magene C406 ✓ (it keeps one route)',
          'Envoyée au Magene C406 ✓ (il garde une seule route)',
        );
      }),
  };
}

const sendFailed = () => either('Send failed', 'L’envoi a échoué');

export type BikeSender = ReturnType<typeof createBikeSending>;
