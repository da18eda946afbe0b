import { lastSeenWatch } from '../devices/watch/connector.ts';
import { isRecord } from '../phone/answers.ts';
import { json, preference } from '../phone/preferences.ts';
import { LONGEST_NAME } from './routeLimits.ts';

/**
 * A watch keeps only the beginning of a name, and of that one route. So that the stages of a tour don't take each other's
 * place, the phone remembers the whole name behind each one that was shortened.
 */
const wholeNames = preference<Readonly<Record<string, unknown>>>('corvell:routeNames', json(isRecord), {});

/** What a watch keeps of a name, in so many letters at most. */
export type KeptName = (name: string, most: number) => string;

/** The name under which the watch takes a route: one that is free, or that of the same route. */
export async function nameOnWatch(whole: string, held: readonly string[], kept: KeptName): Promise<string> {
  const watch = lastSeenWatch()?.serial ?? '';
  const known = await wholeNames.get();
  for (let copy = 1; ; copy++) {
    const name = shortened(whole, copy > 1 ? ` (${copy})` : '', kept);
    const key = `${watch}/${name}`;
    if (held.includes(name) && (known[key] ?? name) !== whole) continue;
    if ((known[key] ?? name) !== whole) {
      await wholeNames.change((names) => ({ ...names, [key]: whole })).catch(() => {});
    }
    return name;
  }
}

/** A last word that counts, such as the number of a stage. */
const NUMBER = /\s(?=\S{1,8}$)\S*\d\S*$/;

/** The beginning, and what tells it from its neighbours. */
function shortened(whole: string, copy: string, kept: KeptName): string {
  const name = kept(whole, Number.POSITIVE_INFINITY) || 'Route';
  if (kept(name + copy, LONGEST_NAME) === name + copy) return name + copy;
  const number = NUMBER.exec(name)?.[0] ?? '';
  const end = kept(number, LONGEST_NAME) && ` ${kept(number, LONGEST_NAME)}`;
  const beginning = name.slice(0, name.length - number.length);
  return kept(beginning, LONGEST_NAME - bytesOf(end + copy)) + end + copy;
}

const bytesOf = (text: string): number => new TextEncoder().encode(text).length;
