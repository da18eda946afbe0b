import type { Store } from '../base/store.ts';
import type { GarminDeviceInfo } from '../devices/garmin/garminStorage.ts';
import type { DedozevDeviceLog } from '../devices/sync/dedozevLog.ts';
import type { OrbitProgress } from '../devices/sync/ephemeris.ts';
import type { BondedWatch } from '../devices/watch/bleLink.ts';
import type { DeviceInfo, UsbWatchEntry } from '../devices/watch/connector.ts';
import { isInBootloader, watchFamily } from '../devices/watch/models.ts';
import { isUnderWay } from '../devices/watch/reportedJob.ts';
import type { SyncProgress } from '../library/import/syncProgress.ts';
import type { DeviceHistory } from '../navigation/dedozev/travelHistory.ts';

export type ConnectionStatus = 'searching' | 'timeout' | 'connecting' | 'connected' | 'connect-error';

/** "garmin" is a watch whose files are copied one by one; any other text is a Garmin device with drives. */
export type DeviceKind = 'none' | 'ambit' | 'garmin' | (string & {});

export type JobProgress = Omit<SyncProgress, 'phase'> & { phase: SyncProgress['phase'] | 'idle' };

/** What Home knows of the devices around it, and of its jobs with them. */
export interface HomeState {
  status: ConnectionStatus;
  /** Stays what it was when a device goes away. */
  deviceKind: DeviceKind;
  /** On the cable, whatever else is linked. */
  hasBryton: boolean;
  overBle: boolean;
  watch: DeviceInfo | null;
  travelHistory: DeviceHistory | null;
  /** Held only with real points in it. */
  deviceLog: DedozevDeviceLog | null;
  garmin: GarminDeviceInfo | null;
  /** How long the phone may still take to mount a Garmin device. */
  mountSecondsLeft: number | null;
  usbWatches: UsbWatchEntry[];
  bondedWatches: BondedWatch[];
  /** What the next connection by cable opens. */
  selectedUsb: string | null;
  /** What the last one opened. */
  linkedUsb: string | null;
  bleAddress: string | null;
  /** Whether the connection under way goes over Bluetooth LE. */
  isPairing: boolean;
  /** Why a link that was there is gone. */
  lostLink: 'bluetooth' | 'bluetooth-off' | null;

  sync: JobProgress;
  garminSync: JobProgress;
  orbit: OrbitProgress | { phase: 'idle' };
  /** Which of them the status line tells of. */
  lastAction: 'sync' | 'orbital';
  /** When the last sync began or ended. */
  lastSyncMs: number;
  isTimeSyncing: boolean;
  timeSyncResult: string | null;
  /** A job of Home waits until another one is through with the watch. */
  isWaiting: boolean;
  mtpImport: { isRunning: boolean; isDone: boolean; summary: string };
  isExporting: boolean;
  /** Counts the times that other services may have brought activities. */
  arrivals: number;
}

export type HomeStore = Store<HomeState>;

const idle: JobProgress = { phase: 'idle', current: 0, total: 0, newCount: 0 };

/** As before the first job with a device. */
export const noJobs = {
  sync: idle,
  orbit: { phase: 'idle' },
  lastAction: 'sync',
  timeSyncResult: null,
} satisfies Partial<HomeState>;

export const initialHomeState: HomeState = {
  status: 'searching',
  deviceKind: 'none',
  hasBryton: false,
  overBle: false,
  watch: null,
  travelHistory: null,
  deviceLog: null,
  garmin: null,
  mountSecondsLeft: null,
  usbWatches: [],
  bondedWatches: [],
  selectedUsb: null,
  linkedUsb: null,
  bleAddress: null,
  isPairing: false,
  lostLink: null,
  ...noJobs,
  garminSync: idle,
  lastSyncMs: 0,
  isTimeSyncing: false,
  isWaiting: false,
  mtpImport: { isRunning: false, isDone: false, summary: '' },
  isExporting: false,
  arrivals: 0,
};

export const countArrival = (state: HomeStore): void => state.set({ arrivals: state.get().arrivals + 1 });

/** The jobs that keep one another out. */
export const isDeviceBusy = ({ sync, garminSync, orbit }: HomeState): boolean =>
  [sync, garminSync, orbit].some(isUnderWay);

/** While activities may arrive. */
export const isImporting = ({ sync, garminSync, mtpImport }: HomeState): boolean =>
  isUnderWay(sync) || isUnderWay(garminSync) || mtpImport.isRunning;

export const isDedozev = (watch: DeviceInfo | null): boolean => watchFamily(watch?.model) === 'dedozev';

export const isWatchLinked = ({ status, deviceKind }: HomeState): boolean =>
  status === 'connected' && deviceKind === 'ambit';

/** Until it has its firmware, a linked watch can do nothing else. */
export const awaitsFirmware = (state: HomeState): boolean =>
  isWatchLinked(state) && isInBootloader(state.watch);

export const isGarminStorageLinked = ({ status, deviceKind, garmin }: HomeState): boolean =>
  status === 'connected' && garmin !== null && !['ambit', 'none'].includes(deviceKind);
