/*
 * Builds a phone out of services that keep their state in memory, hands it to `installPhone` and
 * returns the same object, so that a test can steer what the app sees. Stores, listeners and
 * counters live in closures or on the object itself and are made anew by `installTestPhone`. Links
 * and the colour scheme keep sets of listeners, which the test triggers through `arrive` and
 * `setColorScheme`. HTTP and files depend on each other, which fixes the order in which they are
 * built.
 */
import { createStore } from '../../base/store.ts';
import type { OpenDatabase } from '../database.ts';
import { filesOver } from '../fileStore.ts';
import type { Files } from '../files.ts';
import type { LibraryMark } from '../libraryMark.ts';
import type { Links } from '../links.ts';
import { memoryFiles } from '../memoryFiles.ts';
import type { NativeModules, NativeModuleTable } from '../nativeModules.ts';
import { installPhone, type Phone } from '../phone.ts';
import type { KeyValueStore } from '../preferences.ts';
import { type Secrets, secretsInMemory } from '../secrets.ts';
import type { ColorScheme, Surroundings } from '../surroundings.ts';
import { type Faulty, faulty } from './faults.ts';
import { type TestClock, testClock } from './testClock.ts';
import { testDatabases } from './testDatabase.ts';
import { type TestDialogs, type TestFileDialogs, testDialogs, testFileDialogs } from './testDialogs.ts';
import { type TestHttp, testHttp } from './testHttp.ts';

export interface TestLinks extends Links {
  /** Delivers a link while the app runs. */
  arrive(link: string): void;
  /** Addresses opened outside, in order. */
  opened: string[];
}

export interface TestSurroundings extends Surroundings {
  setColorScheme(scheme: ColorScheme | null): void;
}

/**
 * A complete phone in memory. Services with `fail` reject while it is set: `phone.preferences.fail = true`, or
 * `phone.files.fail = (operation, path) => operation === 'writeText'`.
 */
export interface TestPhone extends Phone {
  preferences: KeyValueStore & Faulty;
  secrets: Secrets & Faulty;
  files: Files & Faulty;
  openDatabase: OpenDatabase & Faulty;
  http: TestHttp;
  links: TestLinks;
  dialogs: TestDialogs;
  fileDialogs: TestFileDialogs;
  clock: TestClock;
  surroundings: TestSurroundings;
  /** How often the app asked to be restarted. */
  restarts: number;
  /** Modules can be added and removed at any time. */
  native: NativeModules & { modules: Partial<NativeModuleTable> };
}

export interface TestPhoneOptions {
  /** Milliseconds; by default noon on 15 June 2026, local time. */
  now?: number;
  launchLink?: string;
  /** The device's language; English by default. */
  locales?: (string | null | undefined)[];
  colorScheme?: ColorScheme | null;
  native?: Partial<NativeModuleTable>;
}

/** Installs a fresh phone for one test, and returns it. */
export function installTestPhone(options: TestPhoneOptions = {}): TestPhone {
  // `phone` is declared further down, so it is read through a function, which runs only when a
  // request is sent. Reading it here directly would throw. Form parts are thus read from the
  // phone's own files, including any fault set on them.
  const http = testHttp(() => phone.files);
  // One object serves both `phone.files` and the file dialogs, so a fault set on it affects both.
  const files = faulty(filesOver(memoryFiles(), http));
  const phone: TestPhone = {
    preferences: faulty(memoryPreferences()),
    secrets: faulty(secretsInMemory()),
    files,
    openDatabase: testDatabases(),
    http,
    serverAccess: { state: createStore({ lacksKey: false }), enterKey: async () => {} },
    links: testLinks(options.launchLink),
    dialogs: testDialogs(),
    fileDialogs: testFileDialogs(files),
    // Noon in local time, so that it is the same day in every time zone.
    clock: testClock(options.now ?? new Date(2026, 5, 15, 12).getTime()),
    surroundings: testSurroundings(options),
    native: testModules(options.native),
    drives: null,
    libraryMark: testMark(),
    restart: () => void phone.restarts++,
    restarts: 0,
  };
  installPhone(phone);
  return phone;
}

function testMark(): LibraryMark {
  let isSet = false;
  return {
    isSet: () => isSet,
    set: () => {
      isSet = true;
    },
    clear: () => {
      isSet = false;
    },
  };
}

function memoryPreferences(): KeyValueStore {
  const texts = new Map<string, string>();
  return {
    keys: async () => [...texts.keys()],
    // A `Map` gives undefined for an unknown key, which becomes null here. A stored empty text
    // stays as it is.
    getItem: async (key) => texts.get(key) ?? null,
    setItem: async (key, value) => void texts.set(key, value),
    removeItem: async (key) => void texts.delete(key),
  };
}

function testLinks(launchLink: string | null = null): TestLinks {
  const listeners = new Set<(link: string) => void>();
  const links: TestLinks = {
    opened: [],
    launchLink: async () => launchLink,
    onLink(listener) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
    signInReturn: (name) => `https://app.test/oauth/${name}`,
    async open(address) {
      links.opened.push(address);
    },
    arrive: (link) => {
      // Goes through a copy, so listeners that come or go during the round don't change who is
      // called. A link that arrives before anyone listens is not kept for later.
      for (const listener of [...listeners]) listener(link);
    },
  };
  return links;
}

function testSurroundings({
  locales = ['en-GB'],
  colorScheme = 'light',
}: TestPhoneOptions): TestSurroundings {
  // The default applies only where the option is left out: an explicit null stays null.
  let scheme = colorScheme;
  const listeners = new Set<(scheme: ColorScheme | null) => void>();
  return {
    locales: () => locales,
    colorScheme: () => scheme,
    onColorScheme(listener) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
    // Never calls its listener, so there is nothing to unsubscribe.
    onOnline: () => () => {},
    setColorScheme(next) {
      // Set before the listeners run, so that one that asks `colorScheme()` gets the new value.
      scheme = next;
      for (const listener of [...listeners]) listener(next);
    },
  };
}

const testModules = (modules: Partial<NativeModuleTable> = {}): TestPhone['native'] => ({
  modules,
  // Looks the module up at each call, so changes to `modules` take effect at once. An absent
  // module gives undefined.
  get: (name) => modules[name],
});
