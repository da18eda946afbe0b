import { preference, textList } from '../../phone/preferences.ts';

/** The collapsible sections, in the order of the page. */
export const COLLAPSIBLE_SECTION_IDS = [
  'activities',
  'health',
  'maps',
  'weather',
  'glimra',
  'coach',
  'database',
  'catalog',
  'experimental',
  'testing',
  'firmware',
  'about',
] as const;

export type SectionId = (typeof COLLAPSIBLE_SECTION_IDS)[number];

export const isSectionId = (id: string): id is SectionId =>
  COLLAPSIBLE_SECTION_IDS.some((section) => section === id);

const stored = preference('corvell:settings:openSections', textList, []);

/** The stored sections followed by those opened meanwhile, without duplicates. */
export const loadOpenSections = async (openedMeanwhile: () => readonly string[]): Promise<string[]> => {
  const before = await stored.get();
  return [...new Set([...before, ...openedMeanwhile()])];
};

/** Moves the section to the end of the list, or removes it. Returns the new list and stores it. */
export function toggled(open: readonly string[], id: SectionId, isOpen: boolean): string[] {
  const others = open.filter((other) => other !== id);
  const next = isOpen ? [...others, id] : others;
  stored.keep(next);
  return next;
}
