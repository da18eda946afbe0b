import { libraryMark } from './libraryMark.ts';
import { showStorageTrouble, warnOfNoStorage } from './storageTrouble.ts';
import { NO_ANSWER_MS, untilItWorks } from './untilItWorks.ts';

type Root = FileSystemDirectoryHandle;

/** With these errors a browser refuses permanently: in private mode, or where the user blocks site data. */
const REFUSED = /^(Security|NotAllowed)Error$/;
/** Safari's private windows refuse with an error that elsewhere means temporary trouble. */
const GIVE_UP_MS = 2000;

let root: Promise<Root | null> | undefined;

/**
 * The folder that holds all of this page's files; null if the browser stores nothing for it. As long as it can't be
 * opened, callers wait: if they took it for missing, the app would start a new library over the existing one.
 */
export function privateRoot(): Promise<Root | null> {
  root ??= open();
  return root;
}

async function open(): Promise<Root | null> {
  const began = Date.now();
  const found = await untilItWorks(
    async () => {
      try {
        // It doesn't exist over plain http.
        return (await navigator.storage?.getDirectory?.()) ?? null;
      } catch (error) {
        const mayBeLibrary = libraryMark.isSet() || Date.now() - began < GIVE_UP_MS;
        if (mayBeLibrary && !REFUSED.test((error as Error).name)) throw error;
        return null;
      }
    },
    (failure) => showStorageTrouble('files', failure ? 'shut' : null),
    NO_ANSWER_MS,
  );
  if (!found) warnOfNoStorage();
  return found;
}
