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
  /** The whole page. Another text is another page. */
  html: string;
  /** What the page is, for people who listen to screens; "" hides it from them. */
  label: string;
  style?: StyleProp<ViewStyle>;
}

/**
 * Shows a page of our own making in a frame that can't reach the app's data. Images whose source is a
 * "file://" path in the caches folder come from there, map tiles through the app; links open outside.
 */
export function WebPage({ html, label, onMessage, onLoaded, style, ref }: WebPageProps) {
  const host = useRef<HTMLDivElement>(null);
  const frame = useRef<PageFrame>(null);
  const handlers = useRef({ onMessage, onLoaded });
  handlers.current = { onMessage, onLoaded };

  useImperativeHandle(ref, () => ({ run: (call) => frame.current?.run(call) }));
  // Another page gets a frame of its own: a new text in the old one would add a step to go back to.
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
