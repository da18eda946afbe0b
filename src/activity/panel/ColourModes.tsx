/*
 * Offers the ways to colour the track and the chart, and explains the colours in use. The chips
 * only report a choice; the chosen mode comes back in through `mode`. The legend turns the shares
 * of the bands into pairs of colour and text, which `Legend` draws without knowing about zones, so
 * it can serve other entries as well.
 */
import { StyleSheet, Text, View } from 'react-native';
import { PickChip } from '../../app/kit/PickChip.tsx';
import { textSize, useColors } from '../../app/theme.tsx';
import { withUnit } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import type { ZoneColours } from '../charts/chartOptions.ts';
import { bandShares, type ColourBands } from '../figures/colourBands.ts';
import { ActivityViewConfig } from '../figures/viewConfig.ts';
import type { ColourModeId } from '../figures/viewTypes.ts';

interface ColourModesProps {
  modes: ColourModeId[];
  /**
   * The empty text stands for no colouring and picks the last chip. A mode that isn't among
   * `modes` leaves all chips unpicked.
   */
  mode: ColourModeId | '';
  onChoose(mode: ColourModeId | ''): void;
}

/** The chips that choose how the track and the chart are coloured. */
export function ColourModes({ modes, mode, onChoose }: ColourModesProps) {
  return (
    <>
      {modes.map((one) => (
        <PickChip
          key={one}
          label={ActivityViewConfig.colour_modes[one].label}
          picked={one === mode}
          onPress={() => onChoose(one)}
        />
      ))}
      <PickChip label={either('No colours', 'Sans couleurs')} picked={!mode} onPress={() => onChoose('')} />
    </>
  );
}

/**
 * A band whose colour is missing in `zone` is shown in the primary colour, so its sample is never
 * blank.
 */
export function ColourLegend({ bands, zone }: { bands: ColourBands; zone: ZoneColours }) {
  const { primary } = useColors();
  return (
    <Legend
      entries={bandShares(bands).map(({ name, colour, pct }) => ({
        colour: zone[colour] ?? primary,
        text: `${name}  ${withUnit(pct, '%')}`,
      }))}
    />
  );
}

/** Colour samples with their meaning. */
export function Legend({ entries }: { entries: { colour: string; text: string }[] }) {
  // Renamed, because each entry has a `text` of its own.
  const { text: color } = useColors();
  // The index serves as key, since two entries may have the same text and the samples hold no
  // state that could get mixed up.
  return (
    <View style={styles.legend}>
      {entries.map(({ colour, text }, i) => (
        <View key={i} style={styles.entry}>
          <View style={[styles.swatch, { backgroundColor: colour }]} />
          <Text style={[styles.text, { color }]}>{text}</Text>
        </View>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  legend: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 14, rowGap: 5 },
  entry: { flexShrink: 1, flexDirection: 'row', alignItems: 'center', gap: 6 },
  swatch: { width: 11, height: 11, borderRadius: 3 },
  text: { flexShrink: 1, fontSize: textSize.label, fontVariant: ['tabular-nums'] },
});
