/** Runs first in each web page: its way to the app, files for its images, and links that open outside. */

type Told = { message: string } | { loaded: true } | { open: string } | { file: string } | { escape: true };
export type FromFrame = Told & { secret: string };
export type ToFrame = { run: string } | { file: string; content: ArrayBuffer | null };

declare global {
  interface Window {
    frameSecret?: string;
  }
}

const FILE = 'file://';
const secret = window.frameSecret ?? '';
delete window.frameSecret;

const tell = (message: Told) => parent.postMessage({ secret, ...message }, '*');

Object.assign(window, {
  ReactNativeWebView: { postMessage: (text: unknown) => tell({ message: String(text) }) },
});

/** Images that wait for a file, by its path. */
const waiting = new Map<string, HTMLImageElement[]>();
const source = Object.getOwnPropertyDescriptor(HTMLImageElement.prototype, 'src')!;

Object.defineProperty(HTMLImageElement.prototype, 'src', {
  ...source,
  set(this: HTMLImageElement, address: string) {
    if (!String(address).startsWith(FILE)) {
      source.set?.call(this, address);
      return;
    }
    const path = address.slice(FILE.length);
    const images = waiting.get(path);
    if (images) images.push(this);
    else {
      waiting.set(path, [this]);
      tell({ file: path });
    }
  },
});

function receiveFile(path: string, content: ArrayBuffer | null): void {
  const images = waiting.get(path) ?? [];
  waiting.delete(path);
  for (const image of images) {
    if (!content) {
      image.dispatchEvent(new Event('error'));
      continue;
    }
    const address = URL.createObjectURL(new Blob([content]));
    const forget = () => URL.revokeObjectURL(address);
    image.addEventListener('load', forget, { once: true });
    image.addEventListener('error', forget, { once: true });
    source.set?.call(image, address);
  }
}

addEventListener('message', ({ source: from, data }: MessageEvent<ToFrame>) => {
  if (from !== parent) return;
  // Running what the app sends is this channel's purpose; `Function` runs it among the page's globals.
  if ('run' in data) new Function(data.run)();
  else receiveFile(data.file, data.content);
});
// By now the page's scripts have run. The "load" event would wait for every map tile too.
addEventListener('DOMContentLoaded', () => setTimeout(() => tell({ loaded: true })));
addEventListener('keydown', (event) => {
  if (event.key === 'Escape' && !event.defaultPrevented) tell({ escape: true });
});
addEventListener(
  'click',
  (event) => {
    const link = event.target instanceof Element ? event.target.closest('a[href]') : null;
    const address = link?.getAttribute('href') ?? '';
    if (!/^(https?|mailto):/i.test(address)) return;
    event.preventDefault();
    tell({ open: address });
  },
  true,
);
