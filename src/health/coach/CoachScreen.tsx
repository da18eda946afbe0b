import { useEffect, useRef, useState } from 'react';
import type { ScrollView } from 'react-native';
import { ConnectionsButton } from '../../app/ConnectionsButton.tsx';
import { Button } from '../../app/kit/Button.tsx';
import { Card } from '../../app/kit/Card.tsx';
import { LoadingFace } from '../../app/kit/faces.tsx';
import { Row, Stack } from '../../app/kit/layout.tsx';
import { Page } from '../../app/kit/Page.tsx';
import { Section } from '../../app/kit/Section.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { useIsIntervalsConnected } from '../../app/useIsIntervalsConnected.ts';
import { fmtDate } from '../../base/dates.ts';
import { hoursAndMinutes, wholeNumber } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import { counted } from '../../base/plurals.ts';
import { useStore } from '../../base/store.ts';
import { today } from '../../phone/today.ts';
import { TroubleCard } from '../TroubleCard.tsx';
import { useFreshFigures } from '../useFreshFigures.ts';
import { ChatCard } from './ChatCard.tsx';
import { type Coach, createCoach } from './coach.ts';
import { FitnessChart } from './FitnessChart.tsx';
import type { Readiness } from './readiness.ts';
import { TodayCard } from './TodayCard.tsx';
import type { IntensityBand, WorkoutPick } from './workoutPicks.ts';

export function CoachScreen() {
  const [coach] = useState(createCoach);
  const { data, refreshing, error, isDayOff, messages } = useStore(coach);
  const { readiness, picks, chart } = data;
  const isConnected = useIsIntervalsConnected();
  const page = useRef<ScrollView>(null);
  useFreshFigures(coach.load);
  // The conversation is at the end of the page, and grows there.
  useEffect(() => {
    if (messages.length) page.current?.scrollToEnd({ animated: true });
  }, [messages]);

  return (
    <Page scrollRef={page} refreshing={refreshing && !!readiness} onRefresh={coach.load}>
      {refreshing && !readiness && <LoadingFace />}
      <TroubleCard text={error} onRetry={coach.load} />
      {!refreshing && !readiness && !error && <NothingYet />}
      {isDayOff && <DayOffCard coach={coach} />}
      {readiness && (
        <>
          {!isDayOff && <TodayCard readiness={readiness} />}
          {!isDayOff && picks.length > 0 && <PicksCard picks={picks} />}
          {chart.length > 1 && (
            <Card>
              <FitnessChart chart={chart} />
            </Card>
          )}
          <Words as="small" tone="muted">
            {basisText(readiness, isConnected)}
          </Words>
        </>
      )}
      <ChatCard coach={coach} />
    </Page>
  );
}

const DayOffCard = ({ coach }: { coach: Coach }) => (
  <Section
    title={either('No workout today', 'Pas de séance aujourd’hui')}
    description={either(
      'You told the coach about something that only a doctor can judge.',
      'Vous avez parlé au coach de quelque chose que seul un médecin peut évaluer.',
    )}
  >
    <Button
      label={either('I feel fine', 'Je vais bien')}
      variant="outline"
      grow={false}
      onPress={coach.endDayOff}
    />
  </Section>
);

const NothingYet = () => (
  <Section
    description={either(
      'The coach needs a few of your activities to go by. Read activities from your device or import them, or connect intervals.icu, which works out fitness and fatigue from everything it receives.',
      'Le coach a besoin de quelques activités pour vous conseiller. Récupérez celles de votre appareil, importez-en, ou connectez intervals.icu, qui calcule la condition physique et la fatigue à partir de tout ce qu’il reçoit.',
    )}
  >
    <ConnectionsButton />
  </Section>
);

const INTENSITIES: Record<IntensityBand, string> = {
  recovery: either('recovery', 'récupération'),
  endurance: 'endurance',
  tempo: 'tempo',
  hard: either('hard', 'intense'),
};

const PicksCard = ({ picks }: { picks: readonly WorkoutPick[] }) => (
  <Section title={either('Pick one for today', 'Aujourd’hui, au choix')}>
    {picks.map(({ name, durationSec, intensity, load }) => (
      <Stack key={name} gap={2}>
        <Row wrap={false} spread>
          <Words as="strong" lines={2} style={{ flexShrink: 1 }}>
            {name}
          </Words>
          <Words as="strong" tabular>
            {hoursAndMinutes(durationSec)}
          </Words>
        </Row>
        <Words tone="muted">
          {`${INTENSITIES[intensity]} · ${either('training load', 'charge d’entraînement')} ${wholeNumber(load)}`}
        </Words>
      </Stack>
    ))}
  </Section>
);

/** Says where the figures come from. */
function basisText(readiness: Readiness, isConnected: boolean): string {
  const { basis, reportedUntil = '', hrMoves, durationMoves } = readiness;
  if (basis === 'intervals') {
    const upTo =
      reportedUntil < today()
        ? either(` up to ${fmtDate(reportedUntil)}`, ` jusqu’au ${fmtDate(reportedUntil)}`)
        : '';
    return either(
      `Fitness and fatigue come from intervals.icu${upTo}. Activities on this device that it doesn’t count are added.`,
      `La condition physique et la fatigue viennent d’intervals.icu${upTo}. Les activités de cet appareil qu’il ne compte pas s’y ajoutent.`,
    );
  }
  const activities = (count: number) => counted(count, 'activity|activities', 'activité');
  const sources = [
    hrMoves &&
      either(`the heart rate of ${activities(hrMoves)}`, `la fréquence cardiaque de ${activities(hrMoves)}`),
    durationMoves &&
      either(
        `the duration and sport of ${activities(durationMoves)}`,
        `la durée et le sport de ${activities(durationMoves)}`,
      ),
  ]
    .filter(Boolean)
    .join(either(' and ', ' et '));
  const advice = either(
    ' Connect intervals.icu to include activities that exist only there.',
    ' Connectez intervals.icu pour inclure les activités qui n’existent que là-bas.',
  );
  const from = sources || either('your activities', 'vos activités');
  return either(`Estimated here from ${from}.`, `Estimé ici d’après ${from}.`) + (isConnected ? '' : advice);
}
