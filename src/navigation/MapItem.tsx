import { type ReactNode, startTransition, useDeferredValue, useEffect, useState } from 'react';
import { StyleSheet, View, type ViewStyle } from 'react-native';
import { Row, Stack } from '../app/kit/layout.tsx';
import { Words } from '../app/kit/Words.tsx';
import { useColors } from '../app/theme.tsx';
import type { Place } from '../base/geodesy.ts';
import { TrackPreview } from '../maps/TrackPreview.tsx';

interface MapItemProps {
  name: string;
  detail: string;
  /** A route's line or a single place. Without points, no map is shown. */
  points?: readonly Place[];
  /** Buttons. */
  children: ReactNode;
}

/** More items than fit on a screen. */
const AT_ONCE = 25;

/**
 * A list role tells people with screen readers how many items there are. Hundreds of items are added in small steps,
 * so that the screen keeps responding.
 */
export function MapList({ children }: { children: ReactNode[] }) {
  const [count, setCount] = useState(AT_ONCE);
  const items = useDeferredValue(children);
  useEffect(() => {
    if (count < items.length) startTransition(() => setCount(count + AT_ONCE));
  }, [count, items.length]);
  return <Stack role="list">{items.slice(0, count)}</Stack>;
}

const PLACE_HEIGHT = 90;
const ROUTE_HEIGHT = { least: 120, most: 200 };

/**
 * The browser draws a map only when it comes near the screen, and reserves `height` for it until then. Texts and
 * buttons must always be drawn, since screen readers miss what isn't.
 */
const whenNear = (height: number) =>
  ({ contentVisibility: 'auto', containIntrinsicHeight: `auto ${height}px` }) as ViewStyle;

/** A route or a POI in a list, set off from the one above. */
export function MapItem({ name, detail, points = [], children }: MapItemProps) {
  const colors = useColors();
  const isRoute = points.length > 1;
  return (
    <View role="listitem" aria-label={name} style={[styles.item, { borderTopColor: colors.border }]}>
      {points.length > 0 && (
        <View style={whenNear(isRoute ? ROUTE_HEIGHT.most : PLACE_HEIGHT)}>
          <TrackPreview
            points={points}
            height={isRoute ? ROUTE_HEIGHT.least : PLACE_HEIGHT}
            markerOnly={!isRoute}
            variableHeight={isRoute}
            maxHeight={ROUTE_HEIGHT.most}
          />
        </View>
      )}
      <Row spread>
        <Stack gap={2} style={styles.texts}>
          <Words as="strong" lines={2}>
            {name}
          </Words>
          <Words as="small" tone="muted" tabular>
            {detail}
          </Words>
        </Stack>
        <Row style={styles.buttons}>{children}</Row>
      </Row>
    </View>
  );
}

const styles = StyleSheet.create({
  item: { gap: 8, paddingTop: 12, borderTopWidth: 1 },
  texts: { flexGrow: 1, flexShrink: 1, flexBasis: 160 },
  buttons: { maxWidth: '100%' },
});
