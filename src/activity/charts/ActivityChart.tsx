import { useEffect, useRef, useState } from 'react';
import { StyleSheet } from 'react-native';
import { either } from '../../base/language.ts';
import { recordIn } from '../../phone/answers.ts';
import { pageCall } from '../../phone/pageMessages.ts';
import { WebPage, type WebPageHandle } from '../../phone/WebPage.tsx';
import { buildActivityChartHtml } from './chartHtml.ts';
import type { ChartPageData } from './chartPageData.ts';
import type { Zoom } from './pointing.ts';

interface ActivityChartProps {
  /** Everything that the page draws except the zoom. Each new object is sent as a whole. */
  data: Partial<ChartPageData>;
  zoom: Zoom;
  height: number;
  onHeight(height: number): void;
  onHover(point: number): void;
  onZoom(zoom: Zoom): void;
  onFocus(channelId: string): void;
}

const html = buildActivityChartHtml();

/** The zoomable chart, in a separate web page that can redraw without the app. */
export function ActivityChart({ data, zoom, height, ...handlers }: ActivityChartProps) {
  const page = useRef<WebPageHandle>(null);
  const [isReady, setReady] = useState(false);
  /** The zoom that the page already shows. Zooms made on the page aren't sent back to it. */
  const shownZoom = useRef<Zoom>(null);
  const latestZoom = useRef(zoom);
  latestZoom.current = zoom;

  useEffect(() => {
    if (!isReady) return;
    shownZoom.current = latestZoom.current;
    page.current?.run(pageCall('ChartPage', 'setData', { ...data, zoom: latestZoom.current }));
  }, [isReady, data]);
  useEffect(() => {
    if (!isReady || zoom === shownZoom.current) return;
    shownZoom.current = zoom;
    page.current?.run(pageCall('ChartPage', 'setState', { zoom }));
  }, [isReady, zoom]);

  const receive = (text: string) => {
    const message = recordIn(text);
    switch (message.type) {
      case 'ready':
        setReady(true);
        return;
      case 'height': {
        const needed = Number(message.h) + 4;
        if (needed !== height) handlers.onHeight(needed);
        return;
      }
      case 'hover':
        handlers.onHover(Number(message.idx));
        return;
      case 'zoom':
        shownZoom.current = message.range as Zoom;
        handlers.onZoom(shownZoom.current);
        return;
      case 'focus':
        handlers.onFocus(String(message.id));
    }
  };
  return (
    <WebPage
      ref={page}
      html={html}
      label={either('Chart', 'Graphique')}
      onMessage={receive}
      style={[styles.chart, { height }]}
    />
  );
}

const styles = StyleSheet.create({
  // The plot has enough margins of its own.
  chart: { marginLeft: -14, marginRight: -10 },
});
