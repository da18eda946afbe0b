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
const sentRoutes = preference<Readonly<Record<string, unknown>>>('corvell:routeNames', json(isRecord), {});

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

/**
 * Returns the name under which to store a route on the watch, and its earlier copy there, which it replaces.
 * `isSame` says whether a route on the watch follows the same line.
 */
export async function nameOnWatch<Held extends { name: string }>(
  route: SentRoute,
  held: readonly Held[],
  kept: CutText,
  isSame: (held: Held) => boolean,
): Promise<{ name: string; own: Held | undefined }> {
  const keyOf = (name: string) => `${lastSeenWatch()?.serial ?? ''}/${name}`;
  const known = await sentRoutes.get();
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
  const name = own && names.includes(nameOf(own)) ? nameOf(own) : names.find(isFree)!;
  if (JSON.stringify(known[keyOf(name)]) !== JSON.stringify(route)) {
    await sentRoutes.change((routes) => ({ ...routes, [keyOf(name)]: route })).catch(() => {});
  }
  return { name, own };
}
