import { latin1 } from '../../../base/bytes.ts';
import type { Both } from '../../../base/defineTexts.ts';
import { either } from '../../../base/language.ts';
import { anotherBryton, readFile, writeFile } from './brytonUsb.ts';
import { FIELD_NAME } from './gridFields.ts';

/** A data screen of the Aero 60. */
export interface GridScreen {
  page: number;
  title: string;
  /** The code of a screen with a special purpose, such as following a track. */
  special: string | null;
  /** 0 hidden, 1 shown, 2 always shown */
  enabled: number;
  fixed: boolean;
  /** How many fields it shows. */
  count: number;
  /** The numbers of fields to choose from. */
  sizes: number[];
  /** The codes of the fields for each number of fields, which has its own choice. */
  layouts: Record<number, number[]>;
}

export interface GridPatch {
  page: number;
  count?: number;
  fields?: readonly number[];
  enabled?: number;
}

const PATH = 'System/Grid.ini';
const ALWAYS = 2;

const specialTitles: Readonly<Record<string, Both<string>>> = {
  1012: ['Lap 1', 'Tour 1'],
  1013: ['Lap 2', 'Tour 2'],
  1014: ['Follow Track', 'Suivi de trace'],
  1015: ['Altitude', 'Altitude'],
};

/** The value of each key, and its line in the file. */
type Section = Map<string, { value: string; line: number }>;

/**
 * Reads each byte as one letter, so that unchanged lines are written back as they were, whatever their encoding. The
 * file ends with a run of zero bytes.
 */
function openGrid(bytes: Uint8Array): { lines: string[]; tail: string; sections: Map<string, Section> } {
  const text = latin1(bytes);
  const tail = /\0*$/.exec(text)?.[0] ?? '';
  const lines = text.slice(0, text.length - tail.length).split('\n');
  const sections = new Map<string, Section>();
  let section: Section | undefined;
  lines.forEach((raw, line) => {
    // A file in UTF-8 may begin with a byte order mark.
    const content = raw.replace(/^\u00ef\u00bb\u00bf/, '').trim();
    const equals = content.indexOf('=');
    if (content.startsWith('[') && content.endsWith(']')) {
      section = new Map();
      sections.set(content.slice(1, -1), section);
    } else if (equals >= 0) {
      section?.set(content.slice(0, equals).trim(), { value: content.slice(equals + 1).trim(), line });
    }
  });
  return { lines, tail, sections };
}

const numberIn = (section: Section, key: string): number | undefined => {
  const entry = section.get(key);
  return entry && Number.parseInt(entry.value, 10);
};

export function parseGrid(bytes: Uint8Array): GridScreen[] {
  return [...openGrid(bytes).sections]
    .flatMap(([name, section]) => {
      const page = /^Page(\d+)_Cycling$/.exec(name)?.[1];
      return page ? [screenOf(page, section)] : [];
    })
    .sort((one, other) => one.page - other.page);
}

function screenOf(page: string, section: Section): GridScreen {
  const sizes = sizesOf(section);
  const layouts = sizes.map((size) => {
    const cells = Array.from({ length: size }, (_, i) => numberIn(section, `${size}-${i + 1}`));
    return [size, cells.filter((code) => code !== undefined)];
  });
  const special = section.get('name')?.value ?? null;
  const enabled = numberIn(section, 'isEnabled') ?? 1;
  return {
    page: Number(page),
    title: either(...(specialTitles[special ?? ''] ?? [`Data ${page}`, `Données ${page}`])),
    special,
    enabled,
    fixed: enabled === ALWAYS,
    count: numberIn(section, 'type') ?? sizes[0] ?? 0,
    sizes,
    layouts: Object.fromEntries(layouts),
  };
}

function sizesOf(section: Section): number[] {
  const sizes = [...section.keys()].flatMap((key) => /^(\d+)-\d+$/.exec(key)?.[1] ?? []);
  return [...new Set(sizes.map(Number))].sort((one, other) => one - other);
}

/** The fields that the screen shows now. */
export const shownFields = ({ layouts, count }: GridScreen): readonly number[] => layouts[count] ?? [];

/** Returns the file with all changes in it. Throws if one of them can't be made. */
export function patchGrid(bytes: Uint8Array, patches: readonly GridPatch[]): Uint8Array {
  const { lines, tail, sections } = openGrid(bytes);
  for (const patch of patches) {
    const screen = `screen ${patch.page}`;
    const section = sections.get(`Page${patch.page}_Cycling`);
    if (!section) throw new Error(`no ${screen} on this device`);
    for (const [key, value] of changesOf(screen, section, patch)) {
      const { line } = section.get(key)!;
      lines[line] = `${key}=${value}`;
      section.set(key, { line, value: String(value) });
    }
  }
  return Uint8Array.from(lines.join('\n') + tail, (letter) => letter.charCodeAt(0));
}

/** Returns the new values, for keys that the section already has. */
function changesOf(screen: string, section: Section, patch: GridPatch): [key: string, value: number][] {
  const changes: [string, number][] = [];
  const current = numberIn(section, 'type');
  if (current === undefined) throw new Error(`${screen} has no type key`);
  const count = patch.count ?? current;
  if (!sizesOf(section).includes(count)) throw new Error(`${screen}: ${count} fields isn't a layout it has`);
  if (patch.count !== undefined) changes.push(['type', count]);

  const { fields, enabled } = patch;
  if (fields && fields.length !== count) throw new Error(`${screen}: ${count} fields expected`);
  fields?.forEach((code, i) => {
    const key = `${count}-${i + 1}`;
    if (!FIELD_NAME.has(code)) throw new Error(`${screen}: unknown field id ${code}`);
    if (!section.has(key)) throw new Error(`${screen}: no cell ${key} in the file`);
    changes.push([key, code]);
  });

  if (enabled !== undefined) {
    const before = numberIn(section, 'isEnabled');
    if (before === undefined) throw new Error(`${screen} has no isEnabled key`);
    if (before === ALWAYS && enabled !== ALWAYS) throw new Error(`${screen} is always shown on the device`);
    if (before !== ALWAYS && enabled !== 0 && enabled !== 1) throw new Error('enabled must be 0 or 1');
    changes.push(['isEnabled', enabled]);
  }
  return changes;
}

export const readGrid = async (): Promise<GridScreen[]> => parseGrid(await readFile(PATH));

/** Returns the screens that the device has afterwards. Writes nothing unless it still has the `shown` ones. */
export async function writeGrid(
  patches: readonly GridPatch[],
  shown: readonly GridScreen[],
): Promise<GridScreen[]> {
  const held = await readFile(PATH);
  if (JSON.stringify(parseGrid(held)) !== JSON.stringify(shown)) throw anotherBryton();
  await writeFile(PATH, patchGrid(held, patches));
  return readGrid();
}
