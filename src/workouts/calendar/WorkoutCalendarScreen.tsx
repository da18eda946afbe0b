import { type RouteProp, useRoute } from '@react-navigation/native';
import { useEffect, useRef, useState } from 'react';
import type { ScrollView } from 'react-native';
import { Page } from '../../app/kit/Page.tsx';
import { Section } from '../../app/kit/Section.tsx';
import type { RouteParams } from '../../app/routes.ts';
import { either } from '../../base/language.ts';
import { useStore } from '../../base/store.ts';
import { useReadOffWatch } from '../../devices/watch/linkedWatch.ts';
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
  const scroll = useRef<ScrollView>(null);
  const editorY = useRef(0);
  const editing = useStore(calendar, (state) => state.editing);
  useEffect(() => {
    calendar.open();
  }, [calendar]);
  useReadOffWatch(calendar.hearWatch);
  // Whoever edits an entry has its row before their eyes, far below the editor.
  useEffect(() => {
    if (editing !== null) scroll.current?.scrollTo({ y: editorY.current, animated: true });
  }, [editing]);
  return (
    <Page scrollRef={scroll}>
      <Section
        description={
          params.watch
            ? either(
                'Plan your workouts by day, and your watch leads you through them. It shows the next five; past ones leave it with each sync.',
                'Prévoyez vos séances jour par jour, et votre montre vous y guide. Elle affiche les cinq prochaines ; celles qui sont passées la quittent à chaque envoi.',
              )
            : either(
                'Plan your workouts by day, and send them to your bike computer.',
                'Prévoyez vos séances jour par jour, et envoyez-les à votre compteur.',
              )
        }
      />
      <ImportCard transfers={transfers} />
      <EditorCard
        calendar={calendar}
        transfers={transfers}
        onLayout={({ nativeEvent }) => {
          editorY.current = nativeEvent.layout.y;
        }}
      />
      <PlanCard calendar={calendar} transfers={transfers} />
    </Page>
  );
}
