import type { LibraryMark } from '../libraryMark.ts';
import { keepsNothing } from './storageTrouble.ts';

/**
 * The cookie's name. Other servers on this computer share its cookies but not its storage, and so do http and https.
 * The server knows these names too.
 */
const NAME = `${location.protocol === 'https:' ? 'secureLibrary' : 'library'}${location.port}`;
const YEAR_S = 365 * 24 * 3600;

const write = (value: string, seconds: number) => {
  // biome-ignore lint/suspicious/noDocumentCookie: the cookie store is missing in some browsers, and over plain http
  document.cookie = `${NAME}=${value}; Path=/; SameSite=Strict; Max-Age=${seconds}`;
};

export const libraryMark: LibraryMark = {
  // If the browser hides the library from this page, it isn't gone.
  isSet: () => !keepsNothing && document.cookie.split('; ').includes(`${NAME}=1`),
  set() {
    // A library in memory is gone when the page closes, and nobody will miss it.
    if (keepsNothing || this.isSet()) return;
    write('1', YEAR_S);
    // Safari deletes a page's own cookies as early as its storage. After this request, the server sets the cookie too,
    // and that one lasts.
    fetch('/', { method: 'HEAD' }).catch(() => {});
  },
  clear: () => write('', 0),
};
