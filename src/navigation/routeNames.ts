import { type CutText, shortName } from '../base/letters.ts';
import { lastSeenWatch } from '../devices/watch/connector.ts';
import { LONGEST_NAME } from '../devices/watch/navigationRegions.ts';
import { isRecord } from '../phone/answers.ts';
import { json, preference } from '../phone/preferences.ts';

/**
 * A watch keeps only the beginning of a name, and of that one route. So that the stages of a tour don't take each other's
 * place, the phone remembers the whole name behind each one that was shortened.
 */
const wholeNames = preference<Readonly<Record<string, unknown>>>('corvell:routeNames', json(isRecord), {});

/**
 * The name under which the watch takes a route: its own from before, or else one that is free. `isOwn` tells whether the
 * route of a held name may be the one from before; without it, any may.
 */
export async function nameOnWatch(
  whole: string,
  held: readonly string[],
  kept: CutText,
  isOwn: (name: string) => boolean = () => true,
): Promise<string> {
  const watch = lastSeenWatch()?.serial ?? '';
  const known = await wholeNames.get();
  const isOf = (name: string) => (known[`${watch}/${name}`] ?? name) === whole;
  const own = held.find((name) => isOf(name) && isOwn(name));
  if (own !== undefined) return own;

  const letters = kept(whole, Number.POSITIVE_INFINITY) || 'Route';
  let name = shortName(letters, LONGEST_NAME, kept);
  for (let copy = 2; held.includes(name); copy++) {
    name = shortName(letters, LONGEST_NAME, kept, ` (${copy})`);
  }
  if (!isOf(name)) {
    await wholeNames.change((names) => ({ ...names, [`${watch}/${name}`]: whole })).catch(() => {});
  }
  return name;
}
