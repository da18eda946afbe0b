import { useState } from 'react';
import { StyleSheet, Text } from 'react-native';
import { Button } from '../app/kit/Button.tsx';
import { Card } from '../app/kit/Card.tsx';
import { Section } from '../app/kit/Section.tsx';
import { Words } from '../app/kit/Words.tsx';
import { type ShownActivity, useAppNavigation } from '../app/routes.ts';
import { sportTitle } from '../app/texts/sportTitles.ts';
import { textSize, useColors } from '../app/theme.tsx';
import { either } from '../base/language.ts';
import { useStore } from '../base/store.ts';
import type { GpxMetadata } from '../library/formats/activityGpx.ts';
import { RANKING_SERVICE_LABEL } from '../services/rankingClient.ts';
import type { ActivityMap } from './map/activityMap.ts';
import { ActivityPanel } from './panel/ActivityPanel.tsx';
import type { SpeedSessionStats } from './speed/analyseSession.ts';
import { SpeedStatsPanel } from './speed/SpeedPanel.tsx';

interface PanelAreaProps {
  activity: ShownActivity;
  summary: GpxMetadata | null;
  /** The session's file; null without one, undefined while it is looked up. */
  source: string | null | undefined;
  /** The activity's recording was fetched: the session's file may be another one now. */
  onRecording(): void;
  map: ActivityMap;
}

/** Sports under sail or kite and on a board, which are about speed before all else. */
const SPEED_SPORTS = new Set([
  'Windsurfing',
  'Sailing',
  'Kitesurfing / kiting',
  'Surfing',
  'Standup paddling',
]);

/** What the activity's files tell, below the map. */
export function PanelArea({ activity, summary, source, onRecording, map }: PanelAreaProps) {
  const [failedSource, setFailedSource] = useState<string>();
  const view = useStore(map, (state) => state.view);
  if (source === undefined) return null;
  const speed = !source ? (
    <NoSource />
  ) : source === failedSource ? (
    <NoSpeeds />
  ) : (
    <SpeedStatsPanel
      smlPath={source}
      title={sportTitle(activity.activity_type)}
      known={knownStats(activity, summary)}
      onFailed={() => setFailedSource(source)}
    />
  );
  const isSpeedFirst = SPEED_SPORTS.has(activity.activity_type);
  return (
    <>
      {isSpeedFirst && speed}
      <ActivityPanel
        activity={activity}
        meta={summary}
        hasMap
        mapView={view}
        onRecording={onRecording}
        {...map.hooks}
      />
      {!isSpeedFirst && speed}
    </>
  );
}

/** One figure on all screens. */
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

const NoSpeeds = () => (
  <Card>
    <Words tone="muted">
      {either(
        'No speeds can be worked out from this activity’s file: it lacks positions with their times.',
        'Impossible de calculer des vitesses à partir du fichier de cette activité : il lui manque des positions horodatées.',
      )}
    </Words>
  </Card>
);

function NoSource() {
  const colors = useColors();
  const navigation = useAppNavigation();
  return (
    <Section
      title={either('No FIT or GPX file for this activity', 'Pas de fichier FIT ou GPX pour cette activité')}
      style={styles.card}
    >
      <Text style={[styles.text, { color: colors.mutedText }]}>
        {either(
          `The dravik Speed figures and the upload to ${RANKING_SERVICE_LABEL} need the session’s file. Import it in Settings, or load your activities again on Home with the watch plugged in.`,
          `Les statistiques dravik Speed et l’envoi à ${RANKING_SERVICE_LABEL} ont besoin du fichier de la session. Importez-le depuis Paramètres, ou rechargez vos activités depuis l’accueil avec la montre branchée.`,
        )}
      </Text>
      <Button
        label={either('Go to Home', 'Aller à l’accueil')}
        grow={false}
        onPress={() => navigation.navigate('Home')}
      />
    </Section>
  );
}

const styles = StyleSheet.create({
  card: { marginBottom: 0, gap: 12 },
  text: { fontSize: textSize.body, lineHeight: 19 },
});
