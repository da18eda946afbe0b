import { type Ref, useImperativeHandle, useLayoutEffect, useRef } from 'react';
import { type StyleProp, View, type ViewStyle } from 'react-native';
import { openPageFrame, type PageFrame, type PageListener } from './pageFrames.ts';
import type { PageCall } from './webPageFrame.ts';

export interface WebPageHandle {
  /** Calls an operation of the page. A call before the page has loaded is dropped. */
  run(call: PageCall): void;
}

interface WebPageProps extends PageListener {
  ref?: Ref<WebPageHandle>;
  /** The whole page. A new text makes a new page. */
  html: string;
  /** What the page is, for screen readers; "" hides it from them. */
  label: string;
  style?: StyleProp<ViewStyle>;
}

/**
 * Shows a page that the app has built, in a frame that can't reach the app's data. Images with a "file://" path in the
 * caches folder are read from there, and map tiles are fetched by the app. Links open outside.
 */
export function WebPage({ html, label, onMessage, onLoaded, style, ref }: WebPageProps) {
  const host = useRef<HTMLDivElement>(null);
  const frame = useRef<PageFrame>(null);
  const handlers = useRef({ onMessage, onLoaded });
  handlers.current = { onMessage, onLoaded };

  useImperativeHandle(ref, () => ({ run: (call) => frame.current?.run(call) }));
  // Each page gets a new frame: a new text in the old frame would add a step to the browser's history.
  useLayoutEffect(() => {
    const opened = openPageFrame(html, host.current!);
    frame.current = opened;
    opened.listen({
      onMessage: (text) => handlers.current.onMessage?.(text),
      onLoaded: () => handlers.current.onLoaded?.(),
    });
    return () => {
      frame.current = null;
      opened.close();
    };
  }, [html]);
  useLayoutEffect(() => {
    const { element } = frame.current!;
    element.title = label;
    element.ariaHidden = label ? null : 'true';
    if (label) element.removeAttribute('tabindex');
    else element.tabIndex = -1;
  });

  return (
    <View style={style}>
      <div ref={host} style={{ width: '100%', height: '100%' }} />
    </View>
  );
}
