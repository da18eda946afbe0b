/*
 * Derives the panel's view from its state in steps: the sport first, then its zones, and from
 * those the modes, lines, bands and tabs. The steps are memoised separately, so switching a chart
 * line on or off does not compute the positions or bands again.
 */
import { useMemo } from 'react';
import type { ShownActivity } from '../../app/routes.ts';
import { swumLengths } from '../charts/drawSwim.ts';
import { colourBands } from '../figures/colourBands.ts';
import { ActivityViewConfig } from '../figures/viewConfig.ts';
import { zonesFor } from '../figures/zones.ts';
import { sportOf } from './activityFacts.ts';
import type { PanelState, PanelTab } from './activityPanel.ts';
import { positionsOf, reachedPoints } from './mapHooks.ts';
import { availableColourModes, chartChannels } from './panelChoices.ts';

export type PanelView = ReturnType<typeof usePanelView>;

/** Everything that is derived from the streams, the zones and the user's choices. */
export function usePanelView(activity: ShownActivity, state: PanelState) {
  const { streams, zoneGroups, colourMode, channelsOn } = state;
  const sport = sportOf(activity, streams);
  const zones = useMemo(() => zonesFor(zoneGroups, sport), [zoneGroups, sport]);
  const modes = useMemo(() => availableColourModes(sport, streams, zones), [sport, streams, zones]);
  const channels = useMemo(() => chartChannels(sport, streams), [sport, streams]);
  // A line whose id is missing from the user's choices counts as off.
  const enabled = useMemo(() => channels.filter(({ id }) => channelsOn[id]), [channels, channelsOn]);
  const positions = useMemo(() => positionsOf(streams?.streams.lat, streams?.streams.lon), [streams]);
  const reached = useMemo(
    () => (streams ? reachedPoints(positions, streams) : new Set<number>()),
    [positions, streams],
  );
  // Null as long as no colour mode is chosen, which is different from bands without values.
  const bands = useMemo(
    () => (colourMode ? colourBands(ActivityViewConfig, colourMode, streams, zones, sport) : null),
    [colourMode, streams, zones, sport],
  );
  const hasLengths = sport === 'pool_swim' && swumLengths(streams).length > 0;
  const tabs: PanelTab[] = ['overview'];
  // A sport without a configured chart, such as walk, gets no charts tab even if it has data. Pool
  // swims have no channels, so their lengths decide.
  if (ActivityViewConfig.sports[sport].chart && (channels.length || hasLengths)) tabs.push('charts');
  if (streams?.laps_kind === 'pressed' && sport !== 'pool_swim') tabs.push('laps');
  return { sport, zones, modes, channels, enabled, positions, reached, bands, hasLengths, tabs };
}
