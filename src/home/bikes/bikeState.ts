import type { Store } from '../../base/store.ts';
import type { KnownMagene } from '../../devices/bike/bikePreferences.ts';
import type { SyncProgress } from '../../library/import/syncProgress.ts';

/** What Home knows about the bike computers and its jobs with them. */
export interface BikeState {
  brytonRides: SyncProgress | null;
  magene: KnownMagene | null;
  /** As of the last connection. */
  mageneStatus: { battery: number | null; firmware: string | null } | null;
  /** Only one of them runs at a time. */
  mageneAction: '' | 'scan' | 'status' | 'rides';
  /** The result of the last action. */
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

/** Whether rides may be arriving. */
export const isImportingRides = (state: BikeState): boolean =>
  isImportingBryton(state) || state.mageneAction === 'rides';
