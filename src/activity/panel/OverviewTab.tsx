/*
 * Shows the secondary figures in a grid, then the time in zones, the remaining figures behind a
 * fold and finally any loading error. The tiles and colours arrive ready-made as props, while the
 * streams, the chosen zone kind and the error come from the panel's store. Choosing a zone chip
 * writes zoneKind to that store, and the new state comes back through the subscription.
 */
import { useMemo } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { Fold } from '../../app/kit/Fold.tsx';
import { Row } from '../../app/kit/layout.tsx';
import { PickChip } from '../../app/kit/PickChip.tsx';
import { useGrown } from '../../app/kit/useGrown.ts';
import { Words } from '../../app/kit/Words.tsx';
import { spacing, textSize, useColors } from '../../app/theme.tsx';
import { either } from '../../base/language.ts';
import { counted } from '../../base/plurals.ts';
import { useStore } from '../../base/store.ts';
import type { MetricTile, Overview } from '../figures/metrics.ts';
import type { ZoneKind } from '../figures/viewTypes.ts';
import type { ActivityPanelStore } from './activityPanel.ts';
import { Legend } from './ColourModes.tsx';
import { explainMetric, MetricLabel, MetricStat } from './MetricStat.tsx';
import { type ZoneSummary, zoneSummaries } from './panelChoices.ts';
import type { PanelColours } from './panelColours.ts';
import type { PanelView } from './panelView.ts';

interface OverviewTabProps {
  panel: ActivityPanelStore;
  /**
   * Its secondary tiles fill the grid, and its more tiles go into the fold; an empty list leaves
   * out its part.
   */
  lists: Overview;
  view: PanelView;
  colours: PanelColours;
}

/** The other figures, below those of the headline. */
export function OverviewTab({ panel, lists, view, colours }: OverviewTabProps) {
  const state = useStore(panel);
  const { sport, zones } = view;
  // One wide tile changes the whole grid, so that the columns stay aligned. A label of 15
  // characters with an explanation counts as 18, which is above 17 and gives two columns instead
  // of three.
  const hasWide = lists.secondary.some(isWide);
  // Three times 33.3% fits in a row only because the grid has no gap between columns; its rowGap
  // is vertical.
  const columns = { flexBasis: hasWide ? '50%' : '33.3%', minWidth: useGrown(hasWide ? 130 : 86) } as const;
  // The store also changes for other reasons, such as a chosen zone kind or a new comparison. The
  // summaries are then reused, as long as the view passes the same zones object.
  const summaries = useMemo(() => zoneSummaries(sport, state.streams, zones), [sport, state.streams, zones]);
  return (
    <View style={styles.tab}>
      {lists.secondary.length > 0 && (
        <View style={styles.secondary}>
          {lists.secondary.map((tile) => (
            <View key={tile.key} style={columns}>
              <MetricStat tile={tile} />
            </View>
          ))}
        </View>
      )}
      <ZoneBlock
        summaries={summaries}
        kind={state.zoneKind}
        onChoose={(zoneKind) => panel.set({ zoneKind })}
        zone={colours.zone}
      />
      {lists.more.length > 0 && <Details tiles={lists.more} />}
      {!!state.error && <Words tone="alert">{state.error}</Words>}
    </View>
  );
}

/** Too wide for a third of a phone's width. */
const isWide = ({ label, info }: MetricTile): boolean => label.length + (info ? 3 : 0) > 17;

/**
 * The texts are picked once, when the module loads, so the language must be known by then. The
 * Record type makes a new zone kind without texts a type error.
 */
const ZONE_TEXTS: Record<ZoneKind, { title: string; choice: string }> = {
  hr: {
    title: either('Time in heart-rate zones', 'Temps par zone cardiaque'),
    choice: either('Heart rate', 'Fréquence cardiaque'),
  },
  power: {
    title: either('Time in power zones', 'Temps par zone de puissance'),
    choice: either('Power', 'Puissance'),
  },
};

/** A thinner part would be invisible. */
const THINNEST = 0.002;

