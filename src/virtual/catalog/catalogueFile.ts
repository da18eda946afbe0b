import { either } from '../../base/language.ts';

/**
 * The file in which the watch maker's desktop software stores its apps, in the form that these virtual devices use:
 * JSON with a list `entries`, each containing its program as a list of bytes.
 */
export interface CatalogueApp {
  name: string;
  description: string;
  activityId: number;
  ruleId: number;
  binary: readonly number[];
}

export interface CutCatalogue {
  count: number;
  /** JSON with the entries. Instead of its program, each holds that program's position among the others. */
  index: Uint8Array;
  programs: Uint8Array;
}

/** Separates the list of apps from their programs. Throws for any other file. */
export function cutCatalogue(file: Uint8Array): CutCatalogue {
  const apps = readApps(new TextDecoder().decode(file));
  const programs = new Uint8Array(apps.reduce((sum, { binary }) => sum + binary.length, 0));
  let binaryOffset = 0;
  const entries = apps.map(({ binary, ...facts }) => {
    programs.set(binary, binaryOffset);
    const entry = { ...facts, binaryOffset, binaryLength: binary.length };
    binaryOffset += binary.length;
    return entry;
  });
  return {
    count: apps.length,
    index: new TextEncoder().encode(JSON.stringify({ entries })),
    programs,
  };
}

function readApps(text: string): CatalogueApp[] {
  let entries: unknown;
  try {
    entries = JSON.parse(text)?.entries;
  } catch {
    // The error is thrown below.
  }
  const isApp = (entry: CatalogueApp) => typeof entry?.name === 'string' && Array.isArray(entry.binary);
  if (Array.isArray(entries) && entries.length && entries.every(isApp)) return entries.map(withBytes);
  throw new Error(
    either(
      'This file isn’t a catalogue of watch apps.',
      'Ce fichier n’est pas un catalogue d’apps de montre.',
    ),
  );
}

const isByte = (value: unknown) =>
  Number.isInteger(value) && (value as number) >= 0 && (value as number) < 256;

/** Drops a damaged program. The other apps in the file still work. */
const withBytes = (app: CatalogueApp): CatalogueApp =>
  app.binary.every(isByte) ? app : { ...app, binary: [] };
