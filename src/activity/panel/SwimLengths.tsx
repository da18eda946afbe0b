import { StyleSheet, Text } from 'react-native';
import { Row } from '../../app/kit/layout.tsx';
import { PickChip } from '../../app/kit/PickChip.tsx';
import { textSize, useColors } from '../../app/theme.tsx';
import { written } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import { counted } from '../../base/plurals.ts';
import { useStore } from '../../base/store.ts';
import { legendColour, swimLegend } from '../charts/drawSwim.ts';
import type { ActivityStreams } from '../streams/activityStreams.ts';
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

function setsText({ sets, longest_nonstop_m }: ActivityStreams): string {
  const count = counted(sets.length, 'set', 'série');
  const longest = written(longest_nonstop_m ?? 0);
  return either(
    `${count} between rests at the wall. Longest non-stop: ${longest} m.`,
    `${count} entre les repos au mur. Plus longue nage sans arrêt : ${longest} m.`,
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
        <Text style={[styles.note, { color: mutedText }]}>{setsText(streams)}</Text>
      )}
    </>
  );
}

const styles = StyleSheet.create({
  note: { fontSize: textSize.body, lineHeight: 19 },
});
