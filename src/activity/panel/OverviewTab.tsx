import { useMemo, useState } from 'react';
import { Pressable, StyleSheet, Text, type TextStyle, View } from 'react-native';
import { Icon } from '../../app/Icon.tsx';
import { Row } from '../../app/kit/layout.tsx';
import { PickChip } from '../../app/kit/PickChip.tsx';
import type { ShownActivity } from '../../app/routes.ts';
import { cornerRadius, spacing, textSize, useColors } from '../../app/theme.tsx';
import { either } from '../../base/language.ts';
import { useStore } from '../../base/store.ts';
import type { GpxMetadata } from '../../library/formats/activityGpx.ts';
import { showAlert } from '../../phone/dialogs.ts';
import type { ComparisonNote } from '../figures/comparison.ts';
import { type MetricTile, overview } from '../figures/metrics.ts';
import { ActivityViewConfig, type ZoneKind } from '../figures/viewConfig.ts';
import { factsOf } from './activityFacts.ts';
import type { ActivityPanelStore } from './activityPanel.ts';
import { Legend } from './ColourModes.tsx';
import { type ZoneSummary, zoneSummaries } from './panelChoices.ts';
import type { PanelColours } from './panelColours.ts';
import type { PanelView } from './panelView.ts';

interface OverviewTabProps {
  panel: ActivityPanelStore;
  activity: ShownActivity;
  meta: GpxMetadata | null;
  view: PanelView;
  colours: PanelColours;
}

