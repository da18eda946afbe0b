/*
 * Puts together the services that the app gets in a browser. Most come ready from their own
 * modules; the clock and the surroundings are built here from timers, media queries and window
 * events. One `files` object serves both the app and the file dialogs, and the drives and the
 * clock are shared with the native modules in the same way. Whoever subscribes or sets a timer
 * gets a function that ends it.
 */
import type { Clock } from '../clock.ts';
import { filesOver } from '../fileStore.ts';
import type { NativeModules, NativeModuleTable } from '../nativeModules.ts';
import type { Phone } from '../phone.ts';
import type { Surroundings } from '../surroundings.ts';
import { browserDatabase } from './database.ts';
import { deviceDrives } from './deviceDrives.ts';
import { browserDialogs } from './dialogs.ts';
import { browserFileDialogs } from './fileDialogs.ts';
import { browserHttp } from './http.ts';
import { libraryMark } from './libraryMark.ts';
import { browserLinks } from './links.ts';
import { browserPreferences } from './preferences.ts';
import { browserFiles } from './privateFiles.ts';
import { privateRoot } from './privateRoot.ts';
import { withRealDevices } from './realDevices.ts';
import { browserSecrets } from './secrets.ts';
import { serverAccess } from './serverAccess.ts';
import { settlePhoneTexts } from './texts.ts';

/** The phone's services as a browser can provide them. */
export function browserPhone(modules: Partial<NativeModuleTable>): Phone {
  settlePhoneTexts(locales());
  // HTTP and files need each other, so this passes a function instead of the value. Calling it
  // before the next line has finished would throw, as `files` isn't set yet.
  const http = browserHttp(() => files);
  const files = filesOver(browserFiles(), http);
  const drives = deviceDrives();
  const all = withRealDevices(modules, drives, clock);
  const native: NativeModules = { get: (name) => all[name] };
  return {
    preferences: browserPreferences(),
    secrets: browserSecrets(),
    files,
    openDatabase: browserDatabase(),
    http,
    serverAccess,
    links: browserLinks(),
    dialogs: browserDialogs,
    fileDialogs: browserFileDialogs(files),
    clock,
    surroundings: surroundings(),
    native,
    drives,
    libraryMark,
    async restart() {
      // A reload would lose what is only in memory.
      if (await privateRoot()) location.reload();
    },
  };
}

/** The browser fires longer timers immediately. */
const LONGEST_MS = 2 ** 31 - 1;

const clock: Clock = {
  now: () => Date.now(),
  after(ms, action) {
    // 30 days are 2,592,000,000 ms and get cut to 2,147,483,647, so the action runs after almost
    // 25 days.
    const timer = setTimeout(action, Math.min(ms, LONGEST_MS));
    return () => clearTimeout(timer);
  },
  every(ms, action) {
    const timer = setInterval(action, Math.min(ms, LONGEST_MS));
    return () => clearInterval(timer);
  },
};

/**
 * Read anew at each call. Both entries may be the same.
 */
const locales = () => [Intl.DateTimeFormat().resolvedOptions().locale, navigator.language];

function surroundings(): Surroundings {
  const dark = matchMedia('(prefers-color-scheme: dark)');
  const colorScheme = () => (dark.matches ? 'dark' : 'light');
  return {
    locales,
    colorScheme,
    onColorScheme(listener) {
      // Kept in a constant because removing a listener needs the very function that was added.
      const changed = () => listener(colorScheme());
      dark.addEventListener('change', changed);
      return () => dark.removeEventListener('change', changed);
    },
    onOnline(listener) {
      addEventListener('online', listener);
      return () => removeEventListener('online', listener);
    },
  };
}
