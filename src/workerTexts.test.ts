import { readdirSync, readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

/**
 * A worker learns the reader's language with its first call, after its modules have loaded. A text that a module
 * chooses while it loads therefore stays English forever, so it belongs in a function.
 */
const chosen = vi.hoisted(() => ({ places: new Set<string>() }));

vi.mock('./base/language.ts', async (load) => {
  const language = await load<typeof import('./base/language.ts')>();
  const note = () => {
    const line = new Error().stack
      ?.split('\n')
      .find((call) => /src\//.test(call) && !/language\.ts|\.test\.ts/.test(call));
    chosen.places.add(line?.replace(/^.*\/src\//, 'src/').replace(/\)$/, '') ?? 'unknown');
  };
  return {
    ...language,
    either: (...texts: [string, string]) => {
      note();
      return language.either(...texts);
    },
    get isFrench() {
      note();
      return language.isFrench;
    },
    get dateLocale() {
      note();
      return language.dateLocale;
    },
  };
});

const here = import.meta.dirname;
const workers = readdirSync(here, { recursive: true, encoding: 'utf8' })
  .filter((file) => /\.tsx?$/.test(file) && !/\.test\.ts/.test(file))
  .flatMap((file) =>
    [...readFileSync(join(here, file), 'utf8').matchAll(/new Worker\(\s*new URL\('(.*?)'/g)].map(
      ([, path = '']) => join(dirname(file), path),
    ),
  );

beforeEach(() => {
  vi.resetModules();
  chosen.places.clear();
  vi.stubGlobal('self', globalThis);
  vi.stubGlobal('addEventListener', () => {});
});
afterEach(() => vi.unstubAllGlobals());

test.each(workers)('%s chooses no text before it knows the language', async (file) => {
  await import(join(here, file));
  expect([...chosen.places]).toEqual([]);
});
