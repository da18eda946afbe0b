/*
 * Encodes a watch's sport modes as nested tags, in a full form with screens and a menu, and in a
 * shorter form for first-generation watches. modesOf decides which sports get a mode and in which
 * order, and that order is what everything else relies on. Mode IDs are positions in it counted
 * from one, while the menu refers to modes by positions counted from zero. Changing the order or
 * the limit therefore changes the IDs in the encoded region and those that customModeId gives for
 * logs, which have to agree.
 */
import { concat, le16, le32 } from '../../base/bytes.ts';
import { type SportKind, sportCodes } from '../generator/activities.ts';
import { latinField } from './byteParts.ts';
import { LEGACY_SPORT_MODES, type WatchModel } from './models.ts';

interface ModeRow {
  name: string;
  activityId: number;
  /** Sensors in use. */
  sensors: number;
  /**
   * In metres. Without it, zero is written.
   */
  autolapM?: number;
  /** The user-defined screens, each with its field types from top to bottom. */
  screens: readonly (readonly number[])[];
  /**
   * Each number becomes a tag 269 within a tag 268. Without rules, tag 268 is left out altogether.
   */
  rules?: readonly number[];
}

const [TIME, CHRONO, ALTITUDE, HEART_AVG, DISTANCE, SPEED, AVG_SPEED, TEMPERATURE] = [
  1, 5, 6, 9, 10, 11, 12, 13,
];
const [CALORIES, HEART, CADENCE, PACE, AVG_PACE, ASCENT, LAP_TIME, POWER] = [17, 21, 23, 28, 29, 33, 46, 67];
const [SWIM_DISTANCE, SWIM_PACE, SWOLF, INTERVAL_TIME] = [83, 98, 94, 100];

const rows: Record<SportKind, ModeRow> = {
  run: {
    name: 'Running',
    activityId: 3,
    sensors: 259,
    autolapM: 1000,
    screens: [
      [DISTANCE, PACE, CHRONO],
      [HEART, HEART_AVG, LAP_TIME],
      [TIME, AVG_PACE, CALORIES],
    ],
    rules: [0],
  },
  trailRun: {
    name: 'Trail running',
    activityId: 82,
    sensors: 259,
    autolapM: 1000,
    screens: [
      [DISTANCE, ASCENT, CHRONO],
      [ALTITUDE, HEART, TIME],
    ],
  },
  ride: {
    name: 'Cycling',
    activityId: 4,
    sensors: 2243,
    autolapM: 5000,
    screens: [
      [SPEED, DISTANCE, CHRONO],
      [POWER, CADENCE, HEART],
      [AVG_SPEED, ASCENT, TIME],
    ],
  },
  indoorRide: {
    name: 'Home trainer',
    activityId: 17,
    sensors: 195,
    screens: [[POWER, CADENCE, HEART], [CHRONO]],
  },
  hike: {
    name: 'Hiking',
    activityId: 96,
    sensors: 3,
    screens: [
      [ALTITUDE, ASCENT, DISTANCE],
      [TIME, TEMPERATURE],
    ],
  },
  poolSwim: {
    name: 'Pool swimming',
    activityId: 6,
    sensors: 6,
    screens: [[SWIM_DISTANCE, SWIM_PACE, INTERVAL_TIME], [SWOLF]],
  },
  openWaterSwim: {
    name: 'Openwater swimming',
    activityId: 83,
    sensors: 6,
    screens: [[DISTANCE, CHRONO, HEART]],
  },
  windsurf: {
    name: 'Windsurfing',
    activityId: 86,
    sensors: 2,
    screens: [[SPEED], [AVG_SPEED, DISTANCE, CHRONO]],
  },
  sail: { name: 'Sailing', activityId: 13, sensors: 2, screens: [[SPEED, DISTANCE, TIME]] },
};

/** The sports for which the watch has a mode: its owner's first, then the usual ones, as far as there is room. */
function modesOf({ generation, sports }: WatchModel): SportKind[] {
  const usual: SportKind[] = ['run', 'ride', 'hike', 'poolSwim', 'openWaterSwim', 'trailRun', 'indoorRide'];
  // The set drops repeated sports but keeps the first position of each. An owner with hike and run
  // gets hike, run, ride, poolSwim and openWaterSwim on a Traverse, where the limit of five cuts
  // off the rest.
  return [...new Set([...sports, ...usual])].slice(0, generation === 'traverse' ? 5 : 9);
}

/** The ID with which a log refers to its mode. */
export const customModeId = (model: WatchModel, sport: SportKind): number =>
  modesOf(model).indexOf(sport) + 1;

/**
 * Writes the ID, the length of the body and the body. The length doesn't include the four bytes
 * before the body: tag 267 with the value 2 becomes 11, 1, 2, 0, 2, 0. Since the length has 16
 * bits, a body must stay below 65536 bytes.
 */