export function OverviewTab({ panel, activity, meta, view, colours }: OverviewTabProps) {
  const { error } = useColors();
  const state = useStore(panel);
  const { streams, advanced, zoneGroups, comparison } = state;
  const { sport, zones } = view;
  const lists = useMemo(
    () =>
      overview(ActivityViewConfig, sport, factsOf(activity, meta, sport), streams, { advanced, zoneGroups }),
    [sport, activity, meta, streams, advanced, zoneGroups],
  );
  const columns = { flexBasis: lists.secondary.some(isWide) ? '50%' : '33.3%' } as const;
  const summaries = useMemo(() => zoneSummaries(sport, streams, zones), [sport, streams, zones]);
  return (
    <View style={styles.tab}>
      <View style={styles.headline}>
        {lists.headline.map((tile) => (
          <Stat key={tile.key} tile={tile} big />
        ))}
      </View>
      {comparison && <ComparisonLine note={comparison} />}
      {lists.secondary.length > 0 && (
        <View style={styles.secondary}>
          {lists.secondary.map((tile) => (
            <View key={tile.key} style={columns}>
              <Stat tile={tile} />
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
      {!!state.error && <Text style={[styles.note, { color: error }]}>{state.error}</Text>}
    </View>
  );
}

/** Too wide for a third of a phone's width. */
const isWide = ({ label, info }: MetricTile): boolean => label.length + (info ? 3 : 0) > 17;

const explain = ({ label, info }: MetricTile) => showAlert(label, info);

/** A metric's name; a sign behind it tells that there is more to say. */
function Label({ tile: { label, info }, style }: { tile: MetricTile; style: TextStyle }) {
  const { mutedText } = useColors();
  return (
    <View style={styles.labelled}>
      <Text numberOfLines={1} style={[style, { color: mutedText }]}>
        {label}
        {/* Many fonts lack the sign: it is drawn. */}
        {!!info && <Text style={styles.unseen}>{'  ⓘ'}</Text>}
      </Text>
      {!!info && <Icon name="info" size={13} color={mutedText} />}
    </View>
  );
}

function Stat({ tile, big = false }: { tile: MetricTile; big?: boolean }) {
  const colors = useColors();
  const { value, unit, info } = tile;
  return (
    <Pressable
      role={info ? 'button' : undefined}
      disabled={!info}
      onPress={() => explain(tile)}
      style={big ? [styles.bigStat, { backgroundColor: colors.cardNested }] : styles.stat}
    >
      <Label tile={tile} style={styles.label} />
      <Text numberOfLines={1} style={[big ? styles.bigValue : styles.value, { color: colors.text }]}>
        {value}
        {!!unit && <Text style={[styles.unit, { color: colors.mutedText }]}> {unit}</Text>}
      </Text>
    </Pressable>
  );
}

function ComparisonLine({ note: { text, tone } }: { note: ComparisonNote }) {
  const colors = useColors();
  const accent = { best: colors.warning, up: colors.success, down: colors.mutedText }[tone];
  return (
    <View style={[styles.comparison, { backgroundColor: `${accent}1F` }]}>
      <Text style={[styles.sign, { color: accent }]}>{tone === 'best' ? '★' : '↗'}</Text>
      <Text style={[styles.comparisonText, { color: colors.text }]}>{text}</Text>
    </View>
  );
}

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

/** A thinner part couldn't be seen. */
const THINNEST = 0.002;

interface ZoneBlockProps {
  summaries: ZoneSummary[];
  kind: ZoneKind | '';
  onChoose(kind: ZoneKind): void;
  zone: PanelColours['zone'];
}

function ZoneBlock({ summaries, kind, onChoose, zone }: ZoneBlockProps) {
  const colors = useColors();
  const shown = summaries.find((summary) => summary.kind === kind) ?? summaries[0];
  if (!shown) return null;
  const { title } = ZONE_TEXTS[shown.kind];
  const colourOf = (number: number) => zone[`z${number}`] ?? colors.primary;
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

function Details({ tiles }: { tiles: MetricTile[] }) {
  const colors = useColors();
  const [isOpen, setOpen] = useState(false);
  const count =
    tiles.length === 1
      ? either('1 value', '1 valeur')
      : either(`${tiles.length} values`, `${tiles.length} valeurs`);
  return (
    <View>
      <Pressable
        role="button"
        aria-expanded={isOpen}
        onPress={() => setOpen(!isOpen)}
        style={[styles.detailsHeader, { borderColor: colors.border }]}
      >
        <Text style={[styles.title, { color: colors.text }]}>
          {either('More details', 'Plus de détails')}
        </Text>
        <Text style={[styles.label, { color: colors.mutedText }]}>{`${count}  ${isOpen ? '▴' : '▾'}`}</Text>
      </Pressable>
      {isOpen &&
        tiles.map((tile) => (
          <Pressable
            key={tile.key}
            role={tile.info ? 'button' : undefined}
            disabled={!tile.info}
            onPress={() => explain(tile)}
            style={[styles.detail, { borderColor: colors.border }]}
          >
            <Label tile={tile} style={styles.detailText} />
            <Text style={[styles.detailText, styles.detailValue, { color: colors.text }]}>
              {tile.unit ? `${tile.value} ${tile.unit}` : tile.value}
            </Text>
          </Pressable>
        ))}
    </View>
  );
}

const styles = StyleSheet.create({
  tab: { gap: spacing.medium },
  headline: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.small },
  bigStat: {
    flexGrow: 1,
    flexBasis: '40%',
    gap: 2,
    paddingVertical: 12,
    paddingHorizontal: 14,
    borderRadius: 12,
  },
  secondary: { flexDirection: 'row', flexWrap: 'wrap', rowGap: 12 },
  stat: { gap: 1 },
  label: { fontSize: textSize.label },
  labelled: { flexDirection: 'row', alignItems: 'center', gap: 4 },
  unseen: { fontSize: 0 },
  bigValue: { fontSize: textSize.display, fontWeight: '700', fontVariant: ['tabular-nums'] },
  value: { fontSize: textSize.title, fontWeight: '600', fontVariant: ['tabular-nums'] },
  unit: { fontSize: textSize.body, fontWeight: '500' },
  comparison: { flexDirection: 'row', gap: 8, padding: 10, borderRadius: cornerRadius.small },
  sign: { fontSize: textSize.bodyLarge, lineHeight: 19, fontWeight: '700' },
  comparisonText: { flex: 1, fontSize: textSize.body, lineHeight: 19 },
  block: { gap: 10 },
  title: { fontSize: textSize.subtitle, fontWeight: '700' },
  bar: { flexDirection: 'row', gap: 2, height: 18, overflow: 'hidden', borderRadius: 6 },
  bounds: { fontSize: textSize.caption, lineHeight: 16 },
  detailsHeader: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    minHeight: 44,
    borderTopWidth: 1,
  },
  detail: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: 12,
    minHeight: 38,
    borderTopWidth: 1,
  },
  detailText: { fontSize: textSize.bodyLarge },
  detailValue: { fontWeight: '600', fontVariant: ['tabular-nums'] },
  note: { fontSize: textSize.body, lineHeight: 19 },
});
