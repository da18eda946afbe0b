import { type ReactNode, useEffect, useState } from 'react';
import type { View } from 'react-native';
import { Button } from '../app/kit/Button.tsx';
import { Card } from '../app/kit/Card.tsx';
import { Fold } from '../app/kit/Fold.tsx';
import { Section } from '../app/kit/Section.tsx';
import { type ShownActivity, useAppNavigation } from '../app/routes.ts';
import { sportTitle } from '../app/texts/sportTitles.ts';
import { either } from '../base/language.ts';
import { createStore, useStore } from '../base/store.ts';
import type { GpxMetadata } from '../library/formats/activityGpx.ts';
import { RANKING_SERVICE_LABEL } from '../services/rankingClient.ts';
import type { ActivityMap } from './map/activityMap.ts';
import { ActivityPanel } from './panel/ActivityPanel.tsx';
import { isSpeedSport } from './panel/activityFacts.ts';
import { ownForm } from './share/exportFiles.ts';
import type { SpeedSessionStats } from './speed/analyseSession.ts';
import { SpeedStatsPanel } from './speed/SpeedPanel.tsx';
import { createSpeedPanel, type SpeedPanel, type SpeedPanelState } from './speed/speedPanelState.ts';

interface PanelAreaProps {
  activity: ShownActivity;
  summary: GpxMetadata | null;
  /** The activity's own file; null without one, undefined while it is being looked for. */
  source: string | null | undefined;
  /** Whether the track has times. Without them, only the device's own file may contain speeds. */
  hasTimes: boolean;
  /** Called when the activity's recording was fetched, because its file may be another one now. */
  onRecording(): void;
  map: ActivityMap;
  onScrollTo(part: View): void;
  /** The gear that was used. */
  gear: ReactNode;
}

/** The panels below the map, made from the activity's files. */
export function PanelArea(props: PanelAreaProps) {
  const { activity, summary, source, hasTimes, onRecording, onScrollTo, map, gear } = props;
  const view = useStore(map, (state) => state.view);
  const speeds = useSpeedPanel(source);
  const hasSpeeds = useStore(speeds ?? NO_SPEEDS, ({ result }) => !!result);
  // Once the panel is on top it stays there, even while other options are tried.
  const [isOnTop, setOnTop] = useState(false);
  if (hasSpeeds && !isOnTop) setOnTop(true);
  const isForSpeed = isSpeedSport(activity);
  const tool = speeds && (
    <SpeedStatsPanel
      panel={speeds}
      title={sportTitle(activity.activity_type)}
      known={knownStats(activity, summary)}
    />
  );
  return (
    <>
      {isForSpeed && isOnTop && <Card>{tool}</Card>}
      <ActivityPanel
        activity={activity}
        meta={summary}
        hasMap
        mapView={view}
        onRecording={onRecording}
        onScrollTo={onScrollTo}
        {...map.hooks}
      >
        {isForSpeed && !isOnTop && tool && <Card>{tool}</Card>}
        {isForSpeed && source === null && <NoSource />}
        {gear}
      </ActivityPanel>
      {!isForSpeed && (hasTimes || ownForm(source)) && tool && (
        <Card style={{ paddingVertical: 4 }}>
          <Fold title={either('Speed analysis in knots', 'Analyse de vitesse en nœuds')}>{tool}</Fold>
        </Card>
      )}
    </>
  );
}

/** The figures from the list, so that all screens show the same. */
function knownStats(
  { distance_m, duration_s }: ShownActivity,
  summary: GpxMetadata | null,
): Partial<SpeedSessionStats> {
  return {
    ...(distance_m > 0 && { distanceM: distance_m }),
    ...(duration_s > 0 && { durationMs: duration_s * 1000 }),
    ...(summary?.avgHr && { hrAvg: summary.avgHr }),
    ...(summary?.maxHr && { hrMax: summary.maxHr }),
  };
}

const NO_SPEEDS = createStore<Pick<SpeedPanelState, 'result'>>({ result: null });

function useSpeedPanel(source: string | null | undefined): SpeedPanel | null {
  const [panel, setPanel] = useState<SpeedPanel | null>(null);
  if (source && !panel) setPanel(createSpeedPanel(source));
  useEffect(() => {
    if (source) panel?.readFrom(source);
  }, [panel, source]);
  useEffect(() => panel?.close, [panel]);
  return panel;
}

function NoSource() {
  const navigation = useAppNavigation();
  return (
    <Section
      title={either('No FIT or GPX file for this activity', 'Pas de fichier FIT ou GPX pour cette activité')}
      description={either(
        `The speed analysis and ${RANKING_SERVICE_LABEL} need it. Load it on Home, from a file or from the device.`,
        `L’analyse de vitesse et ${RANKING_SERVICE_LABEL} en ont besoin. Chargez-le depuis l’accueil, à partir d’un fichier ou de l’appareil.`,
      )}
    >
      <Button
        label={either('Go to Home', 'Aller à l’accueil')}
        grow={false}
        onPress={() => navigation.navigate('Home')}
      />
    </Section>
  );
}
