import type { ReactNode } from 'react';
import type { ActionMenuItem } from '../app/kit/ActionMenu.tsx';

/** What bike computers add to Home. Everything about them comes in here. */
export interface BikeComputers {
  cards: ReactNode;
  pairingItems: readonly ActionMenuItem[];
  /** The address of the one whose card is shown. */
  magene: string | null;
}

export const useBikeComputers = (): BikeComputers => ({ cards: null, pairingItems: [], magene: null });
