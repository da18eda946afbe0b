import { u16 } from '../../base/bytes.ts';
import { DAY_MS, utcDay } from '../../base/calendarDays.ts';
import type { DeskApp } from '../deskContents.ts';
import { first, inside, nameAt } from './heldSportModes.ts';
import { readRule, stepTextsIn } from './ruleProgram.ts';
import type { VirtualWatch } from './virtualWatch.ts';

/** Reads the watch's regions for apps and planned workouts as the watch itself does. */

export interface HeldApp {
  name: string;
  isWorkout: boolean;
  ruleId: number;
  /** The number of steps in a guided workout; null for other apps. */
  steps: number | null;
  /** The text that it shows in each step. */
  stepTexts: string[];
}

type Memory = Pick<VirtualWatch, 'model' | 'memory'>;

const HEADER = 32;

function region({ model, memory }: Memory, name: string) {
  const { base, size } = model.regions[name] ?? { base: 0, size: 0 };
  const bytes = memory.read(base, size);
  return { bytes, view: new DataView(bytes.buffer) };
}

/** In the order in which sport modes refer to them. */
export function heldApps(watch: Memory): HeldApp[] {
  const { bytes, view } = region(watch, 'Apps');
  const count = bytes.length ? view.getUint16(0, true) : 0;
  if (!count || (count ^ 2) !== view.getUint16(2, true)) return [];
  return Array.from({ length: count }, (_, i) => {
    const [start, end] = [view.getUint32(4 + 4 * i, true), view.getUint32(8 + 4 * i, true)];
    const program = bytes.subarray(start + HEADER, end);
    const rule = readRule(program);
    const checksum = program.reduce((sum, byte) => sum ^ byte, program.length & 255);
    // The watch shows neither apps that it can't run nor damaged ones.
    if (!rule || checksum !== bytes[start + 2])
      return { name: '?', isWorkout: false, ruleId: 0, steps: null, stepTexts: [] };
    return {
      name: nameAt(bytes.subarray(start + 3), 29),
      isWorkout: bytes[start] === 1,
      ...rule,
      stepTexts: stepTextsIn(program),
    };
  });
}

/** For each sport mode, the names of the apps that it runs and shows on one of its screens. */
export function appsByMode(watch: Memory): Record<string, string[]> {
  const apps = heldApps(watch);
  const modes = inside(first(first(region(watch, 'CustomModes').bytes, 3), 256), 257).map((mode) => {
    const fields = inside(first(mode, 261), 262).flatMap((screen) => inside(screen, 264));
    const shown = fields.flatMap((field) => inside(field, 266)).map((type) => u16(type, 0));
    const names = inside(first(mode, 268), 269).flatMap((rule, slot) => {
      const runs = u16(rule, 2) === 1 && shown.includes(51 + slot);
      return runs ? (apps[u16(rule, 0)]?.name ?? 'nothing') : [];
    });
    return [nameAt(first(mode, 259), 64), names] as const;
  });
  return Object.fromEntries(modes.filter(([, names]) => names.length));
}

/** The workouts that are planned on the watch, each with its day. */
export function plannedMoves(watch: Memory): DeskApp[] {
  const { bytes, view } = region(watch, 'TrainingProgram');
  if (!bytes.length || view.getUint32(4, true) !== 0x5a50463c) return [];
  const firstDay = Date.UTC(view.getUint16(0, true), bytes[2]! - 1, bytes[3]);
  return Array.from({ length: view.getUint16(8, true) }, (_, i) => {
    const at = 12 + 40 * i;
    const day = utcDay(firstDay + bytes[at]! * DAY_MS);
    const about = `Planned: ${view.getUint16(at + 12, true)} min on ${day}`;
    return { kind: 'app', title: nameAt(bytes.subarray(at + 16), 24), about };
  });
}

/** Apps, guided workouts and planned workouts, for the desk. */
export function appContents(watch: Memory): DeskApp[] {
  const modes = Object.entries(appsByMode(watch));
  const apps = heldApps(watch).map(({ name, isWorkout, steps }): DeskApp => {
    const places = modes.filter(([, names]) => names.includes(name)).map(([mode]) => mode);
    const about = isWorkout
      ? `Guided workout, ${steps} steps`
      : `App in ${places.join(', ') || 'no sport mode'}`;
    return { kind: 'app', title: name, about };
  });
  return [...apps, ...plannedMoves(watch)];
}
