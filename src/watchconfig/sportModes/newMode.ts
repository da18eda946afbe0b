/*
 * Supplies the starting screens and settings of a sport mode. The screens are one fixed list,
 * while newModeSettings builds a new object from the name, the ids and the activity's defaults.
 * Limits, automatic functions and interval timer flags start at 0.
 */
import { type ActivityDefaultsRow, SENSORS } from './activityDefaults.ts';
import type { DisplayFieldNode, DisplayNode, IntervalSlotNode, ModeSettingsNode } from './tree.ts';

/** The content of a new sport mode. */

const unusedSlot: IntervalSlotNode = { Flags: 0, Type: 0, MaxLimit: 0, MinLimit: 0 };

/**
 * Six slots, as the region's layout has them; only the first carries Padding and Len.
 */
const NEW_MODE_INTERVAL_SLOTS: readonly IntervalSlotNode[] = [
  { ...unusedSlot, Padding: 0, Len: 0 },
  ...Array<IntervalSlotNode>(4).fill(unusedSlot),
  { ...unusedSlot, Flags: 255, MaxLimit: 255 },
];

/**
 * Index is given explicitly because it needn't start at 0: the fields of template 257 begin at 1.
 */
const field = (Index: number, Type: number, Shortcuts: number[] = []): DisplayFieldNode => ({
  Index,
  Type,
  Shortcuts,
});
const display = (Template: number, Type: number, ...Fields: DisplayFieldNode[]): DisplayNode => ({
  Template,
  Type,
  Fields,
});

/** One screen for the user to change, then the watch's own: compasses, navigation, graph, map, intervals. */
export const NEW_MODE_DISPLAYS: readonly DisplayNode[] = [
  display(260, 10, field(0, 10), field(1, 11), field(2, 0, [5])),
  display(273, 4, field(0, 8), field(1, 8), field(2, 0, [16, 1, 65534])),
  display(291, 5, field(0, 8), field(1, 40), field(2, 0, [16, 8, 1, 65534])),
  display(290, 6, field(0, 24), field(1, 25), field(2, 0, [50, 26, 16])),
  display(257, 65, field(1, 195), field(2, 196), field(3, 197)),
  display(336, 7),
  display(260, 50, field(0, 62), field(1, 61), field(2, 0, [5, 10, 21, 11, 28])),
  display(295, 15, field(0, 162), field(1, 161), field(2, 160)),
];

/** Set in every mode. */
const ALWAYS_USED = 2;

/**
 * UseHw starts from ALWAYS_USED and gains each sensor's bits by OR, so a sensor listed twice
 * changes nothing and an empty list gives 2. The interval slots are cloned so that editing a mode
 * leaves the shared constant as it is.
 */
export const newModeSettings = (
  Name: string,
  ActivityID: number,
  CustomModeID: number,
  defaults: ActivityDefaultsRow,
): ModeSettingsNode => ({
  Name,
  ActivityID,
  CustomModeID,
  UseHw: defaults.sensors.reduce((bits, sensor) => bits | SENSORS[sensor], ALWAYS_USED),
  AltiBaroMode: defaults.altiBaroProfile,
  GpsPowerMode: defaults.gpsInterval,
  RecordingInterval: defaults.recordingInterval,
  Autolap: 0,
  HrHigh: 0,
  HrLow: 0,
  HrLimitsUse: 0,
  AutoStart: 0,
  AutoPause: 0,
  AutoScrolling: 0,
  IntTimerFlags: 0,
  IntTimerCount: 99,
  IntervalSlots: structuredClone([...NEW_MODE_INTERVAL_SLOTS]),
});
