import type { LibraryMark } from '../libraryMark.ts';
import { keepsNothing } from './storageTrouble.ts';

/**
 * Other servers on this computer share its cookies, but not its storage, and so do http and https. The server knows the
 * names too.
 */
const NAME = `${location.protocol === 'https:' ? 'secureLibrary' : 'library'}${location.port}`;
const YEAR_S = 365 * 24 * 3600;

const write = (value: string, seconds: number) => {
  // biome-ignore lint/suspicious/noDocumentCookie: the way with a promise isn't there in all browsers, nor over plain http
  document.cookie = `${NAME}=${value}; Path=/; SameSite=Strict; Max-Age=${seconds}`;
};

export const libraryMark: LibraryMark = {
  // A library that the browser doesn't show to this page is not gone.
  isSet: () => !keepsNothing && document.cookie.split('; ').includes(`${NAME}=1`),
  set() {
    // What is only in memory is gone with the page, and nobody need look for it.
    if (keepsNothing || this.isSet()) return;
    write('1', YEAR_S);
    // Safari lets a page's own cookies last no longer than its storage. The server's last, and it gives this one again.
    fetch('/', { method: 'HEAD' }).catch(() => {});
  },
  clear: () => write('', 0),
};
