import type { Clock } from './clock.ts';
import type { OpenDatabase } from './database.ts';
import type { Dialogs } from './dialogs.ts';
import type { Drives } from './drives.ts';
import type { FileDialogs } from './fileDialogs.ts';
import type { Files } from './files.ts';
import type { Http } from './http.ts';
import type { LibraryMark } from './libraryMark.ts';
import type { Links } from './links.ts';
import type { NativeModules } from './nativeModules.ts';
import type { KeyValueStore } from './preferences.ts';
import type { Secrets } from './secrets.ts';
import type { ServerAccess } from './serverAccess.ts';
import type { Surroundings } from './surroundings.ts';

/** Everything the app needs from the phone it runs on. */
export interface Phone {
  preferences: KeyValueStore;
  secrets: Secrets;
  files: Files;
  openDatabase: OpenDatabase;
  http: Http;
  serverAccess: ServerAccess;
  links: Links;
  dialogs: Dialogs;
  fileDialogs: FileDialogs;
  clock: Clock;
  surroundings: Surroundings;
  native: NativeModules;
  /** Null where devices on a cable are found without the person's help, or not at all. */
  drives: Drives | null;
  libraryMark: LibraryMark;
  /** Reloads the app with what is stored by now, on the same screen. */
  restart(): void;
}

let installed: Phone | undefined;

/** Called once by the entry, and by each test. */
export function installPhone(answers: Phone): void {
  installed = answers;
}

export function phone(): Phone {
  if (!installed) throw new Error('No phone is installed');
  return installed;
}

/** State that lives as long as the app. Each test's phone gets a fresh one, so that no test finds what another left. */
export function perPhone<T>(create: () => T): () => T {
  const states = new WeakMap<Phone, { state: T }>();
  return () => {
    const own = states.get(phone()) ?? { state: create() };
    states.set(phone(), own);
    return own.state;
  };
}