interface ZoneBlockProps {
  summaries: ZoneSummary[];
  /**
   * An empty text means that the user has not chosen yet.
   */
  kind: ZoneKind | '';
  onChoose(kind: ZoneKind): void;
  zone: PanelColours['zone'];
}

function ZoneBlock({ summaries, kind, onChoose, zone }: ZoneBlockProps) {
  const colors = useColors();
  // The first summary also stands in for a choice that this activity lacks: with "power" chosen
  // but only heart-rate zones available, those are shown, and the choice in the store stays as it
  // is.
  const shown = summaries.find((summary) => summary.kind === kind) ?? summaries[0];
  // Without zones the whole block disappears, heading included.
  if (!shown) return null;
  const { title } = ZONE_TEXTS[shown.kind];
  // Zone 3 is looked up as "z3"; a number without a colour of its own falls back to the primary
  // colour.
  const colourOf = (number: number) => zone[`z${number}`] ?? colors.primary;
  // Shares serve directly as flex values, so 0.5 becomes twice as wide as 0.25. Parts at or below
  // THINNEST are dropped from the bar only: the legend still lists them. The bar is hidden from
  // screen readers, which get the legend's texts instead.
  return (
    <View style={styles.block}>
      <Text role="heading" aria-level={3} style={[styles.title, { color: colors.text }]}>
        {title}
      </Text>
      {summaries.length > 1 && (
        <Row>
          {summaries.map((summary) => (
            <PickChip
              key={summary.kind}
              label={ZONE_TEXTS[summary.kind].choice}
              picked={summary === shown}
              onPress={() => onChoose(summary.kind)}
            />
          ))}
        </Row>
      )}
      <View aria-hidden style={styles.bar}>
        {shown.zones
          .filter(({ share }) => share > THINNEST)
          .map((part) => (
            <View key={part.zone} style={{ flex: part.share, backgroundColor: colourOf(part.zone) }} />
          ))}
      </View>
      <Legend entries={shown.zones.map((part) => ({ colour: colourOf(part.zone), text: part.text }))} />
      <Text style={[styles.bounds, { color: colors.mutedText }]}>{shown.boundsText}</Text>
    </View>
  );
}

/**
 * Here the whole line is the button, with the label on the left and the value on the right. The
 * fold's note tells how many values are inside.
 */
function Details({ tiles }: { tiles: MetricTile[] }) {
  const colors = useColors();
  return (
    <View style={[styles.details, { borderColor: colors.border }]}>
      <Fold title={either('More details', 'Plus de détails')} note={counted(tiles.length, 'value', 'valeur')}>
        {tiles.map((tile) => (
          <Pressable
            key={tile.key}
            role={tile.info ? 'button' : undefined}
            disabled={!tile.info}
            onPress={() => explainMetric(tile)}
            style={[styles.detail, { borderColor: colors.border }]}
          >
            <MetricLabel tile={tile} style={styles.detailText} />
            <Text style={[styles.detailText, styles.detailValue, { color: colors.text }]}>
              {tile.unit ? `${tile.value} ${tile.unit}` : tile.value}
            </Text>
          </Pressable>
        ))}
      </Fold>
    </View>
  );
}

/**
 * The bar clips its content, because the rounded corners would otherwise be covered by the square
 * ends of the first and last parts.
 */
const styles = StyleSheet.create({
  tab: { gap: spacing.medium },
  secondary: { flexDirection: 'row', flexWrap: 'wrap', rowGap: 12 },
  block: { gap: 10 },
  title: { fontSize: textSize.subtitle, fontWeight: '700' },
  bar: { flexDirection: 'row', gap: 2, height: 18, overflow: 'hidden', borderRadius: 6 },
  bounds: { fontSize: textSize.caption, lineHeight: 16 },
  details: { borderTopWidth: 1, marginBottom: -spacing.small },
  detail: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: 12,
    minHeight: 44,
    borderTopWidth: 1,
  },
  detailText: { fontSize: textSize.bodyLarge },
  detailValue: { fontWeight: '600', fontVariant: ['tabular-nums'] },
});
