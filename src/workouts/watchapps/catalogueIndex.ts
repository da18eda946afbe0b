import { numberOr0, records } from '../../phone/answers.ts';

/** One app of the user's own catalogue. */
export interface CatalogEntry {
  name: string;
  description: string;
  /** The watch's id of the sport that it belongs to. */
  activityId: number;
  /** No other app of the catalogue has it. */
  ruleId: number;
  /** Where its program lies among all of them, in bytes. */
  binaryOffset: number;
  binaryLength: number;
}

/** The apps of an imported index. Throws when it can't be read. */
export function readIndex(file: Uint8Array): CatalogEntry[] {
  return records(JSON.parse(new TextDecoder().decode(file))?.entries).map((entry) => ({
    name: String(entry.name ?? ''),
    description: String(entry.description ?? ''),
    activityId: numberOr0(entry.activityId),
    ruleId: numberOr0(entry.ruleId),
    binaryOffset: numberOr0(entry.binaryOffset),
    binaryLength: numberOr0(entry.binaryLength),
  }));
}

/** Those that have the text in their name or description, whatever its capitals. */
export function searchApps(entries: readonly CatalogEntry[], text: string): readonly CatalogEntry[] {
  const wanted = text.trim().toLowerCase();
  if (!wanted) return entries;
  return entries.filter(
    ({ name, description }) =>
      name.toLowerCase().includes(wanted) || description.toLowerCase().includes(wanted),
  );
}
