/*
 * Provides the chips and the legend for the chart of a pool swim. Both depend on the swim part of
 * the panel's state: a chip writes a changed copy of it to the store, and the legend explains the
 * axis and colours that it selects.
 */
import { Row } from '../../app/kit/layout.tsx';
import { PickChip } from '../../app/kit/PickChip.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { written } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import { counted } from '../../base/plurals.ts';
import { useStore } from '../../base/store.ts';
import { legendColour, swimLegend } from '../charts/drawSwim.ts';
import type { ActivityStreams } from '../streams/activityStreams.ts';
import type { ActivityPanelStore, PanelState } from './activityPanel.ts';
import { Legend } from './ColourModes.tsx';
import type { PanelColours } from './panelColours.ts';

/** The choices for the chart of a pool swim. */
export function LengthChoices({ panel }: { panel: ActivityPanelStore }) {
  const { swim } = useStore(panel);
  // The first four chips form two pairs in which one is picked, so tapping a picked one changes
  // nothing. The heart-rate chip is a switch.
  const choices: [label: string, picked: boolean, changes: Partial<PanelState['swim']>][] = [
    [either('Time per length', 'Temps par longueur'), swim.yMode === 'len', { yMode: 'len' }],
    [either('Pace per 100 m', 'Allure aux 100 m'), swim.yMode === 'pace', { yMode: 'pace' }],
    [either('Colour: stroke', 'Couleur : nage'), swim.colourMode === 'stroke', { colourMode: 'stroke' }],
    [either('Colour: speed', 'Couleur : vitesse'), swim.colourMode === 'speed', { colourMode: 'speed' }],
    [either('Heart rate', 'Fréquence cardiaque'), swim.showHr, { showHr: !swim.showHr }],
  ];
  // The state holds swim as one object, so the fields that a chip does not change must be copied
  // along. Without that, choosing the pace would lose the colour mode.
  return (
    <Row>
      {choices.map(([label, picked, changes]) => (
        <PickChip
          key={label}
          label={label}
          picked={picked}
          onPress={() => panel.set({ swim: { ...swim, ...changes } })}
        />
      ))}
    </Row>
  );
}

function setsText({ sets, longest_nonstop_m }: ActivityStreams): string {
  const count = counted(sets.length, 'set', 'série');
  // An unknown longest distance is written as 0.
  const longest = written(longest_nonstop_m ?? 0);
  return either(
    `${count} between rests at the wall. Longest non-stop: ${longest} m.`,
    `${count} entre les repos au mur. Plus longue nage sans arrêt : ${longest} m.`,
  );
}

export function LengthsLegend({ state, colours }: { state: PanelState; colours: PanelColours }) {
  const { streams, swim } = state;
  // The push below changes this array, so swimLegend must build a new one for each call; a shared
  // one would gain another rest entry with each drawing.
  const entries = swimLegend(streams, swim.colourMode);
  // Rests are explained only when the chart shows the time per length.
  if (swim.yMode === 'len')
    entries.push({ key: 'borderStrong', label: either('Rest at the wall', 'Repos au mur') });
  return (
    <>
      <Legend
        entries={entries.map(({ key, label }) => ({ colour: legendColour(colours, key), text: label }))}
      />
      {streams && streams.sets.length > 0 && <Words tone="muted">{setsText(streams)}</Words>}
    </>
  );
}
