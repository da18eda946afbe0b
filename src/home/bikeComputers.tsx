/*
 * Combines the state of the bike computers with the rest of Home's state and returns what Home
 * shows for them: the cards, the pairing menu entry and a few flags. The hook follows the bike
 * store itself, while the Home state and the pairing function are passed in. Everything about the
 * Magene depends on an experimental feature; the Bryton card depends only on whether one is
 * plugged in.
 */
import type { ReactNode } from 'react';
import { useExperimental } from '../app/experimental.tsx';
import type { ActionMenuItem } from '../app/kit/ActionMenu.tsx';
import { either } from '../base/language.ts';
import { useStore } from '../base/store.ts';
import { reachesWatches } from '../devices/watch/bleLink.ts';
import { BrytonCard } from './bikes/BrytonCard.tsx';
import type { BikeHub } from './bikes/bikeHub.ts';
import { isImportingRides } from './bikes/bikeState.ts';
import { MageneCard } from './bikes/MageneCard.tsx';
import { type HomeState, isWatchLinked } from './homeState.ts';

/** What bike computers add to Home. Home gets everything about them from here. */
export interface BikeComputers {
  cards: ReactNode;
  /**
   * The entry is in the list even with the feature off; its visible flag says whether to show it.
   */
  pairingItems: readonly ActionMenuItem[];
  /** The address of the Magene whose card is shown. */
  magene: string | null;
  /** Whether a bike computer is connected now. */
  isLinked: boolean;
  isImporting: boolean;
}

export function useBikeComputers(
  { state, bryton, magene }: BikeHub,
  home: HomeState,
  pair: () => void,
): BikeComputers {
  const bikes = useStore(state);
  const { features } = useExperimental();
  // Null while the feature is off, even if a Magene is stored, so the label, the address and
  // isLinked below all act as if there were none.
  const known = features.magene ? bikes.magene : null;
  // A text alone is enough to show the card. This way the progress of a first search and its
  // failure can be seen before any Magene is known.
  const isMageneShown = features.magene && (bikes.magene !== null || bikes.mageneText !== '');
  return {
    cards: (
      <>
        {home.hasBryton && (
          <BrytonCard
            state={bikes}
            onSync={bryton.syncBryton}
            onPair={reachesWatches() && !isWatchLinked(home) ? pair : null}
          />
        )}
        {isMageneShown && <MageneCard state={bikes} actions={magene} />}
      </>
    ),
    pairingItems: [
      {
        label: known
          ? either('Magene C406 (search again)', 'Magene C406 (rechercher à nouveau)')
          : 'Magene C406',
        visible: features.magene,
        disabled: bikes.mageneAction !== '',
        onPress: magene.scanMagene,
      },
    ],
    magene: known?.address ?? null,
    isLinked: home.hasBryton || (known !== null && bikes.mageneStatus !== null),
    isImporting: isImportingRides(bikes),
  };
}
