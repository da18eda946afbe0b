import { type RouteProp, useRoute } from '@react-navigation/native';
import { useEffect, useState } from 'react';
import { Page } from '../../app/kit/Page.tsx';
import { Section } from '../../app/kit/Section.tsx';
import { Words } from '../../app/kit/Words.tsx';
import type { RouteParams } from '../../app/routes.ts';
import { t } from '../../app/texts/texts.ts';
import { EditorCard } from './EditorCard.tsx';
import { ImportCard } from './ImportCard.tsx';
import { PlanCard } from './PlanCard.tsx';
import { createTransfers } from './transfers.ts';
import { createWorkoutCalendar } from './workoutCalendar.ts';

/** Plans workouts for the watch and the bike computers. */
export function WorkoutCalendarScreen() {
  const { params = { watch: true } } = useRoute<RouteProp<RouteParams, 'WorkoutCalendar'>>();
  const [{ calendar, transfers }] = useState(() => {
    const { watch = false, bryton = false, magene = null } = params;
    const made = createWorkoutCalendar({ watch, bryton, magene });
    return { calendar: made, transfers: createTransfers(made) };
  });
  useEffect(() => {
    calendar.open();
  }, [calendar]);
  return (
    <Page>
      <Section>
        <Words as="small" tone="warning">
          {t.workoutCalendarWarning}
        </Words>
      </Section>
      <ImportCard transfers={transfers} />
      <EditorCard calendar={calendar} transfers={transfers} />
      <PlanCard calendar={calendar} transfers={transfers} />
    </Page>
  );
}
