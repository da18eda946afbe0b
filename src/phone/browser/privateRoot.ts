import { libraryMark } from './libraryMark.ts';
import { tellKeepsNothing, tellStorageWaits } from './storageTrouble.ts';
import { NO_ANSWER_MS, untilItWorks } from './untilItWorks.ts';

type Root = FileSystemDirectoryHandle;

/** By these names a browser refuses for good: in private mode, or where the user blocks what pages keep. */
const REFUSED = /^(Security|NotAllowed)Error$/;
/** Safari's private windows refuse under a name that otherwise stands for trouble which passes. */
const GIVE_UP_MS = 2000;

let root: Promise<Root | null> | undefined;

/**
 * The folder of all that this page keeps; none where the browser keeps nothing for it. Whoever asks waits as long as it
 * can't be opened: taken for none, it would make the app begin anew over a library that is there.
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
        // Over plain http there is none.
        return (await navigator.storage?.getDirectory?.()) ?? null;
      } catch (error) {
        const mayBeLibrary = libraryMark.isSet() || Date.now() - began < GIVE_UP_MS;
        if (mayBeLibrary && !REFUSED.test((error as Error).name)) throw error;
        return null;
      }
    },
    (failure) => tellStorageWaits('files', failure ? 'shut' : null),
    NO_ANSWER_MS,
  );
  if (!found) tellKeepsNothing();
  return found;
}
