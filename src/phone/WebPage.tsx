import { type CSSProperties, type Ref, useEffect, useImperativeHandle, useRef, useState } from 'react';
import { type StyleProp, View, type ViewStyle } from 'react-native';
import { phone } from './phone.ts';
import type { FromFrame, PageCall, ToFrame } from './webPageFrame.ts';
import frameScript from './webPageFrame.ts?page';
import { createPageImages } from './webPageImages.ts';

export interface WebPageHandle {
  /** Calls an operation of the page. A call before the page has loaded is dropped. */
  run(call: PageCall): void;
}

interface WebPageProps {
  ref?: Ref<WebPageHandle>;
  /** The whole page. Another text is another page. */
  html: string;
  /** What the page is, for people who listen to screens; "" hides it from them. */
  label: string;
  /** What the page posts with `window.ReactNativeWebView.postMessage`. */
  onMessage?(text: string): void;
  /** The page's scripts have run. */
  onLoaded?(): void;
  style?: StyleProp<ViewStyle>;
}

/**
 * Shows a page of our own making in a frame that can't reach the app's data. Images whose source is a
 * "file://" path in the caches folder come from there, map tiles through the app; links open outside.
 */
export function WebPage({ html, ref, ...props }: WebPageProps) {
  // Another page gets a frame of its own: a new text in the old one would add a step to go back to.
  const [frame, setFrame] = useState({ html, id: 0 });
  if (frame.html !== html) setFrame({ html, id: frame.id + 1 });
  return <Frame key={frame.id} ref={ref} html={html} {...props} />;
}

function Frame({ html, label, onMessage, onLoaded, style, ref }: WebPageProps) {
  const element = useRef<HTMLIFrameElement>(null);
  const isLoaded = useRef(false);
  const [secret] = useState(() => Math.random().toString(36).slice(2));
  const [source] = useState(() => withFrameScript(html, secret));
  const handlers = useRef({ onMessage, onLoaded });
  handlers.current = { onMessage, onLoaded };

  useImperativeHandle(ref, () => ({
    run(call) {
      if (isLoaded.current) tell(element.current, call);
    },
  }));
  useEffect(() => {
    const images = createPageImages((image, content) =>
      tell(element.current, { image, content }, content ? [content] : []),
    );
    const receive = ({ source, data }: MessageEvent<FromFrame>) => {
      // A page that found its way elsewhere doesn't know the secret.
      if (!source || source !== element.current?.contentWindow || data?.secret !== secret) return;
      if ('message' in data) {
        // A page that speaks can listen.
        isLoaded.current = true;
        handlers.current.onMessage?.(data.message);
      } else if ('open' in data)
        phone()
          .links.open(data.open)
          .catch(() => {});
      else if ('image' in data) images.get(data.image);
      else if ('dropped' in data) images.drop(data.dropped);
      else if ('escape' in data) pressEscape(element.current);
      else {
        isLoaded.current = true;
        handlers.current.onLoaded?.();
      }
    };
    addEventListener('message', receive);
    return () => {
      removeEventListener('message', receive);
      images.dropAll();
    };
  }, [secret]);

  return (
    <View style={style}>
      <iframe
        ref={element}
        title={label || undefined}
        aria-hidden={label ? undefined : true}
        tabIndex={label ? undefined : -1}
        sandbox="allow-scripts"
        srcDoc={source}
        style={frameStyle}
      />
    </View>
  );
}

// With another colour scheme than its page, a frame loses its transparency.
const frameStyle: CSSProperties = {
  width: '100%',
  height: '100%',
  border: 0,
  display: 'block',
  colorScheme: 'light',
};

/** Our script has to run before any other of the page. */
function withFrameScript(html: string, secret: string): string {
  const script = `<script>window.frameSecret=${JSON.stringify(secret)};${frameScript}</script>`;
  const start = /<head[^>]*>|<html[^>]*>|<!doctype[^>]*>/gi;
  let at = 0;
  for (const match of html.slice(0, 2000).matchAll(start)) {
    at = match.index + match[0].length;
    if (match[0].toLowerCase().startsWith('<head')) break;
  }
  return html.slice(0, at) + script + html.slice(at);
}

const tell = (frame: HTMLIFrameElement | null, message: ToFrame, transfer: Transferable[] = []) =>
  frame?.contentWindow?.postMessage(message, '*', transfer);

function pressEscape(frame: HTMLIFrameElement | null): void {
  frame?.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }));
}
