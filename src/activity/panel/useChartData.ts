/*
 * Assembles the data for the chart page from the panel's state, the derived view and the colours.
 * Swims with lengths get a small set of fields, other activities the full overlay. The result is
 * memoised, so the page's data keeps its identity until something it draws changes.
 */
import { useMemo } from 'react';
import { clamp } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import type { ChartLabels } from '../charts/chartOptions.ts';
import type { ChartPageData } from '../charts/chartPageData.ts';
import { chartWords, lengthsWords } from '../charts/chartWords.ts';
import { ActivityViewConfig } from '../figures/viewConfig.ts';
import { useScreenLayout } from '../screenLayout.ts';
import type { PanelState } from './activityPanel.ts';
import type { PanelColours } from './panelColours.ts';
import type { PanelView } from './panelView.ts';

/**
 * The language is chosen once, when the module loads. Altitude is spelled the same in both
 * languages.
 */
const LABELS: ChartLabels = {
  altitude: 'Altitude',
  fasterUp: either('(faster = higher)', '(plus rapide = plus haut)'),
  plannedTarget: either('Planned target', 'Objectif prévu'),
  avg: either('avg', 'moy.'),
  max: either('max', 'max.'),
  best: either('best', 'meilleure'),
  top: either('top', 'max.'),
  target: either('Target', 'Objectif'),
  colour: either('Colour', 'Couleur'),
  stripHint: either(
    'The whole activity · drag the frame to move',
    'Toute l’activité · faites glisser le cadre',
  ),
  median: either('median', 'médiane'),
};

/** The height of the tabs and a row of choices. Where there is room, the whole chart fits below them. */
const ABOVE_CHART = 140;

/** Everything that the chart page draws except the zoom, which is sent separately. */
export function useChartData(state: PanelState, view: PanelView, { colors, zone }: PanelColours) {
  const { streams: st, byDistance, colourMode, target, swim } = state;
  const { hasLengths, enabled, zones, sport, bands } = view;
  // The stream that the colours stand for, for example v for pace; null when the track is not
  // coloured.
  const coloured = colourMode && bands ? ActivityViewConfig.colour_modes[colourMode].key : null;
  // The user's choice comes first, then the enabled line that draws the coloured stream, then
  // none. With heart-rate zones as colours and no choice, the hr line gets the focus if it is on.
  const focusId = state.focus || enabled.find(({ key }) => key === coloured)?.id || '';
  // With 400 available the plot is 260 high; below 340 it stays at 200 and above 440 at 300.
  const plotH = clamp(useScreenLayout().panelsHeight - ABOVE_CHART, 200, 300);
  return useMemo((): Partial<ChartPageData> => {
    const shared = { st, colors, zone, labels: LABELS, plotH };
    // Lengths take precedence over the overlay, so channels, focus and zones are not sent for such
    // a swim.
    if (hasLengths) return { ...shared, mode: 'swim', swim, words: st ? lengthsWords(st) : '' };
    return {
      ...shared,
      mode: 'overlay',
      words: st ? chartWords(st, enabled) : '',
      channels: enabled,
      focusId,
      isDist: byDistance && Boolean(st?.streams.dist),
      colourMode,
      cfg: ActivityViewConfig,
      zones,
      sport,
      target,
    };
  }, [
    st,
    colors,
    zone,
    hasLengths,
    swim,
    enabled,
    focusId,
    byDistance,
    colourMode,
    zones,
    sport,
    target,
    plotH,
  ]);
}
