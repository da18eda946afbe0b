import { phone } from './phone.ts';
import { isTileAddress } from './serviceAddresses.ts';

const FILE = 'file://';

/**
 * Fetches images for a web page and passes them to `answer`. The content is null for an image that doesn't exist, and
 * for one that the page has to fetch itself.
 */
export function createPageImages(answer: (address: string, content: ArrayBuffer | null) => void) {
  const underWay = new Map<string, AbortController>();
  return {
    async get(address: string): Promise<void> {
      const stop = new AbortController();
      underWay.set(address, stop);
      const content = address.startsWith(FILE)
        ? await readImage(address.slice(FILE.length))
        : await fetchTile(address, stop.signal);
      if (stop.signal.aborted) return;
      underWay.delete(address);
      answer(address, content);
    },
    /** For an image that is no longer needed. */
    drop(address: string): void {
      underWay.get(address)?.abort();
      underWay.delete(address);
    },
    dropAll(): void {
      for (const stop of underWay.values()) stop.abort();
      underWay.clear();
    },
  };
}

async function readImage(path: string): Promise<ArrayBuffer | null> {
  const { files } = phone();
  const isOurs = path.startsWith(`${files.caches}/`) && !path.split('/').includes('..');
  const bytes = isOurs ? await files.readBytes(path).catch(() => null) : null;
  return bytes?.slice().buffer ?? null;
}

/**
 * The app fetches the tiles because a frame without an origin sends no referrer, which tile servers refuse, and caches
 * nothing.
 */
const fetchTile = (address: string, signal: AbortSignal): Promise<ArrayBuffer | null> =>
  ask(address, { signal }).then((content) => content ?? oldTile(address, signal));

/** An outdated tile is better than none, and the browser may still have one. */
export const oldTile = (address: string, signal?: AbortSignal): Promise<ArrayBuffer | null> =>
  ask(address, { signal, cache: 'force-cache' });

async function ask(address: string, options: RequestInit): Promise<ArrayBuffer | null> {
  if (!isTileAddress(address)) return null;
  return fetch(address, { credentials: 'omit', ...options })
    .then((response) => response.arrayBuffer())
    .catch(() => null);
}
