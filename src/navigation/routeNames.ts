import { type CutText, shortName } from '../base/letters.ts';
import { lastSeenWatch } from '../devices/watch/connector.ts';
import { LONGEST_NAME } from '../devices/watch/navigationRegions.ts';
import { isRecord } from '../phone/answers.ts';
import { json, preference } from '../phone/preferences.ts';

/**
 * A watch keeps only the beginning of a name, and only one route with that name. The phone remembers what it
 * sent under each name and compares the lines, so that the stages of a tour, or five routes named "new",
 * don't replace each other.
 */
export const sentRoutes = preference<SentRoutes>('corvell:routeNames', json(isRecord), {});

export type SentRoutes = Readonly<Record<string, unknown>>;

/** What the phone remembers about a route that it sent. */
interface SentRoute {
  /** Its whole name. */
  name: string;
  /** A hash of the route's GPX text, which renaming doesn't change; "" if unknown. */
  source: string;
}

/** Earlier versions stored only the name. */
function sentRoute(kept: unknown): SentRoute | undefined {
  if (typeof kept === 'string') return { name: kept, source: '' };
  return isRecord(kept) ? { name: String(kept.name), source: String(kept.source) } : undefined;
}

const keyOf = (name: string) => `${lastSeenWatch()?.serial ?? ''}/${name}`;

/** Remembers what is stored under a name on the linked watch. */
export async function rememberSent(name: string, route: SentRoute): Promise<void> {
  await sentRoutes.change((known) => ({ ...known, [keyOf(name)]: route })).catch(() => {});
}

/**
 * Returns the name under which to store a route on the watch, and its earlier copy there, which it replaces.
 * `isSame` says whether a route on the watch follows the same line.
 */
export function nameOnWatch<Held extends { name: string }>(
  known: SentRoutes,
  route: SentRoute,
  held: readonly Held[],
  kept: CutText,
  isSame: (held: Held) => boolean,
): { name: string; own: Held | undefined } {
  const nameOf = (one: Held) => kept(one.name, LONGEST_NAME);
  const letters = kept(route.name, Number.POSITIVE_INFINITY) || 'Route';
  const names = [...held, null].map((_, copy) =>
    shortName(letters, LONGEST_NAME, kept, copy ? ` (${copy + 1})` : ''),
  );
  const own = held.find((one) => {
    const sent = sentRoute(known[keyOf(nameOf(one))]);
    const isOfSource = route.source !== '' && sent?.source === route.source;
    const isOfName = names.includes(nameOf(one)) && (!sent || sent.name === route.name);
    return (isOfSource || isOfName) && isSame(one);
  });
  const isFree = (name: string) => held.every((one) => one === own || nameOf(one) !== name);
  return { name: own && names.includes(nameOf(own)) ? nameOf(own) : names.find(isFree)!, own };
}
