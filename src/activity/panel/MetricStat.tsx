/*
 * Draws a figure with its label, unit and optional explanation. Whether the tile has an info text
 * decides everything interactive: the icon, the button role and whether a tap does anything. The
 * label and the alert are exported separately, so that other layouts can combine them in their own
 * pressable.
 */
import { Pressable, StyleSheet, Text, type TextStyle, View } from 'react-native';
import { Icon } from '../../app/Icon.tsx';
import { TouchArea } from '../../app/kit/TouchArea.tsx';
import { textSize, useColors } from '../../app/theme.tsx';
import { showAlert } from '../../phone/dialogs.ts';
import type { MetricTile } from '../figures/metrics.ts';

/**
 * Does not check that info is filled; callers disable their pressable when it is empty.
 */
export const explainMetric = ({ label, info }: MetricTile) => showAlert(label, info);

/** The name of a figure. An icon after it shows that there is an explanation. */
export function MetricLabel({ tile: { label, info }, style }: { tile: MetricTile; style?: TextStyle }) {
  const { mutedText } = useColors();
  // The muted colour comes last, so a style passed in can change the size of the label but not its
  // colour.
  return (
    <View style={styles.labelled}>
      <Text numberOfLines={2} style={[styles.label, style, { color: mutedText }]}>
        {label}
        {/* Reserves space for the icon, which is drawn because many fonts lack the character. */}
        {!!info && <Text style={styles.unseen}>{'  ⓘ'}</Text>}
      </Text>
      {!!info && <Icon name="info" size={13} color={mutedText} />}
    </View>
  );
}

/** One figure. A tap explains it, if there is an explanation. */
export function MetricStat({ tile, big = false }: { tile: MetricTile; big?: boolean }) {
  const colors = useColors();
  const { value, unit, info } = tile;
  // Without an explanation the figure is neither pressable nor announced as a button. Only the
  // small variant adds a TouchArea.
  return (
    <Pressable
      role={info ? 'button' : undefined}
      disabled={!info}
      onPress={() => explainMetric(tile)}
      style={big ? [styles.big, { backgroundColor: colors.card, borderColor: colors.border }] : styles.stat}
    >
      {!!info && !big && <TouchArea y={4} />}
      <MetricLabel tile={tile} />
      <Text numberOfLines={1} style={[big ? styles.bigValue : styles.value, { color: colors.text }]}>
        {value}
        {!!unit && <Text style={[styles.unit, { color: colors.mutedText }]}> {unit}</Text>}
      </Text>
    </Pressable>
  );
}

/**
 * In a row of tiles, flex: 1 lets a big frame fill the height of its wrapper, so the frames stay
 * equally high when one label needs two lines.
 */
const styles = StyleSheet.create({
  big: { flex: 1, paddingVertical: 8, paddingHorizontal: 12, borderWidth: 1, borderRadius: 12 },
  stat: { gap: 1 },
  labelled: { flexDirection: 'row', alignItems: 'center', gap: 4, paddingRight: 6 },
  label: { flexShrink: 1, fontSize: textSize.label },
  unseen: { fontSize: 0 },
  bigValue: { fontSize: textSize.display, fontWeight: '700', fontVariant: ['tabular-nums'] },
  value: { fontSize: textSize.title, fontWeight: '600', fontVariant: ['tabular-nums'] },
  unit: { fontSize: textSize.body, fontWeight: '500' },
});
