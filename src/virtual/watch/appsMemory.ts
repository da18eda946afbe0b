import { readRule } from './ruleProgram.ts';
import type { VirtualWatch } from './virtualWatch.ts';

/** What the watch itself finds in the regions of its apps and its planned moves. */

export interface HeldApp {
  name: string;
  isWorkout: boolean;
  ruleId: number;
  /** Of a guided workout. */
  steps: number | null;
}

const HEADER = 32;
const latin9 = new TextDecoder('iso-8859-15');
const textOf = (field: Uint8Array) => latin9.decode(field).replace(/\0.*$/s, '');

function region({ model, memory }: Pick<VirtualWatch, 'model' | 'memory'>, name: string) {
  const { base, size } = model.regions[name] ?? { base: 0, size: 0 };
  const bytes = memory.read(base, size);
  return { bytes, view: new DataView(bytes.buffer) };
}

/** In the order by which sport modes know them. */
export function heldApps(watch: Pick<VirtualWatch, 'model' | 'memory'>): HeldApp[] {
  const { bytes, view } = region(watch, 'Apps');
  const count = bytes.length ? view.getUint16(0, true) : 0;
  if (!count || (count ^ 2) !== view.getUint16(2, true)) return [];
  return Array.from({ length: count }, (_, i) => {
    const [start, end] = [view.getUint32(4 + 4 * i, true), view.getUint32(8 + 4 * i, true)];
    const program = bytes.subarray(start + HEADER, end);
    const rule = readRule(program);
    const checksum = program.reduce((sum, byte) => sum ^ byte, program.length & 255);
    // The watch shows neither what it can't run nor what got damaged.
    if (!rule || checksum !== bytes[start + 2])
      return { name: '?', isWorkout: false, ruleId: 0, steps: null };
    return {
      name: textOf(bytes.subarray(start + 3, start + HEADER)),
      isWorkout: bytes[start] === 1,
      ...rule,
    };
  });
}

/** The names of the apps that each sport mode runs and shows on one of its screens. */
export function appsByMode(watch: Pick<VirtualWatch, 'model' | 'memory'>): Record<string, string[]> {
  const { bytes, view } = region(watch, 'CustomModes');
  const apps = heldApps(watch);
  const u16 = (at: number) => (at + 2 <= bytes.length ? view.getUint16(at, true) : 0xffff);
  const walk = (at: number, end: number, visit: (id: number, at: number, end: number) => void) => {
    while (at + 4 <= end) {
      const next = at + 4 + u16(at + 2);
      visit(u16(at), at + 4, next);
      at = next;
    }
  };
  const modes: Record<string, string[]> = {};
  const readMode = (from: number, to: number) => {
    let name = '';
    const rules: { app: number; runs: boolean }[] = [];
    const shown = new Set<number>();
    const look = (id: number, at: number, end: number) => {
      if (id === 259) name = textOf(bytes.subarray(at, at + 64));
      if (id === 269) rules.push({ app: u16(at), runs: u16(at + 2) === 1 });
      if (id === 266) shown.add(u16(at));
      if ([261, 262, 264, 268].includes(id)) walk(at, end, look);
    };
    walk(from, to, look);
    const names = rules.flatMap(({ app, runs }, slot) =>
      runs && shown.has(51 + slot) ? (apps[app]?.name ?? 'nothing') : [],
    );
    if (names.length) modes[name] = names;
  };
  const root = (id: number, at: number, end: number) => {
    if (id === 257) readMode(at, end);
    if (id === 3 || id === 256) walk(at, end, root);
  };
  walk(0, 4 + u16(2), root);
  return modes;
}

/** The moves that are planned on the watch: "Long run, 60 min on 2026-06-15". */
export function plannedMoves(watch: Pick<VirtualWatch, 'model' | 'memory'>): string[] {
  const { bytes, view } = region(watch, 'TrainingProgram');
  if (!bytes.length || view.getUint32(4, true) !== 0x5a50463c) return [];
  const firstDay = Date.UTC(view.getUint16(0, true), bytes[2]! - 1, bytes[3]);
  return Array.from({ length: view.getUint16(8, true) }, (_, i) => {
    const at = 12 + 40 * i;
    const day = new Date(firstDay + bytes[at]! * 86_400_000).toISOString().slice(0, 10);
    const name = textOf(bytes.subarray(at + 16, at + 40));
    return `${name}, ${view.getUint16(at + 12, true)} min on ${day}`;
  });
}
