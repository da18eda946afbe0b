import type { SportKind } from '../generator/activities.ts';

export interface Region {
  base: number;
  size: number;
}

export type Generation = 'first' | 'ambit3' | 'traverse' | 'dedozev';

export interface WatchModel {
  /** The maker's codename. */
  codename: Codename;
  name: string;
  /** The product IDs on the cable: normally, and while the watch waits for firmware. */
  productId: number;
  bootloaderId: number;
  generation: Generation;
  fwVersion: string;
  hwVersion: string;
  /** Regions by name, as the watch's own memory map lists them. */
  regions: Record<string, Region>;
  /** The owner's sports. */
  sports: readonly SportKind[];
  /** The only sports that the model records. By default, it records all. */
  recordsOnly?: readonly SportKind[];
}

const NO_REGION = 0xffffffff;

export const WAYPOINTS: Region = { base: 20480, size: 16384 };
export const ROUTES: Region = { base: 1360000, size: 130000 };
export const DEDOZEV_TRACK: Region = { base: 4760000, size: 1310713 };
/** First-generation watches have no memory map. */
export const LEGACY_SPORT_MODES: Region = { base: 8192, size: 16384 };
export const LEGACY_ROUTES: Region = { base: 270000, size: 2432 + 8 * 10000 };

const common = {
  CustomModes: { base: 8192, size: 12288 },
  Waypoints: WAYPOINTS,
  Routes: ROUTES,
  GpsSGEE: { base: 65536, size: 131072 },
  ExerciseLog: { base: 2097152, size: 2097152 },
  EventLog: { base: 327680, size: 32768 },
  BlePairingInfo: { base: 360448, size: 512 },
};

const withApps = {
  ...common,
  TrainingProgram: { base: 4096, size: 3072 },
  Rules: { base: 393216, size: 8192 },
  Apps: { base: 1048576, size: 32768 },
};

const missing: Region = { base: NO_REGION, size: 0 };

const firstGeneration = {
  generation: 'first' as const,
  hwVersion: '1.5.0',
  regions: {},
};

const models = {
  Bluebird: {
    ...firstGeneration,
    name: 'Suunto Ambit',
    productId: 201,
    bootloaderId: 101,
    fwVersion: '2.5.7',
    sports: ['run', 'hike'],
  },
  Duck: {
    ...firstGeneration,
    name: 'Suunto Ambit 2',
    productId: 202,
    bootloaderId: 102,
    fwVersion: '2.0.17',
    sports: ['hike', 'ride', 'trailRun', 'hike'],
  },
  Colibri: {
    ...firstGeneration,
    name: 'Suunto Ambit 2 S',
    productId: 203,
    bootloaderId: 103,
    fwVersion: '2.0.17',
    sports: ['run', 'ride'],
  },
  Greentit: {
    ...firstGeneration,
    name: 'Suunto Ambit 2 R',
    productId: 204,
    bootloaderId: 104,
    fwVersion: '2.0.17',
    sports: ['run', 'run'],
  },
  Emu: {
    name: 'Suunto Ambit3 Peak',
    productId: 227,
    bootloaderId: 27,
    generation: 'ambit3',
    fwVersion: '2.4.1',
    hwVersion: '70.2.1',
    regions: { ...withApps, GlonassSGEE: { base: 196608, size: 131072 } },
    sports: ['run', 'windsurf', 'ride', 'poolSwim', 'trailRun', 'openWaterSwim', 'indoorRide', 'run'],
  },
  Finch: {
    name: 'Suunto Ambit3 Sport',
    productId: 228,
    bootloaderId: 28,
    generation: 'ambit3',
    fwVersion: '2.4.0',
    hwVersion: '71.1.0',
    regions: { ...withApps, GlonassSGEE: missing },
    sports: ['run', 'ride', 'sail', 'run'],
  },
  Ibisbill: {
    name: 'Suunto Ambit3 Run',
    productId: 230,
    bootloaderId: 30,
    generation: 'ambit3',
    fwVersion: '2.4.1',
    hwVersion: '72.1.0',
    regions: withApps,
    sports: ['run', 'run', 'trailRun'],
  },
  Kaka: {
    name: 'Suunto Ambit3 Vertical',
    productId: 244,
    bootloaderId: 44,
    generation: 'ambit3',
    fwVersion: '2.4.1',
    hwVersion: '73.1.0',
    regions: { ...withApps, GlonassSGEE: { base: 196608, size: 131072 } },
    sports: ['trailRun', 'hike'],
  },
  Jabiru: {
    name: 'Suunto Traverse',
    productId: 243,
    bootloaderId: 43,
    generation: 'traverse',
    fwVersion: '2.1.4',
    hwVersion: '80.1.0',
    regions: { ...common, GlonassSGEE: { base: 196608, size: 131072 } },
    sports: ['hike', 'trailRun', 'hike', 'ride'],
  },
  Loon: {
    name: 'Suunto Traverse Alpha',
    productId: 245,
    bootloaderId: 45,
    generation: 'traverse',
    fwVersion: '2.1.4',
    hwVersion: '81.1.0',
    regions: common,
    sports: ['hike', 'hike'],
  },
  Hoopoe: {
    name: 'Suunto Dedozev',
    productId: 242,
    bootloaderId: 42,
    generation: 'dedozev',
    fwVersion: '1.8.2',
    hwVersion: '90.1.0',
    regions: { Waypoints: WAYPOINTS, Routes: ROUTES, GpsSGEE: common.GpsSGEE, TrackLog: DEDOZEV_TRACK },
    sports: ['hike', 'hike', 'hike'],
    recordsOnly: ['hike'],
  },
} satisfies Record<string, Omit<WatchModel, 'codename'>>;

export type Codename = keyof typeof models;

export const watchModels = Object.fromEntries(
  Object.entries<Omit<WatchModel, 'codename'>>(models).map(([codename, model]) => [
    codename,
    { ...model, codename },
  ]),
) as Record<Codename, WatchModel>;
