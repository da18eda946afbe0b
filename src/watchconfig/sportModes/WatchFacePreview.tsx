/*
 * Draws a small round preview of a data screen. displayLayoutType first reduces a decoded display
 * to one of six layouts, and WatchFacePreview then hands that layout to Layout, which fills the
 * face with an icon, a graph line or numbered rows. The sizes are fractions of the diameter, so a
 * preview scales as a whole.
 */
import { StyleSheet, Text, View } from 'react-native';
import { Icon } from '../../app/Icon.tsx';
import { useColors } from '../../app/theme.tsx';
import type { DisplayView } from './decode.ts';
import { GraphLine, WatchFace } from './WatchFace.tsx';

export type LayoutType = '1row' | '2rows' | '3rows' | 'graph' | 'map' | 'builtin';

export function displayLayoutType(display: DisplayView): LayoutType {
  const { isBuiltIn, templateName, fields } = display;
  // The built-in check comes first, so the fields and the word GRAPH in the name count only for
  // the user's own screens.
  if (isBuiltIn) return templateName === 'PID_RUNNER_GPS_TEMPLATE_50_MAP_DRAW' ? 'map' : 'builtin';
  if (templateName.includes('GRAPH')) return 'graph';
  if (fields.length === 1) return '1row';
  // No fields, or more than three, also end up as '3rows'.
  return fields.length === 2 ? '2rows' : '3rows';
}

interface WatchFacePreviewProps {
  layoutType: LayoutType;
  selected?: boolean;
  diameter?: number;
}

/** The layout of a data screen, with its fields as numbers on the watch's round face. */
export function WatchFacePreview({ layoutType, selected, diameter = 100 }: WatchFacePreviewProps) {
  return (
    <WatchFace diameter={diameter} selected={selected}>
      <Layout layoutType={layoutType} diameter={diameter} />
    </WatchFace>
  );
}

function Layout({ layoutType, diameter }: Required<Pick<WatchFacePreviewProps, 'layoutType' | 'diameter'>>) {
  const colors = useColors();
  const numeral = [styles.numeral, { color: colors.text }];
  if (layoutType === 'map' || layoutType === 'builtin') {
    const icon = layoutType === 'map' ? 'route' : 'watch';
    return <Icon name={icon} size={diameter * 0.32} color={colors.mutedText} />;
  }
  if (layoutType === 'graph') {
    return (
      <View style={{ alignItems: 'center', gap: diameter * 0.05 }}>
        <GraphLine diameter={diameter} />
        <Text style={[numeral, { fontSize: diameter * 0.14 }]}>1</Text>
      </View>
    );
  }
  // parseInt reads the digit that the layout name begins with: '2rows' gives 2, so the rows 1 and
  // 2 are drawn. A new row layout must begin with its count too.
  return (
    <View style={{ width: diameter * 0.6, gap: diameter * 0.06 }}>
      {['1', '2', '3'].slice(0, Number.parseInt(layoutType, 10)).map((number) => (
        <Text key={number} style={[numeral, { fontSize: diameter * 0.16 }]}>
          {number}
        </Text>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  numeral: { fontWeight: '700', textAlign: 'center' },
});
