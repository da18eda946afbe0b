/*
 * Shows the laps as a table whose rows are buttons. A tap calls the panel's showLap, which changes
 * the zoom in its stretch store; this component reads that zoom back to find the row to highlight,
 * so it keeps no selection of its own. The header, the cells of a lap and the column widths are
 * matched by index.
 */
import { Pressable, ScrollView, StyleSheet, Text, View } from 'react-native';
import { useGrown } from '../../app/kit/useGrown.ts';
import { textSize, useColors } from '../../app/theme.tsx';
import { fmtClock } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import { useStore } from '../../base/store.ts';
import { isFoot, isSwim } from '../figures/metrics.ts';
import { formatValue, speedUnit } from '../figures/numberTexts.ts';
import type { SportKey } from '../figures/viewTypes.ts';
import type { StreamsLap } from '../streams/activityStreams.ts';
import type { ActivityPanelStore } from './activityPanel.ts';
import { lapWindow } from './zoomWindows.ts';

interface LapsTabProps {
  panel: ActivityPanelStore;
  sport: SportKey;
  /**
   * Decides only whether the hint appears; a tap zooms the chart in either case.
   */
  hasMap: boolean;
}

/** The laps that were made by hand. A tap shows one on the map. */
export function LapsTab({ panel, sport, hasMap }: LapsTabProps) {
  const colors = useColors();
  const { streams } = useStore(panel);
  // The zoom has a store of its own, so it needs its own subscription; without it the highlight
  // would not follow the chart.
  const { zoom } = useStore(panel.stretch);
  const laps = streams?.laps ?? [];
  // Windows are new arrays, so they are compared as text, such as "100,300". The result is -1 when
  // the zoom matches no lap exactly. The callback runs only for laps taken from streams, so
  // streams cannot be null in it.
  const shown = zoom ? laps.findIndex((lap) => `${lapWindow(streams!.streams.t, lap)}` === `${zoom}`) : -1;
  const { unit } = speedUnit(sport === 'sail');
  // The order must stay that of lapCells and WIDTHS. Speeds have their unit here, while paces
  // carry it in each cell.
  const header = [
    either('Lap', 'Tour'),
    either('Time', 'Temps'),
    'Distance',
    paceFormat(sport) ? either('Pace', 'Allure') : either(`Speed (${unit})`, `Vitesse (${unit})`),
    either('Avg HR', 'FC moy.'),
    either('Max HR', 'FC max.'),
  ];
  const minWidth = useGrown(LEAST_WIDTH);
  return (
    <ScrollView
      horizontal
      style={styles.frame}
      // Without this, the texts would make the table wider than a small phone, although its headers can wrap.
      contentContainerStyle={{ width: '100%', minWidth }}
    >
      <View style={styles.table}>
        <Row cells={header} color={colors.mutedText} />
        {laps.map((lap, i) => {
          // Laps are numbered from 1, but shown is an index from 0. The spoken label joins each
          // filled cell to its header and leaves out empty ones.
          const cells = lapCells(lap, i + 1, sport);
          return (
            <Pressable
              key={i}
              role="button"
              aria-label={cells.flatMap((cell, at) => (cell ? [`${header[at]} ${cell}`] : [])).join(', ')}
              aria-pressed={i === shown}
              onPress={() => panel.showLap(lap)}
              style={({ pressed, hovered }) => [
                styles.lap,
                { borderColor: colors.border },
                (pressed || hovered) && { backgroundColor: colors.cardNested },
                i === shown && { backgroundColor: `${colors.primary}1F` },
              ]}
            >
              <Row cells={cells} color={colors.text} />
            </Pressable>
          );
        })}
        {hasMap && (
          <Text style={[styles.hint, { color: colors.mutedText }]}>
            {either('Tap a lap to see it on the map.', 'Touchez un tour pour le voir sur la carte.')}
          </Text>
        )}
      </View>
    </ScrollView>
  );
}

/** The pace format of a sport; null for a sport that shows speeds. */
const paceFormat = (sport: SportKey) => (isFoot(sport) ? 'pace_km' : isSwim(sport) ? 'pace_100m' : null);

/**
 * Returns one text per column. A missing or zero distance, speed or heart rate becomes an empty
 * text, so the later cells keep their columns; a missing time counts as 0.
 */
function lapCells(lap: StreamsLap, number: number, sport: SportKey): string[] {
  const { dist_m, avg_speed } = lap;
  const distance = dist_m ? formatValue('distance', dist_m, { swim: isSwim(sport) }) : null;
  const pace = paceFormat(sport);
  // Foot and swim sports format the speed as a pace, others as a speed, for which sailing has its
  // own option.
  const speed = avg_speed ? formatValue(pace ?? 'speed', avg_speed, { sail: sport === 'sail' }) : null;
  const rate = (bpm: number | null) => (bpm ? String(bpm) : '');
  return [
    String(number),
    fmtClock(lap.timer_s ?? 0),
    distance ? `${distance.value} ${distance.unit}` : '',
    speed?.value ? `${speed.value}${pace ? ` ${speed.unit}` : ''}` : '',
    rate(lap.avg_hr),
    rate(lap.max_hr),
  ];
}

/** With larger letters than usual, the table is wider than a phone and scrolls sideways. */
const LEAST_WIDTH = 290;

/** Based on the longest texts, such as "1:05:09" or "12:34 /km". The last two headers wrap on a phone. */
const WIDTHS = [4, 7, 8, 9, 4, 4];

/**
 * Serves both the header and the laps, so that their columns line up. The weights add up to 36: at
 * a width of 290, padding and gaps take 32, and the pace column gets 9/36 of the remaining 258,
 * about 64.
 */
const Row = ({ cells, color }: { cells: string[]; color: string }) => (
  <View style={styles.row}>
    {cells.map((cell, i) => (
      <Text key={i} style={[styles.cell, { color, flex: WIDTHS[i] }]}>
        {cell}
      </Text>
    ))}
  </View>
);

/**
 * The frame's margin of -6 cancels the rows' padding of 6: the texts align with the content around
 * the table, while the highlight reaches a little further.
 */
const styles = StyleSheet.create({
  frame: { marginHorizontal: -6 },
  table: { flex: 1 },
  lap: { borderTopWidth: 1 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 4, minHeight: 44, paddingHorizontal: 6 },
  cell: { fontSize: textSize.body, textAlign: 'right', fontVariant: ['tabular-nums'] },
  hint: { marginTop: 10, marginHorizontal: 6, fontSize: textSize.label },
});
