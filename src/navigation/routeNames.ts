import { type CutText, shortName } from '../base/letters.ts';
import { lastSeenWatch } from '../devices/watch/connector.ts';
import { LONGEST_NAME } from '../devices/watch/navigationRegions.ts';
import { isRecord } from '../phone/answers.ts';
import { json, preference } from '../phone/preferences.ts';

/**
 * A watch keeps only the beginning of a name, and one route of it. So that neither the stages of a tour nor five routes
 * named "new" take each other's place, the phone remembers what it sent under each name, and compares the ways.
 */
const sentRoutes = preference<Readonly<Record<string, unknown>>>('corvell:routeNames', json(isRecord), {});

/** What is known of a route that was sent. */
interface SentRoute {
  /** Its whole name. */
  name: string;
  /** Tells the GPX text that it was made of, whatever its name is by now; "" where nobody told. */
  source: string;
}

/** Earlier versions kept the name alone. */
function sentRoute(kept: unknown): SentRoute | undefined {
  if (typeof kept === 'string') return { name: kept, source: '' };
  return isRecord(kept) ? { name: String(kept.name), source: String(kept.source) } : undefined;
}

/**
 * The name under which the watch takes a route, and the route there that it takes the place of: itself from before.
 * `isSame` tells whether one on the watch goes the same way.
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
