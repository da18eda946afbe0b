import { createHash } from 'node:crypto';
import { readdirSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { build, type Plugin } from 'vite';

const source = fileURLToPath(new URL('../src/phone/browser/serviceWorker.ts', import.meta.url));

/** Pages for developers, files that are useless without a network, and parts of SQLite that nothing here loads. */
const NOT_KEPT = /^(desk|sheet)\.html$|^oauth\/|\.map$|zxing|sqlite3-(worker1|opfs)/;

/** Writes `sw.js`, the worker that keeps all files of this build for offline starts. */
export function offlineWorker(): Plugin {
  let publicDir = '';
  return {
    name: 'offline-worker',
    apply: 'build',
    enforce: 'post',
    configResolved(config) {
      publicDir = config.publicDir;
    },
    async generateBundle(_, bundle) {
      const files = [...Object.keys(bundle), ...filesIn(publicDir)]
        .filter((name) => !NOT_KEPT.test(name))
        .map((name) => (name === 'index.html' ? '/' : `/${name}`))
        .sort();
      const contents = Object.values(bundle).map((file) => ('code' in file ? file.code : file.source));
      const version = createHash('sha1').update(contents.join('\0')).digest('hex').slice(0, 12);
      this.emitFile({
        type: 'asset',
        fileName: 'sw.js',
        source: `const BUILT=${JSON.stringify({ files, version })};${await workerScript()}`,
      });
    },
  };
}

/** Paths of the files in a folder and below; empty when there is no folder. */
function filesIn(folder: string): string[] {
  if (!folder) return [];
  return readdirSync(folder, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map((entry) => `${entry.parentPath}/${entry.name}`.slice(folder.length + 1));
}

async function workerScript(): Promise<string> {
  const result = await build({
    configFile: false,
    logLevel: 'error',
    build: { write: false, target: 'es2022', lib: { entry: source, formats: ['iife'], name: 'worker' } },
  });
  const output = [result].flat()[0];
  if (!output || !('output' in output)) throw new Error('The offline worker could not be built');
  return output.output[0].code;
}
