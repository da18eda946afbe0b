import { memo } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { Icon } from '../../app/Icon.tsx';
import { sportTitle } from '../../app/texts/sportTitles.ts';
import { t } from '../../app/texts/texts.ts';
import { cornerRadius, textSize, useColors } from '../../app/theme.tsx';
import { fmtDate } from '../../base/dates.ts';
import { activityIconName, colorForName } from '../sports/sportNames.ts';
import { type ListActivity, metricLabel, metricValue } from '../store/metrics.ts';
import { ActivityThumbnail } from './ActivityThumbnail.tsx';
import { CARD, type CardLayout, cardHeight, showsThumbnail } from './cardLayout.ts';
import { deviceName } from './deviceName.ts';

interface ActivityCardProps {
  item: ListActivity;
  layout: CardLayout;
  onOpen(item: ListActivity): void;
  onLongPress(item: ListActivity): void;
}

export const ActivityCard = memo(function ActivityCard({
  item,
  layout,
  onOpen,
  onLongPress,
}: ActivityCardProps) {
  const colors = useColors();
  const date = fmtDate(item.date) || t.unknownDate;
  const device = deviceName(item.device);
  return (
    <Pressable
      role="button"
      aria-label={[sportTitle(item.activity_type), date].filter(Boolean).join(', ')}
      onPress={() => onOpen(item)}
      onLongPress={() => onLongPress(item)}
      aria-describedby={metricsId(item)}
      aria-keyshortcuts="Delete"
      {...onDeleteKey(() => onLongPress(item))}
      style={({ pressed, hovered }) => [
        styles.card,
        {
          height: cardHeight(item, layout),
          backgroundColor: colors.card,
          borderColor: hovered ? colors.borderStrong : colors.border,
        },
        pressed && styles.pressed,
      ]}
    >
      {showsThumbnail(item, layout.mode) && (
        <View style={styles.thumbnail}>
          <ActivityThumbnail
            gpxPath={item.gpx_path}
            height={CARD.thumbnail}
            width={Math.round(layout.cardWidth - 2 * (CARD.border + CARD.inset))}
          />
        </View>
      )}
      <View style={styles.body}>
        <View style={[styles.head, { height: layout.head }]}>
          {!!item.activity_type && <SportMark sport={item.activity_type} />}
          <View style={styles.names}>
            <Text numberOfLines={1} style={[styles.date, { color: colors.text }]}>
              {date}
            </Text>
            <View style={styles.source}>
              {!!item.activity_type && (
                <Text numberOfLines={1} style={[styles.sport, { color: colors.mutedText }]}>
                  {sportTitle(item.activity_type)}
                </Text>
              )}
              {!!device && (
                <Text numberOfLines={1} style={[styles.device, { color: colors.mutedText }]}>
                  {device}
                </Text>
              )}
            </View>
          </View>
          <Text style={[styles.view, { color: colors.primaryInk }]}>{t.viewBtn}</Text>
        </View>
        <Metrics item={item} layout={layout} />
      </View>
    </Pressable>
  );
});

/** The keyboard's equivalent of a long press. */
const onDeleteKey = (action: () => void) => ({
  onKeyDown: ({ key }: { key: string }) => key === 'Delete' && action(),
});

function SportMark({ sport }: { sport: string }) {
  const colors = useColors();
  const color = colorForName(sport);
  return (
    <View style={[styles.mark, { backgroundColor: `${color}33`, borderColor: color }]}>
      <Icon name={activityIconName(sport)} size={18} color={colors.text} />
    </View>
  );
}

const metricsId = ({ id }: ListActivity) => `metrics-${id}`;

function Metrics({ item, layout }: { item: ListActivity; layout: CardLayout }) {
  const colors = useColors();
  const cells = layout.columns
    .map((key) => ({ key, value: metricValue(item.metrics, key) }))
    .filter(({ value }) => value);
  if (!cells.length) return null;
  return (
    <View id={metricsId(item)} style={styles.cells}>
      {cells.map(({ key, value }) => (
        <View key={key} style={[styles.cell, { height: layout.cell, width: `${100 / layout.cellsAcross}%` }]}>
          <Text numberOfLines={1} style={[styles.value, { color: colors.text }]}>
            {value}
          </Text>
          <Text numberOfLines={1} style={[styles.label, { color: colors.mutedText }]}>
            {metricLabel(key)}
          </Text>
        </View>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  card: { borderWidth: CARD.border, borderRadius: cornerRadius.card, overflow: 'hidden' },
  pressed: { opacity: 0.75 },
  thumbnail: { marginTop: CARD.inset, marginHorizontal: CARD.inset },
  body: { padding: CARD.padding },
  head: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  mark: {
    width: 38,
    height: 38,
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 1.5,
    borderRadius: 19,
  },
  names: { flex: 1, gap: 1 },
  date: { fontSize: textSize.heading, lineHeight: 21, fontWeight: '700' },
  source: { flexDirection: 'row', gap: 8 },
  sport: { flexShrink: 0, fontSize: textSize.body, lineHeight: 18, fontWeight: '600' },
  device: { flexShrink: 1, fontSize: textSize.body, lineHeight: 18 },
  view: { fontSize: textSize.body, fontWeight: '700' },
  cells: { flexDirection: 'row', flexWrap: 'wrap', marginTop: CARD.cellsGap, rowGap: CARD.cellGap },
  cell: { paddingRight: 4 },
  value: { fontSize: textSize.subtitle, lineHeight: 20, fontWeight: '600', fontVariant: ['tabular-nums'] },
  label: { fontSize: textSize.caption, lineHeight: 15 },
});
