/*
 * Shows the speed figures of one activity and starts their calculation on request. The main
 * component subscribes to the panel's store, lays the `known` figures over the result of the
 * analysis and hands the merged object to the header, the tiles, the note and the picture capture.
 * Until there is a result, a button that calls `panel.compute` takes their place. A failure
 * replaces the whole panel with a message. The smaller components are drawn from their props, the
 * theme and the store, and keep no state of their own.
 */
import { ActivityIndicator, Pressable, StyleSheet, Text, View } from 'react-native';
import { Fold } from '../../app/kit/Fold.tsx';
import { IconButton } from '../../app/kit/IconButton.tsx';
import { Row } from '../../app/kit/layout.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { cornerRadius, textSize, useColors } from '../../app/theme.tsx';
import { fmtDate } from '../../base/dates.ts';
import { written } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import { useStore } from '../../base/store.ts';
import type { SpeedSessionStats } from './analyseSession.ts';
import { DEFAULT_CAP_KTS } from './cleaning.ts';
import { ResultCapture, useResultCapture } from './ResultCapture.tsx';
import { SpeedOptionsBlock } from './SpeedOptionsBlock.tsx';
import type { SpeedPanel } from './speedPanelState.ts';
import type { SpeedOptions } from './speedResults.ts';

interface SpeedStatsPanelProps {
  panel: SpeedPanel;
  /** The sport, as the title of the result card. */
  title: string;
  /** Figures from the activity's other screens, which replace those of the analysis. */
  known: Partial<SpeedSessionStats>;
}

/** The session's speed-sailing figures, calculated on request. */
export function SpeedStatsPanel({ panel, title, known }: SpeedStatsPanelProps) {
  const { path, result: found, busy, options, hasFailed } = useStore(panel);
  // `known` is spread last, so its figures win. A key that is present with the value undefined
  // would also win and wipe out a calculated figure, so unknown figures have to be left out of it.
  // Without a result of the analysis nothing is merged, and the known figures alone don't show.
  const result = found && { ...found, ...known };
  // This hook has to run before the early return below, because React needs the same hooks in the
  // same order at each render. So it is also called while there is no result.
  const capture = useResultCapture(path, options, result, title, known);
  // A failure is tested before the result, so the message also hides the options and any figures
  // that the store still holds.
  if (hasFailed) {
    return (
      <Words tone="muted">
        {either(
          'No speeds can be worked out from this activity’s file: it lacks positions with their times.',
          'Impossible de calculer des vitesses à partir du fichier de cette activité : il lui manque des positions avec leur heure.',
        )}
      </Words>
    );
  }
  // The options stand outside the choice between figures and button, so they can be set before the
  // first calculation. The capture is mounted in both cases too.
  return (
    <View style={styles.panel}>
      {result ? (
        <>
          <Header result={result} capturing={capture.capturing} onCapture={capture.start} />
          <Figures result={result} />
          <Note panel={panel} result={result} />
        </>
      ) : (
        <ComputeButton busy={busy} onPress={panel.compute} />
      )}
      <Fold title="Options">
        <SpeedOptionsBlock panel={panel} />
      </Fold>
      <ResultCapture capture={capture} />
    </View>
  );
}

/**
 * While busy, the button is disabled, so a second press can't start another calculation. The busy
 * opacity of 0.6 is tested first and wins over the 0.75 of a press.
 */
function ComputeButton({ busy, onPress }: { busy: boolean; onPress(): void }) {
  const colors = useColors();
  return (
    <Pressable
      role="button"
      aria-disabled={busy}
      aria-busy={busy}
      disabled={busy}
      onPress={onPress}
      style={({ pressed }) => [
        styles.compute,
        { backgroundColor: colors.primary, opacity: busy ? 0.6 : pressed ? 0.75 : 1 },
      ]}
    >
      {busy && <ActivityIndicator size="small" color="#FFFFFF" />}
      <Text style={styles.computeText}>
        {busy ? either('One moment…', 'Un instant…') : either('Analyse the speeds', 'Analyser les vitesses')}
      </Text>
    </Pressable>
  );
}

interface HeaderProps {
  result: SpeedSessionStats;
  capturing: boolean;
  onCapture(): void;
}

/**
 * The automatic left margin pushes the spinner to the right, next to the camera button. That
 * button is disabled during a capture, so two can't be started from here at once.
 */
function Header({ result, capturing, onCapture }: HeaderProps) {
  const colors = useColors();
  return (
    <Row spread wrap={false} style={{ marginTop: -10 }}>
      <Words as="caption" tone="muted" level={2}>
        {either('Speeds', 'Vitesses')} · {fmtDate(result.date)}
      </Words>
      {capturing && <ActivityIndicator size="small" color={colors.primary} style={{ marginLeft: 'auto' }} />}
      <IconButton
        icon="camera"
        label={either('Share as a picture', 'Partager en image')}
        color={colors.text}
        disabled={capturing}
        onPress={onCapture}
      />
    </Row>
  );
}