const tag = (id: number, ...payload: (Uint8Array | readonly number[])[]): Uint8Array => {
  const body = concat(...payload);
  return concat(le16(id), le16(body.length), body);
};

const latin9 = (name: string, width: number) => latinField(name, width, width - 1);

const madeAt = (bornMs: number) => Math.floor(bornMs / 1000);

/** Encodes the modes, and then the menu that opens them. The space after that is unwritten. */
export function encodeSportModes(model: WatchModel, bornMs: number): Uint8Array {
  const modes = modesOf(model).map((sport) => rows[sport]);
  // Finds the three legs by the names in the rows, so renaming one of those rows removes the
  // triathlon. A leg that has no mode gives -1.
  const legs = ['Openwater swimming', 'Cycling', 'Running'].map((name) =>
    modes.findIndex((mode) => mode.name === name),
  );
  const triathlon = model.codename === 'Emu' && !legs.includes(-1);
  return tag(
    3,
    tag(256, tag(267, le16(2)), ...modes.map((mode, i) => exerciseMode(mode, i + 1, bornMs))),
    tag(
      512,
      ...modes.map((mode, i) => menuEntry(mode.name, mode.activityId, [i], i + 1, bornMs)),
      ...(triathlon ? [menuEntry('Triathlon', 19, legs, modes.length + 1, bornMs)] : []),
    ),
  );
}

function exerciseMode(mode: ModeRow, id: number, bornMs: number): Uint8Array {
  // The order of these 16-bit values is part of the format. The ID takes two of them, the low half
  // before the high half.
  const values = [
    mode.activityId,
    id & 0xffff,
    id >>> 16,
    mode.sensors,
    2,
    1,
    1,
    mode.autolapM ?? 0,
    165,
    120,
    0,
  ];
  // Makes 42 bytes, of which the first 36 are zero.
  const intervalSlots = concat(new Uint8Array(30 + 6), [255, 0, 255, 0, 0, 0]);
  return tag(
    257,
    tag(259, latin9(mode.name, 64), ...values.map(le16), new Uint8Array(8), le16(99), intervalSlots),
    tag(511, le32(madeAt(bornMs)), le32(madeAt(bornMs) + 2)),
    tag(261, ...mode.screens.map(userScreen), compassScreen),
    ...(mode.rules ? [tag(268, ...mode.rules.map((rule) => tag(269, le16(rule), le16(0), le16(0))))] : []),
  );
}

const field = (index: number, type: number, shortcuts: readonly number[] = []) =>
  tag(264, tag(265, le16(index), le16(type)), ...shortcuts.map((shortcut) => tag(266, le16(shortcut))));

/** A screen with one, two or three fields. The lowest of three scrolls through its shortcuts. */
function userScreen(types: readonly number[]): Uint8Array {
  const template = { 1: 256, 2: 258 }[types.length] ?? 260;
  return tag(
    262,
    tag(263, le16(template), le16(10)),
    ...types.map((type, i) => (i === 2 ? field(i, 0, [type, TIME]) : field(i, type))),
  );
}

const compassScreen = tag(
  262,
  tag(263, le16(273), le16(4)),
  field(0, 8),
  field(1, 8),
  field(2, 0, [16, TIME, 65534]),
);

/**
 * Each leg becomes a tag 532, so a triathlon has three of them where a single sport has one.
 */
const menuEntry = (
  name: string,
  activityId: number,
  legs: readonly number[],
  order: number,
  bornMs: number,
) =>
  tag(
    528,
    tag(533, latin9(name, 64)),
    tag(531, le16(activityId)),
    ...legs.map((leg) => tag(532, le16(leg))),
    tag(766, le32(order)),
    tag(767, le32(madeAt(bornMs) + 4)),
  );

/** Encodes the modes of a first-generation watch, which have only settings and short names. */
export function encodeLegacySportModes(model: WatchModel): Uint8Array {
  // Takes the same order as the full form and numbers the modes from one, so customModeId fits
  // these watches too.
  const modes = modesOf(model).map((sport, i) => {
    const { name, sensors, autolapM = 0 } = rows[sport];
    const values = [sensors, 2, 1, 1, autolapM, 165, 120, 0];
    return tag(
      257,
      tag(
        258,
        latinField(name, 16, 15),
        le16(sportCodes[sport].watchId),
        le16(i + 1),
        [0, 0],
        ...values.map(le16),
        [0, 0],
      ),
    );
  });
  // The bytes after the modes stay 0xff. The encoded modes must fit into the region, because set
  // throws if they don't.
  const region = new Uint8Array(LEGACY_SPORT_MODES.size).fill(0xff);
  region.set(tag(3, tag(256, ...modes)));
  return region;
}

/** The name of the mode that the watch shows for a log. */
export const modeName = (sport: SportKind): string => rows[sport].name;
