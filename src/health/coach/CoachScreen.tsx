import { useFocusEffect } from '@react-navigation/native';
import { useCallback, useEffect, useRef, useState } from 'react';
import type { ScrollView } from 'react-native';
import { Card } from '../../app/kit/Card.tsx';
import { LoadingFace } from '../../app/kit/faces.tsx';
import { Row, Stack } from '../../app/kit/layout.tsx';
import { Page } from '../../app/kit/Page.tsx';
import { Section } from '../../app/kit/Section.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { useToday } from '../../app/useToday.ts';
import { wholeNumber, written } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import { useStore } from '../../base/store.ts';
import { SettingsButton } from '../SettingsButton.tsx';
import { TroubleCard } from '../TroubleCard.tsx';
import { ChatCard } from './ChatCard.tsx';
import { createCoach } from './coach.ts';
import { FitnessChart } from './FitnessChart.tsx';
import type { Readiness } from './readiness.ts';
import { TodayCard } from './TodayCard.tsx';
import type { IntensityBand, WorkoutPick } from './workoutPicks.ts';

export function CoachScreen() {
  const [coach] = useState(createCoach);
  const { data, refreshing, isConnected, error, messages } = useStore(coach);
  const today = useToday();
  const { readiness, picks, chart } = data;
  const page = useRef<ScrollView>(null);
  useFocusEffect(useCallback(() => coach.show(today), [coach, today]));
  // The conversation stands at the end of the page, and grows there.
  useEffect(() => {
    if (messages.length) page.current?.scrollToEnd({ animated: true });
  }, [messages]);

  return (
    <Page scrollRef={page} refreshing={refreshing && !!readiness} onRefresh={coach.load}>
      {refreshing && !readiness && <LoadingFace />}
      <TroubleCard text={error} />
      {!refreshing && !readiness && !error && <NothingYet />}
      {readiness && (
        <>
          <TodayCard readiness={readiness} />
          {picks.length > 0 && <PicksCard picks={picks} />}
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

const NothingYet = () => (
  <Section
    description={either(
      'No training load yet. Sync an activity from your watch, or connect intervals.icu for the fitness and fatigue it tracks across every device.',
      'Pas encore de charge d’entraînement. Synchronisez une activité de la montre, ou connectez intervals.icu pour la forme et la fatigue qu’il suit sur tous vos appareils.',
    )}
  >
    <SettingsButton />
  </Section>
);

const INTENSITIES: Record<IntensityBand, string> = {
  recovery: either('recovery', 'récupération'),
  endurance: 'endurance',
  tempo: 'tempo',
  hard: either('hard', 'intense'),
};

const PicksCard = ({ picks }: { picks: readonly WorkoutPick[] }) => (
  <Section title={either("Today's picks", 'Séances du jour')}>
    {picks.map(({ name, durationSec, intensity, intensityFactor, load }) => (
      <Stack key={name} gap={2}>
        <Row wrap={false} spread>
          <Words as="strong" lines={2} style={{ flexShrink: 1 }}>
            {name}
          </Words>
          <Words as="strong" tabular>{`${wholeNumber(durationSec / 60)} min`}</Words>
        </Row>
        <Words tone="muted">
          {`${INTENSITIES[intensity]} · IF ${written(intensityFactor, 2)} · ${wholeNumber(load)} TSS`}
        </Words>
      </Stack>
    ))}
  </Section>
);

/** Where the figures come from. */
function basisText({ basis, hrMoves = 0, durationMoves = 0 }: Readiness, isConnected: boolean): string {
  if (basis === 'intervals') {
    return either(
      'Fitness and fatigue come from intervals.icu, computed across every device you use.',
      'La forme et la fatigue viennent d’intervals.icu, calculées sur tous vos appareils.',
    );
  }
  const advice = isConnected
    ? ''
    : either(
        ' Connect intervals.icu for load from every device.',
        ' Connectez intervals.icu pour la charge de tous vos appareils.',
      );
  if (!hrMoves) {
    return (
      either(
        "Estimated on this phone from each move's duration and sport — no heart rate in recent moves, or max/rest HR not read from the watch yet.",
        'Estimé sur ce téléphone d’après la durée et le sport de chaque activité — pas de fréquence cardiaque récente, ou FC max/repos pas encore lue sur la montre.',
      ) + advice
    );
  }
  const moves = (count: number) =>
    either(count === 1 ? '1 move' : `${count} moves`, `${count} activité${count > 1 ? 's' : ''}`);
  return (
    either(
      `Estimated on this phone: heart-rate load for ${moves(hrMoves)}, duration × sport for ${moves(durationMoves)} without HR.`,
      `Estimé sur ce téléphone : charge cardiaque pour ${moves(hrMoves)}, durée × sport pour ${moves(durationMoves)} sans FC.`,
    ) + advice
  );
}