/**
 * A speed of 0 means that none was found, so it becomes '--' and not a figure. NaN fails the
 * comparison and ends the same way. `Figure` compares with exactly this text, so the two have to
 * change together.
 */
const speedText = (knots: number): string => (knots > 0 ? written(knots, 2) : '--');

/**
 * The distance doesn't go through `speedText`, so a distance of 0 is still written as a number;
 * 12,340 m is passed on as 12.34. The `!!` before the heart rates turns null, undefined and 0 into
 * false. A bare 0 would be rendered as text outside a Text element, which React Native refuses.
 */
function Figures({ result }: { result: SpeedSessionStats }) {
  return (
    <View style={styles.figures}>
      <Figure
        label={either('Total distance', 'Distance totale')}
        value={written(result.distanceM / 1000, 2)}
        unit="km"
      />
      <Figure label="Vmax" value={speedText(result.vmax)} unit="kts" big />
      <Figure label="V10s" value={speedText(result.v10s)} unit="kts" big />
      <Figure
        label={either('Top 5 × 10s (avg)', 'Top 5 × 10s (moy.)')}
        value={speedText(result.top5x10s)}
        unit="kts"
        big
      />
      <Figure label="V100m" value={speedText(result.v100m)} unit="kts" />
      <Figure label="V500m" value={speedText(result.v500m)} unit="kts" />
      <Figure label="V1000m" value={speedText(result.v1000m)} unit="kts" />
      <Figure
        label={either('V1852m (1 mile)', 'V1852m (1 mille)')}
        value={speedText(result.v1852m)}
        unit="kts"
      />
      <Figure label="V10km" value={speedText(result.v10000m)} unit="kts" />
      <Figure label="Alpha 500" value={speedText(result.a500)} unit="kts" big />
      {!!result.hrAvg && (
        <Figure label={either('♥ Avg HR', '♥ FC moy.')} value={String(result.hrAvg)} unit="bpm" />
      )}
      {!!result.hrMax && (
        <Figure label={either('♥ Max HR', '♥ FC max.')} value={String(result.hrMax)} unit="bpm" />
      )}
    </View>
  );
}

interface FigureProps {
  label: string;
  value: string;
  unit: string;
  /**
   * Changes only the colour of the value, not its size.
   */
  big?: boolean;
}

/**
 * The unit is nested in the value's text, so both share one line of text. It is left out after
 * '--', where it would have nothing to measure.
 */
function Figure({ label, value, unit, big = false }: FigureProps) {
  const colors = useColors();
  return (
    <View style={[styles.figure, { backgroundColor: colors.cardNested }]}>
      <Text numberOfLines={1} style={[styles.label, { color: colors.mutedText }]}>
        {label}
      </Text>
      <Text style={[styles.value, { color: big ? colors.primaryInk : colors.text }]}>
        {value}
        {value !== '--' && <Text style={[styles.unit, { color: colors.mutedText }]}> {unit}</Text>}
      </Text>
    </View>
  );
}

/**
 * With the filter off, the ceiling has no effect, so its value isn't mentioned. The default
 * ceiling gives an empty text, so the note names a ceiling only when it was changed.
 */
function ceilingNote({ capsVmax, capKts }: SpeedOptions): string {
  if (!capsVmax) return either(' · Vmax not filtered', ' · Vmax non filtrée');
  return capKts === DEFAULT_CAP_KTS ? '' : ` · ${either('ceiling', 'plafond')} ${written(capKts, 1)} kts`;
}

/**
 * The wind comes from the result, but the note and the ceiling come from the store, so these two
 * follow a change of options even before the figures do. Each optional part brings its own
 * separator and can be missing without leaving a stray dot.
 */
function Note({ panel, result }: { panel: SpeedPanel; result: SpeedSessionStats }) {
  const { note, options } = useStore(panel);
  return (
    <Words as="small" tone="muted" style={{ marginTop: 10 }}>
      {either('Wind:', 'Vent :')} {result.windSource || '--'}
      {note && ` · ${note}`}
      {ceilingNote(options)}
    </Words>
  );
}

/**
 * Two tiles of 45% fit in a row and a third would need 135%, so it wraps. A tile left alone in the
 * last row grows to the full width. Tabular digits have equal widths, which keeps the figures
 * aligned.
 */
const styles = StyleSheet.create({
  // The last line is a touch target, and so has space of its own.
  panel: { marginBottom: -8 },
  compute: {
    alignSelf: 'center',
    minWidth: 280,
    minHeight: 44,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 8,
    padding: 8,
    borderRadius: cornerRadius.small,
  },
  computeText: {
    flexShrink: 1,
    color: '#FFFFFF',
    fontSize: textSize.bodyLarge,
    fontWeight: '700',
    textAlign: 'center',
  },
  figures: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  figure: { flexBasis: '45%', flexGrow: 1, padding: 12, borderRadius: cornerRadius.small, gap: 4 },
  label: { fontSize: textSize.caption },
  value: { fontSize: textSize.largeTitle, fontWeight: '700', fontVariant: ['tabular-nums'] },
  unit: { fontSize: textSize.label, fontWeight: '400' },
});
