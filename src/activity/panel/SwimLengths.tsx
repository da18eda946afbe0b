import { StyleSheet, Text } from 'react-native';
import { Row } from '../../app/kit/layout.tsx';
import { PickChip } from '../../app/kit/PickChip.tsx';
import { textSize, useColors } from '../../app/theme.tsx';
import { either } from '../../base/language.ts';
import { useStore } from '../../base/store.ts';
import { legendColour, swimLegend } from '../charts/drawSwim.ts';
import type { ActivityPanelStore, PanelState } from './activityPanel.ts';
import { Legend } from './ColourModes.tsx';
import type { PanelColours } from './panelColours.ts';

/** How the chart of a pool swim shows its lengths. */
export function LengthChoices({ panel }: { panel: ActivityPanelStore }) {
  const { swim } = useStore(panel);
  const choose = (changes: Partial<PanelState['swim']>) => panel.set({ swim: { ...swim, ...changes } });
  return (
    <Row>
      <PickChip
        label={either('Time per length', 'Temps par longueur')}
        picked={swim.yMode === 'len'}
        onPress={() => choose({ yMode: 'len' })}
      />
      <PickChip
        label={either('Pace per 100 m', 'Allure aux 100 m')}
        picked={swim.yMode === 'pace'}
        onPress={() => choose({ yMode: 'pace' })}
      />
      <PickChip
        label={either('Colour: stroke', 'Couleur : nage')}
        picked={swim.colourMode === 'stroke'}
        onPress={() => choose({ colourMode: 'stroke' })}
      />
      <PickChip
        label={either('Colour: speed', 'Couleur : vitesse')}
        picked={swim.colourMode === 'speed'}
        onPress={() => choose({ colourMode: 'speed' })}
      />
      <PickChip
        label={either('Heart rate', 'Fréquence cardiaque')}
        picked={swim.showHr}
        onPress={() => choose({ showHr: !swim.showHr })}
      />
    </Row>
  );
}

export function LengthsLegend({ state, colours }: { state: PanelState; colours: PanelColours }) {
  const { mutedText } = useColors();
  const { streams, swim } = state;
  const entries = swimLegend(streams, swim.colourMode);
  if (swim.yMode === 'len')
    entries.push({ key: 'borderStrong', label: either('Rest at the wall', 'Repos au mur') });
  return (
    <>
      <Legend
        entries={entries.map(({ key, label }) => ({ colour: legendColour(colours, key), text: label }))}
      />
      {streams && streams.sets.length > 0 && (
        <Text style={[styles.note, { color: mutedText }]}>
          {either(
            `${streams.sets.length} sets between rests at the wall. Longest non-stop: ${streams.longest_nonstop_m} m.`,
            `${streams.sets.length} séries entre les repos au mur. Plus longue nage sans arrêt : ${streams.longest_nonstop_m} m.`,
          )}
        </Text>
      )}
    </>
  );
}

const styles = StyleSheet.create({
  note: { fontSize: textSize.body, lineHeight: 19 },
});
