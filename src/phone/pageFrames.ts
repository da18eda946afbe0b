import { phone } from './phone.ts';
import type { FromFrame, PageCall, ToFrame } from './webPageFrame.ts';
import frameScript from './webPageFrame.ts?page';
import { createPageImages } from './webPageImages.ts';

/** What a page reports to the app. */
export interface PageListener {
  /** Called when the page's scripts have run. */
  onLoaded?(): void;
  /** Called with each text that the page posts with `window.ReactNativeWebView.postMessage`. */
  onMessage?(text: string): void;
}

/** A page in a frame that can't reach the app's data. */
export interface PageFrame {
  element: HTMLIFrameElement;
  /** Calls an operation of the page. A call before the page has loaded is dropped. */
  run(call: PageCall): void;
  /** Sets the listener, and passes on at once what the page has reported so far. */
  listen(listener: PageListener): void;
  close(): void;
}

/** The frame starts to load when its element is added to the document. */
function createPageFrame(html: string): PageFrame {
  const secret = Math.random().toString(36).slice(2);
  const element = document.createElement('iframe');
  element.setAttribute('sandbox', 'allow-scripts');
  element.srcdoc = withFrameScript(html, secret);
  // A frame whose colour scheme differs from its page's loses its transparency.
  Object.assign(element.style, {
    width: '100%',
    height: '100%',
    border: 0,
    display: 'block',
    colorScheme: 'light',
  });

  let isLoaded = false;
  let listener: PageListener | null = null;
  const early: ((listener: PageListener) => void)[] = [];
  const report = (call: (listener: PageListener) => void) => (listener ? call(listener) : early.push(call));
  const send = (message: ToFrame, transfer: Transferable[] = []) =>
    element.contentWindow?.postMessage(message, '*', transfer);
  const images = createPageImages((image, content) => send({ image, content }, content ? [content] : []));

  const receive = ({ source, data }: MessageEvent<FromFrame>) => {
    // If the frame has navigated to another page, that one doesn't know the secret.
    if (!source || source !== element.contentWindow || data?.secret !== secret) return;
    if ('message' in data) {
      // A page that sends messages can receive them too.
      isLoaded = true;
      report(({ onMessage }) => onMessage?.(data.message));
    } else if ('open' in data)
      phone()
        .links.open(data.open)
        .catch(() => {});
    else if ('image' in data) images.get(data.image);
    else if ('dropped' in data) images.drop(data.dropped);
    else if ('escape' in data)
      element.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }));
    else {
      isLoaded = true;
      report(({ onLoaded }) => onLoaded?.());
    }
  };
  addEventListener('message', receive);

  return {
    element,
    run(call) {
      if (isLoaded) send(call);
    },
    listen(next) {
      listener = next;
      for (const call of early.splice(0)) call(next);
    },
    close() {
      removeEventListener('message', receive);
      images.dropAll();
      element.remove();
    },
  };
}

/** Inserts our script so that it runs before any other script of the page. */
function withFrameScript(html: string, secret: string): string {
  const script = `<script>window.frameSecret=${JSON.stringify(secret)};window.speaksFrench=${Boolean(globalThis.speaksFrench)};${frameScript}</script>`;
  const start = /<head[^>]*>|<html[^>]*>|<!doctype[^>]*>/gi;
  let at = 0;
  for (const match of html.slice(0, 2000).matchAll(start)) {
    at = match.index + match[0].length;
    if (match[0].toLowerCase().startsWith('<head')) break;
  }
  return html.slice(0, at) + script + html.slice(at);
}

/** `moveBefore` moves an element without reloading what it contains. Not every browser has it. */
type MovingElement = HTMLElement & { moveBefore?(node: Node, before: Node | null): void };

let ready: { html: string; frame: PageFrame } | null = null;

/** Loads a page out of sight, so that it appears at once when it is opened. Keeps only one. */
export function prepareWebPage(html: string): void {
  if (ready?.html === html || !('moveBefore' in Element.prototype)) return;
  ready?.frame.close();
  const frame = createPageFrame(html);
  const { element } = frame;
  Object.assign(element.style, { position: 'fixed', top: 0, left: '-100vw', visibility: 'hidden' });
  element.ariaHidden = 'true';
  element.tabIndex = -1;
  document.body.append(element);
  ready = { html, frame };
}

/** Opens a page in `host`: the prepared one if it is the same, or else a new one. */
export function openPageFrame(html: string, host: MovingElement): PageFrame {
  if (ready?.html === html && host.moveBefore) {
    const { frame } = ready;
    ready = null;
    const { element } = frame;
    host.moveBefore(element, null);
    Object.assign(element.style, { position: '', left: '', visibility: '' });
    element.ariaHidden = null;
    element.removeAttribute('tabindex');
    return frame;
  }
  const frame = createPageFrame(html);
  host.append(frame.element);
  return frame;
}
