/*
 * Lays out the charts tab: the chart, the controls for its axis, zoom and lines, and texts on the
 * visible section and the workout. The parts talk to each other through the panel store alone: a
 * chip or a gesture changes it, and the parts that read it render again with the new values. The
 * zoom lives in a store of its own, `panel.stretch`, which only the chart and the selection read.
 * A view with lengths has its own choices and legend in place of the axis, zoom, selection and
 * line controls.
 */
import { Row, Stack } from '../../app/kit/layout.tsx';
import { PickChip } from '../../app/kit/PickChip.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { fmtClock } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import { useStore } from '../../base/store.ts';
import { ActivityChart } from '../charts/ActivityChart.tsx';
import type { ChartPageData } from '../charts/chartPageData.ts';
import { sectionSummary } from '../figures/channels.ts';
import { workoutLines } from '../figures/guidedWorkouts.ts';
import { ActivityViewConfig } from '../figures/viewConfig.ts';
import type { ActivityPanelStore } from './activityPanel.ts';
import { ColourModes } from './ColourModes.tsx';
import type { PanelColours } from './panelColours.ts';
import type { PanelView } from './panelView.ts';
import { LengthChoices, LengthsLegend } from './SwimLengths.tsx';
import { useChartData } from './useChartData.ts';

interface ChartsTabProps {
  panel: ActivityPanelStore;
  hasMap: boolean;
  view: PanelView;
  colours: PanelColours;
}

/**
 * `useChartData` combines the state, the view and the colours once here, and the result goes down
 * to the chart.
 */
export function ChartsTab({ panel, hasMap, view, colours }: ChartsTabProps) {
  const state = useStore(panel);
  const data = useChartData(state, view, colours);
  // `target` is the planned workout, if there is one. Its length is taken from the end of its last
  // block, so `blocks` must not be empty. The texts of `workoutLines` are keyed by their start,
  // which therefore has to differ from line to line.
  const { streams, target } = state;
  // The chart comes directly below the tabs, because anything above it could move it under the user's fingers.
  return (
    <Stack gap={12}>
      {view.hasLengths ? <LengthChoices panel={panel} /> : <AxisAndZoom panel={panel} view={view} />}
      <Chart panel={panel} data={data} />
      {!view.hasLengths && (
        <>
          <Selection panel={panel} view={view} />
          <Lines panel={panel} view={view} colours={colours} hasMap={hasMap} />
        </>
      )}
      {target && !view.hasLengths && (
        <Words tone="muted">
          {either(
            `Planned on intervals.icu: ${target.name} (${fmtClock(target.blocks.at(-1)!.t1)}). Its power targets are the shaded blocks behind your power, on the time axis.`,
            `Prévu sur intervals.icu : ${target.name} (${fmtClock(target.blocks.at(-1)!.t1)}). Ses objectifs de puissance sont les blocs ombrés derrière votre puissance, sur l’axe du temps.`,
          )}
        </Words>
      )}
      {view.hasLengths && <LengthsLegend state={state} colours={colours} />}
      {workoutLines(streams).map(({ start_s, text }) => (
        <Words key={start_s} tone="muted">
          {text}
        </Words>
      ))}
    </Stack>
  );
}

/**
 * The chart reports its height, and the store keeps it. The tab's content is unmounted while
 * another tab is shown, so a height kept here would be lost on the way back.
 */
function Chart({ panel, data }: { panel: ActivityPanelStore; data: Partial<ChartPageData> }) {
  // Read here and not in `ChartsTab`, so that a zoom gesture doesn't by itself render the whole
  // tab again.
  const { zoom } = useStore(panel.stretch);
  return (
    <ActivityChart
      data={data}
      zoom={zoom}
      height={panel.get().chartHeight}
      onHeight={(chartHeight) => panel.set({ chartHeight })}
      onHover={panel.chartHovered}
      onZoom={panel.chartZoomed}
      onFocus={(focus) => panel.set({ focus })}
    />
  );
}

type PartProps = Pick<ChartsTabProps, 'panel' | 'view'>;

/**
 * One chip for each channel of the view, its dot in the colour of the line.
 */
function Lines({ panel, view, colours, hasMap }: ChartsTabProps) {
  // A channel that has no entry in `channelsOn` counts as off.
  const { channelsOn, colourMode } = useStore(panel);
  return (
    <Row>
      {view.channels.map(({ id, label, color }) => (
        <PickChip
          key={id}
          label={label}
          dot={colours.colors[color as keyof PanelColours['colors']]}
          picked={Boolean(channelsOn[id])}
          onPress={() => panel.toggleChannel(id)}
        />
      ))}
      {/* When there is a map, the colours are chosen next to it. */}
      {!hasMap && view.modes.length > 0 && (
        <ColourModes modes={view.modes} mode={colourMode} onChoose={panel.chooseColourMode} />
      )}
    </Row>
  );
}

/**
 * The factors for `zoomBy` apply to the length of the visible section, not to the magnification.
 * That is why zooming out takes 2 and zooming in 0.5: two presses on plus leave a quarter of the
 * section.
 */
function AxisAndZoom({ panel, view }: PartProps) {
  const { streams, byDistance } = useStore(panel);
  const { chart } = ActivityViewConfig.sports[view.sport];
  // Distance and time are both offered only if distances were recorded and the sport's chart isn't
  // laid out over time. The check with `in` is needed because not every chart configuration has an
  // `x`. With `x` set to 'time', the chips stay hidden even for an activity with distances.
  const hasChoice = Boolean(streams?.streams.dist) && chart && 'x' in chart && chart.x !== 'time';
  return (
    <Row>
      {hasChoice && (
        <>
          <PickChip label="Distance" picked={byDistance} onPress={() => panel.set({ byDistance: true })} />
          <PickChip
            label={either('Time', 'Temps')}
            picked={!byDistance}
            onPress={() => panel.set({ byDistance: false })}
          />
        </>
      )}
      <PickChip label="−" name={either('Zoom out', 'Zoom arrière')} onPress={() => panel.zoomBy(2)} />
      <PickChip label="+" name={either('Zoom in', 'Zoom avant')} onPress={() => panel.zoomBy(0.5)} />
    </Row>
  );
}

/** The numbers for the visible section, or without a zoom, a hint on how to use the chart. */
function Selection({ panel, view }: PartProps) {
  const { streams } = useStore(panel);
  const { zoom } = useStore(panel.stretch);
  // Without streams there is nothing to sum up, so the hint also stands in for a zoom that was set
  // before they have loaded.
  if (!zoom || !streams) {
    return (
      <Words as="small" tone="muted">
        {either(
          'Drag a finger across the chart to read the values; pinch to zoom; double-tap to see everything.',
          'Faites glisser un doigt sur le graphique pour lire les valeurs ; pincez pour zoomer ; touchez deux fois pour tout voir.',
        )}
      </Words>
    );
  }
  // `zoom` is a pair, start and end of the section, and is spread into the last two arguments of
  // `sectionSummary`. The text takes the free width, which leaves the chip at the end of the same
  // line.
  return (
    <Row wrap={false}>
      <Words as="small" tabular style={{ flex: 1 }}>
        {either(
          `Selected: ${sectionSummary(streams, view.enabled, ...zoom)}`,
          `Sélection : ${sectionSummary(streams, view.enabled, ...zoom)}`,
        )}
      </Words>
      <PickChip label={either('Show all', 'Tout afficher')} onPress={panel.showAll} />
    </Row>
  );
}
