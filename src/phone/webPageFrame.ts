/** Runs first in each web page. Connects the page with the app, loads its images and opens its links outside. */

type PageReport =
  | { message: string }
  | { loaded: true }
  | { open: string }
  | { image: string }
  | { dropped: string }
  | { escape: true };
export type FromFrame = PageReport & { secret: string };
export type ToFrame = PageCall | { image: string; content: ArrayBuffer | null };

/** Calls `window[owner][operation]`, which may not exist yet. */
export interface PageCall {
  owner: string;
  operation: string;
  /** Anything that can be cloned. Typed arrays are by far the fastest. */
  values: unknown[];
}

declare global {
  interface Window {
    frameSecret?: string;
  }
}

const secret = window.frameSecret ?? '';
delete window.frameSecret;

const report = (message: PageReport) => parent.postMessage({ secret, ...message }, '*');

Object.assign(window, {
  ReactNativeWebView: { postMessage: (text: unknown) => report({ message: String(text) }) },
});

/** Images that are waiting for their content from the app, by address. */
const waiting = new Map<string, Set<HTMLImageElement>>();
const source = Object.getOwnPropertyDescriptor(HTMLImageElement.prototype, 'src')!;

Object.defineProperty(HTMLImageElement.prototype, 'src', {
  ...source,
  set(this: HTMLImageElement, address: string) {
    stopWaiting(this);
    if (!/^(file|https?):/.test(address)) {
      source.set?.call(this, address);
      return;
    }
    const images = waiting.get(address);
    if (images) images.add(this);
    else {
      waiting.set(address, new Set([this]));
      report({ image: address });
    }
  },
});

function stopWaiting(image: HTMLImageElement): void {
  for (const [address, images] of waiting) {
    if (!images.delete(image) || images.size) continue;
    waiting.delete(address);
    report({ dropped: address });
  }
}

function receiveImage(address: string, content: ArrayBuffer | null): void {
  const images = waiting.get(address) ?? [];
  waiting.delete(address);
  for (const image of images) {
    if (!content) {
      if (address.startsWith('file:')) image.dispatchEvent(new Event('error'));
      else source.set?.call(image, address);
      continue;
    }
    const url = URL.createObjectURL(new Blob([content]));
    const forget = () => URL.revokeObjectURL(url);
    image.addEventListener('load', forget, { once: true });
    image.addEventListener('error', forget, { once: true });
    source.set?.call(image, url);
  }
}

function call({ owner, operation, values }: PageCall): void {
  const owners = window as unknown as Record<string, Record<string, (...values: unknown[]) => void>>;
  owners[owner]?.[operation]?.(...values);
}

addEventListener('message', ({ source: from, data }: MessageEvent<ToFrame>) => {
  if (from !== parent) return;
  if ('image' in data) receiveImage(data.image, data.content);
  else call(data);
});
// The page's scripts have run by now. The "load" event would also wait for every map tile.
addEventListener('DOMContentLoaded', () => setTimeout(() => report({ loaded: true })));
addEventListener('keydown', (event) => {
  if (event.key === 'Escape' && !event.defaultPrevented) report({ escape: true });
});
addEventListener(
  'click',
  (event) => {
    const link = event.target instanceof Element ? event.target.closest('a[href]') : null;
    const address = link?.getAttribute('href') ?? '';
    if (!/^(https?|mailto):/i.test(address)) return;
    event.preventDefault();
    report({ open: address });
  },
  true,
);
