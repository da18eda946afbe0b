import { numberOr0, records } from '../../phone/answers.ts';

/** One app of the user's own catalogue. */
export interface CatalogEntry {
  name: string;
  description: string;
  /** The watch's id of the sport that it belongs to. */
  activityId: number;
  /** Unique within the catalogue. */
  ruleId: number;
  /** The position of its program in the file of all programs, in bytes. */
  binaryOffset: number;
  binaryLength: number;
}

/** Returns the apps of an imported index. Throws when it can't be read. */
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

/** Returns the apps with the text in their name or description, in upper or lower case. */
export function searchApps(entries: readonly CatalogEntry[], text: string): readonly CatalogEntry[] {
  const wanted = text.trim().toLowerCase();
  if (!wanted) return entries;
  return entries.filter(
    ({ name, description }) =>
      name.toLowerCase().includes(wanted) || description.toLowerCase().includes(wanted),
  );
}
