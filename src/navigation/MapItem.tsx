import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { Row, Stack } from '../app/kit/layout.tsx';
import { Words } from '../app/kit/Words.tsx';
import { useColors } from '../app/theme.tsx';
import type { Place } from '../base/geodesy.ts';
import { TrackPreview } from '../maps/TrackPreview.tsx';

interface MapItemProps {
  name: string;
  detail: string;
  /** Its line, or its one place; without any there is no map. */
  points?: readonly Place[];
  /** Buttons. */
  children: ReactNode;
}

/** Tells people who listen to screens how many there are. */
export const MapList = ({ children }: { children: ReactNode }) => <Stack role="list">{children}</Stack>;

/** A route or a POI in a list, set off from the one above. */
export function MapItem({ name, detail, points = [], children }: MapItemProps) {
  const colors = useColors();
  const isRoute = points.length > 1;
  return (
    <View role="listitem" aria-label={name} style={[styles.item, { borderTopColor: colors.border }]}>
      {points.length > 0 && (
        <TrackPreview
          points={points}
          height={isRoute ? 120 : 90}
          markerOnly={!isRoute}
          variableHeight={isRoute}
          maxHeight={200}
        />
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
