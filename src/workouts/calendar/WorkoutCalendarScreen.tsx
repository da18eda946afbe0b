/*
 * Creates the calendar and its transfers for one visit to the screen and hands them to the cards
 * and sheets, which work together through them. The route parameters choose the devices, and an
 * effect opens the calendar after the first render.
 */
import { type RouteProp, useRoute } from '@react-navigation/native';
import { useEffect, useState } from 'react';
import { Column, Columns } from '../../app/kit/layout.tsx';
import { Page } from '../../app/kit/Page.tsx';
import type { RouteParams } from '../../app/routes.ts';
import { reachesWatches } from '../../devices/watch/bleLink.ts';
import { useReadOffWatch } from '../../devices/watch/linkedWatch.ts';
import { CompileSheet } from './CompileSheet.tsx';
import { EditorSheet } from './EditorSheet.tsx';
import { ImportCard } from './ImportCard.tsx';
import { PlanCard } from './PlanCard.tsx';
import { createTransfers } from './transfers.ts';
import { createWorkoutCalendar } from './workoutCalendar.ts';

/** Plans workouts for the watch and the bike computers. */
export function WorkoutCalendarScreen() {
  const hasWatches = reachesWatches();
  // Without parameters, either the watch or `bryton` is on, never both. This default replaces the
  // whole object: if the route passes only `magene`, the other two become false below.
  const { params = { watch: hasWatches, bryton: !hasWatches } } =
    useRoute<RouteProp<RouteParams, 'WorkoutCalendar'>>();
  // State keeps this pair while the screen is mounted, so later parameter changes have no effect,
  // and `transfers` stays tied to the calendar it was made from.
  const [{ calendar, transfers }] = useState(() => {
    const { watch = false, bryton = false, magene = null } = params;
    const made = createWorkoutCalendar({ watch, bryton, magene });
    return { calendar: made, transfers: createTransfers(made) };
  });
  useEffect(() => {
    calendar.open();
  }, [calendar]);
  useReadOffWatch(calendar.hearWatch);
  return (
    <Page isWide>
      <Columns>
        <Column>
          <PlanCard calendar={calendar} transfers={transfers} />
        </Column>
        <Column>
          <ImportCard transfers={transfers} />
        </Column>
      </Columns>
      <EditorSheet calendar={calendar} transfers={transfers} />
      <CompileSheet calendar={calendar} />
    </Page>
  );
}
