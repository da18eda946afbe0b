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

/** What Home knows about the devices around it and its jobs with them. */
export interface HomeState {
  status: ConnectionStatus;
  /** Stays the same when the device is disconnected. */
  deviceKind: DeviceKind;
  /** Whether a Bryton is plugged in, whatever else is linked. */
  hasBryton: boolean;
  overBle: boolean;
  watch: DeviceInfo | null;
  travelHistory: DeviceHistory | null;
  /** Null unless it has real points. */
  deviceLog: DedozevDeviceLog | null;
  garmin: GarminDeviceInfo | null;
  /** How long the phone may still need to mount a Garmin device. */
  mountSecondsLeft: number | null;
  usbWatches: UsbWatchEntry[];
  bondedWatches: BondedWatch[];
  /** The watch that the next connection by cable opens. */
  selectedUsb: string | null;
  /** The watch that the last connection by cable opened. */
  linkedUsb: string | null;
  bleAddress: string | null;
  /** Whether the connection being made uses Bluetooth LE. */
  isPairing: boolean;
  /** Why an existing link was lost. */
  lostLink: 'bluetooth' | 'bluetooth-off' | null;

  sync: JobProgress;
  garminSync: JobProgress;
  orbit: OrbitProgress | { phase: 'idle' };
  /** The one that the status line is about. */
  lastAction: 'sync' | 'orbital';
  /** When the last sync started or ended. */
  lastSyncMs: number;
  isTimeSyncing: boolean;
  timeSyncResult: string | null;
  /** Whether a job of Home is waiting for another one to finish with the watch. */
  isWaiting: boolean;
  mtpImport: { isRunning: boolean; isDone: boolean; summary: string };
  isExporting: boolean;
  /** Counts how often other services may have delivered activities. */
  arrivals: number;
}

export type HomeStore = Store<HomeState>;

const idle: JobProgress = { phase: 'idle', current: 0, total: 0, newCount: 0 };

/** The state before the first job with a device. */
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

/** Whether one of the jobs that exclude each other is running. */
export const isDeviceBusy = ({ sync, garminSync, orbit }: HomeState): boolean =>
  [sync, garminSync, orbit].some(isUnderWay);

/** Whether activities may be arriving. */
export const isImporting = ({ sync, garminSync, mtpImport }: HomeState): boolean =>
  isUnderWay(sync) || isUnderWay(garminSync) || mtpImport.isRunning;

export const isDedozev = (watch: DeviceInfo | null): boolean => watchFamily(watch?.model) === 'dedozev';

export const isWatchLinked = ({ status, deviceKind }: HomeState): boolean =>
  status === 'connected' && deviceKind === 'ambit';

/** A linked watch without firmware can't do anything else until it has one. */
export const awaitsFirmware = (state: HomeState): boolean =>
  isWatchLinked(state) && isInBootloader(state.watch);

export const isGarminStorageLinked = ({ status, deviceKind, garmin }: HomeState): boolean =>
  status === 'connected' && garmin !== null && !['ambit', 'none'].includes(deviceKind);
