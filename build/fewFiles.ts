import type { Plugin, Rolldown } from 'vite';

type Modules = Rolldown.ChunkingContext;

/** Smaller pieces join their neighbours, and bring what those need to each screen: with 30,000, that is half of the app. */
const SMALL_BYTES = 2_000;

/** The rest of a cold start, and the two names under which the app asks for it: none waits for the one before. */
const START = /^(start|App|HomeScreen)$/;

/**
 * Each file costs a request, so what is loaded together lies together. The app settles its language as it loads: what
 * the page needs before it, the phone, stays in a file of its own, and the rest of a cold start makes a second one.
 */
export function fewFiles(entry: string): Plugin {
  let phone: Set<string> | undefined;
  const partOfPhone = (id: string, modules: Modules) => {
    phone ??= loadedBy(entry, modules);
    return phone.has(id);
  };
  const groups: Rolldown.CodeSplittingGroup[] = [
    { name: (id, modules) => (partOfPhone(id, modules) ? 'phone' : null), priority: 2 },
    { name: 'start', test: /src\/(app\/App|home\/HomeScreen)\.tsx$/, priority: 1 },
    { name: 'shared', minShareCount: 2, entriesAware: true, entriesAwareMergeThreshold: SMALL_BYTES },
  ];
  return {
    name: 'few-files',
    apply: 'build',
    config: () => ({
      build: {
        modulePreload: { polyfill: false },
        rolldownOptions: {
          output: {
            codeSplitting: { groups },
            // Files that were put together import each other in circles, while their modules don't: a constant may
            // need what another file has yet to load.
            strictExecutionOrder: true,
            chunkFileNames: ({ name }) => `assets/${name.split('~')[0]}-[hash].js`,
          },
        },
      },
    }),
    transformIndexHtml: {
      order: 'post',
      handler(_, { path, bundle }) {
        if (path !== '/index.html') return [];
        return Object.values(bundle ?? {})
          .filter((file) => file.type === 'chunk' && START.test(file.name))
          .map(({ fileName }) => ({
            tag: 'link',
            attrs: { rel: 'modulepreload', crossorigin: true, href: `/${fileName}` },
            injectTo: 'head',
          }));
      },
    },
  };
}

/** What comes with a module at once, but for the module itself. */
function loadedBy(entry: string, modules: Modules): Set<string> {
  const found = new Set<string>();
  const add = (id: string) => {
    for (const imported of modules.getModuleInfo(id)?.importedIds ?? []) {
      if (found.has(imported)) continue;
      found.add(imported);
      add(imported);
    }
  };
  add(entry);
  return found;
}
