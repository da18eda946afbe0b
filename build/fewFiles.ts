import type { Plugin, Rolldown } from 'vite';

type Modules = Rolldown.ChunkingContext;

/**
 * Smaller files are merged with others, and then every screen also loads what those need. With 30,000, that would be
 * half of the app.
 */
const SMALL_BYTES = 2_000;

/**
 * The files of a cold start besides the entry. "App" and "HomeScreen" are the names under which the app asks for
 * them. They are preloaded, so that none waits for the one before.
 */
const START = /^(start|App|HomeScreen)$/;

/**
 * Each file costs a request, so code that is loaded together goes into one file. The app chooses its language while
 * it loads, and the page needs the phone layer before that: the phone layer gets a file of its own, and the rest of a
 * cold start a second one.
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
            // The merged files import each other in circles, although their modules don't. Without this, a constant
            // may need something from a file that hasn't loaded yet.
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

/** Everything that loads together with a module, without the module itself. */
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
