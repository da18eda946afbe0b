/*
 * Shows the options of the speed analysis: a ceiling for the top speed and, for files that may
 * hold them, the use of Doppler speeds. Values come from the panel's store and changes go back
 * through its methods, so nothing is kept here.
 */
import { StyleSheet, View } from 'react-native';
import { FieldRow } from '../../app/kit/FieldRow.tsx';
import { Row } from '../../app/kit/layout.tsx';
import { Tick } from '../../app/kit/Tick.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { either } from '../../base/language.ts';
import { useStore } from '../../base/store.ts';
import { mayHoldDoppler } from './sessionFile.ts';
import type { SpeedPanel } from './speedPanelState.ts';

/** The user's options for the analysis. */
export function SpeedOptionsBlock({ panel }: { panel: SpeedPanel }) {
  // `ceilingText` is the text as typed, separate from `options`. Typing changes it through
  // `typeCeiling`, and `applyVmaxTxt` is called when the field loses focus or is submitted, so
  // half-typed numbers needn't be applied.
  const { path, options, ceilingText, result } = useStore(panel);
  // Judged from the path alone, so the tick can appear for a file without such speeds. The note
  // under it covers that case: it needs the option on and a result that didn't use Doppler.
  const hasDoppler = mayHoldDoppler(path);
  return (
    <View style={styles.options}>
      <Tick
        label={either('Filter an unrealistic Vmax', 'Filtrer une Vmax aberrante')}
        checked={options.capsVmax}
        onChange={panel.toggleFilters}
      />
      <Row wrap={false} style={[styles.ceiling, !options.capsVmax && styles.dimmed]}>
        <Words>{either('with a ceiling of', 'avec un plafond à')}</Words>
        <View style={styles.field}>
          <FieldRow
            accessibilityLabel={either('Ceiling in knots', 'Plafond en nœuds')}
            unit="kts"
            value={ceilingText}
            editable={options.capsVmax}
            keyboardType="decimal-pad"
            maxLength={5}
            selectTextOnFocus
            onChangeText={panel.typeCeiling}
            onBlur={panel.applyVmaxTxt}
            onSubmitEditing={panel.applyVmaxTxt}
          />
        </View>
      </Row>
      {hasDoppler && (
        <Tick
          label={either('Speeds measured by the GPS (Doppler)', 'Vitesses mesurées par le GPS (Doppler)')}
          checked={options.useDoppler}
          onChange={panel.toggleDoppler}
        />
      )}
      {hasDoppler && options.useDoppler && result && !result.useDoppler && (
        <Words as="small" tone="muted" style={{ marginBottom: 8 }}>
          {either(
            'This file has none: the speeds come from the positions.',
            'Ce fichier n’en a pas : les vitesses viennent des positions.',
          )}
        </Words>
      )}
    </View>
  );
}

/**
 * The negative bottom margin of `options` is offset by the note's own margin of 8 when the note is
 * shown.
 */
const styles = StyleSheet.create({
  options: { marginTop: 8, marginBottom: -8 },
  ceiling: { paddingLeft: 30 },
  dimmed: { opacity: 0.45 },
  field: { width: 110 },
});
