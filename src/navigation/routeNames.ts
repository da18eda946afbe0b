import { type CutText, shortName } from '../base/letters.ts';
import { lastSeenWatch } from '../devices/watch/connector.ts';
import { isRecord } from '../phone/answers.ts';
import { json, preference } from '../phone/preferences.ts';
import { LONGEST_NAME } from './routeLimits.ts';

/**
 * A watch keeps only the beginning of a name, and of that one route. So that the stages of a tour don't take each other's
 * place, the phone remembers the whole name behind each one that was shortened.
 */
const wholeNames = preference<Readonly<Record<string, unknown>>>('corvell:routeNames', json(isRecord), {});

/** The name under which the watch takes a route: one that is free, or that of the same route. */
export async function nameOnWatch(whole: string, held: readonly string[], kept: CutText): Promise<string> {
  const watch = lastSeenWatch()?.serial ?? '';
  const known = await wholeNames.get();
  const letters = kept(whole, Number.POSITIVE_INFINITY) || 'Route';
  for (let copy = 1; ; copy++) {
    const name = shortName(letters, LONGEST_NAME, kept, copy > 1 ? ` (${copy})` : '');
    const key = `${watch}/${name}`;
    if (held.includes(name) && (known[key] ?? name) !== whole) continue;
    if ((known[key] ?? name) !== whole) {
      await wholeNames.change((names) => ({ ...names, [key]: whole })).catch(() => {});
    }
    return name;
  }
}
