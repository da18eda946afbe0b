import type { Store } from '../../base/store.ts';
import type { KnownMagene } from '../../devices/bike/bikePreferences.ts';
import type { SyncProgress } from '../../library/import/syncProgress.ts';

/** What Home knows of the bike computers, and of its jobs with them. */
export interface BikeState {
  brytonRides: SyncProgress | null;
  magene: KnownMagene | null;
  /** Of the last connection. */
  mageneStatus: { battery: number | null; firmware: string | null } | null;
  /** They keep one another out. */
  mageneAction: '' | 'scan' | 'status' | 'rides';
  /** What came of the last one. */
  mageneText: string;
  mageneRides: SyncProgress | null;
}

export type BikeStore = Store<BikeState>;

export const initialBikeState: BikeState = {
  brytonRides: null,
  magene: null,
  mageneStatus: null,
  mageneAction: '',
  mageneText: '',
  mageneRides: null,
};

export const isImportingBryton = ({ brytonRides }: BikeState): boolean =>
  brytonRides?.phase === 'reading' || brytonRides?.phase === 'writing';

/** While rides may arrive. */
export const isImportingRides = (state: BikeState): boolean =>
  isImportingBryton(state) || state.mageneAction === 'rides';
