import { StyleSheet, Text, TextInput, View } from 'react-native';
import { Tick } from '../../app/kit/Tick.tsx';
import { cornerRadius, textSize, useColors } from '../../app/theme.tsx';
import { either } from '../../base/language.ts';
import { useStore } from '../../base/store.ts';
import { mayHoldDoppler } from './sessionFile.ts';
import type { SpeedPanel } from './speedPanelState.ts';

/** What the user may choose for the analysis. */
export function SpeedOptionsBlock({ panel, path }: { panel: SpeedPanel; path: string }) {
  const colors = useColors();
  const { options, ceilingText, result } = useStore(panel);
  const hasDoppler = mayHoldDoppler(path);
  return (
    <View style={styles.options}>
      <Tick
        label={either('Filter an absurd Vmax', 'Filtrer une Vmax aberrante')}
        checked={options.capsVmax}
        onChange={panel.toggleFilters}
      />
      <View style={[styles.ceiling, !options.capsVmax && styles.dimmed]}>
        <Text style={[styles.option, { color: colors.text }]}>
          {either('with a ceiling of', 'avec un plafond à')}
        </Text>
        <TextInput
          accessibilityLabel={either('Ceiling in knots', 'Plafond en nœuds')}
          value={ceilingText}
          editable={options.capsVmax}
          keyboardType="decimal-pad"
          maxLength={5}
          selectTextOnFocus
          onChangeText={panel.typeCeiling}
          onBlur={panel.applyVmaxTxt}
          onSubmitEditing={panel.applyVmaxTxt}
          style={[styles.field, { color: colors.text, borderColor: colors.borderStrong }]}
        />
        <Text style={[styles.option, { color: colors.text }]}>kts</Text>
      </View>
      {hasDoppler && (
        <Tick
          label={either('Speeds that the GPS measured (Doppler)', 'Vitesses mesurées par le GPS (Doppler)')}
          checked={options.useDoppler}
          onChange={panel.toggleDoppler}
        />
      )}
      {hasDoppler && options.useDoppler && result && !result.useDoppler && (
        <Text style={[styles.note, { color: colors.mutedText }]}>
          {either(
            'This file has none: the speeds come from the positions.',
            'Ce fichier n’en a pas : les vitesses viennent des positions.',
          )}
        </Text>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  options: { marginTop: 8, marginBottom: -8 },
  note: { fontSize: textSize.label, lineHeight: 17, marginBottom: 8 },
  option: { fontSize: textSize.body },
  ceiling: { flexDirection: 'row', alignItems: 'center', gap: 8, paddingLeft: 30 },
  dimmed: { opacity: 0.45 },
  field: {
    width: 64,
    minHeight: 44,
    paddingHorizontal: 8,
    fontSize: textSize.body,
    textAlign: 'right',
    borderWidth: 1,
    borderRadius: cornerRadius.small,
  },
});
