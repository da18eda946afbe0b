import { readdirSync, readFileSync } from 'node:fs';
import { join, sep } from 'node:path';
import { inRoot } from './processes.js';

// Finds unused code: exports that nothing in the app uses. Operations that parts of the app offer to each other may
// stay, and are marked in the comment above them.
const MARK = 'Nothing in the app calls this yet.';

const EXPORT =
  /(\/\*\*(?:(?!\*\/)[\s\S])*\*\/\n)?^export (?:async )?(?:const|let|function|class|type|interface) (\w+)/gm;
/** Libraries use some of these by name. */
const FREE = /^phone\/reactNative\.ts$/;
const COMMENTS = /\/\*[\s\S]*?\*\/|^\s*\/\/.*$/gm;

const src = inRoot('src');
const names = readdirSync(src, { recursive: true, encoding: 'utf8' }).filter((name) => /\.tsx?$/.test(name));
const isTest = (/** @type {string} */ file) => /\.test\.tsx?$|(^|\/)test\//.test(file);
/** The tests use the virtual devices too. */
const isForTests = (/** @type {string} */ file) => file.startsWith('virtual/');

const files = names.map((name) => {
  const text = readFileSync(join(src, name), 'utf8');
  const words = text.replace(COMMENTS, '').match(/\w+/g) ?? [];
  return { name: name.replaceAll(sep, '/'), text, words };
});
/** @type {Map<string, {inApp: number, inTests: number}>} how often the app and the tests contain each word */
const uses = new Map();
for (const { name, words } of files) {
  for (const word of words) {
    const count = uses.get(word) ?? { inApp: 0, inTests: 0 };
    count[isTest(name) ? 'inTests' : 'inApp']++;
    uses.set(word, count);
  }
}

const faults = files
  .filter(({ name }) => !isTest(name) && !FREE.test(name))
  .flatMap(({ name, text }) =>
    [...text.matchAll(EXPORT)].flatMap(([, comment = '', exported = '']) => {
      const { inApp = 0, inTests = 0 } = uses.get(exported) ?? {};
      const isUsed = inApp > 1 || (isForTests(name) && inTests > 0);
      const isPromised = comment.includes(MARK);
      if (isUsed === isPromised) {
        return isUsed
          ? `src/${name}: ${exported} is called now: remove "${MARK}".`
          : `src/${name}: nothing uses ${exported}. Delete it, or write "${MARK}" above it if another part may rely on it.`;
      }
      return [];
    }),
  );
if (faults.length) {
  console.error(faults.join('\n'));
  process.exit(1);
}
