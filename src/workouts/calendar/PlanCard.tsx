/*
 * Lists the plan in date order and offers what can be done with it: a new workout, a watch sync,
 * batches for bike computers and a menu for an entry. The plan comes from the `calendar` store and
 * the sending state from the `transfers` store, so a change in either renders the card again. Its
 * only local state is the entry whose menu is open: a row sets it, `EntryMenu` reads it, and
 * closing sets it back to null.
 */
import { useState } from 'react';
import { askBefore } from '../../app/askBefore.ts';
import { ActionMenu } from '../../app/kit/ActionMenu.tsx';
import { Button } from '../../app/kit/Button.tsx';
import { Row } from '../../app/kit/layout.tsx';
import { Section } from '../../app/kit/Section.tsx';
import { StatusLine } from '../../app/kit/StatusLine.tsx';
import { TextLink } from '../../app/kit/TextLink.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { t } from '../../app/texts/texts.ts';
import { fmtDate } from '../../base/dates.ts';
import { either } from '../../base/language.ts';
import { useStore } from '../../base/store.ts';
import { today } from '../../phone/today.ts';
import { byDate, type WorkoutPlanEntry } from '../plan/planStore.ts';
import { DEVICE_LABELS, isBikeComputer } from '../steps/deviceCaps.ts';
import { offeredDevices } from './calendarState.ts';
import { newWorkout } from './EditorSheet.tsx';
import { PlanRow } from './PlanRow.tsx';
import { SyncStatus } from './SyncStatus.tsx';
import type { CalendarPartProps } from './transfers.ts';
import type { WorkoutCalendar } from './workoutCalendar.ts';

/** Shows the plan by date, and sends it to devices. */
export function PlanCard({ calendar, transfers }: CalendarPartProps) {
  const { plan, mirrorError } = useStore(calendar);
  const { bryton, magene } = useStore(transfers);
  // Holds the entry object itself, not its uid. An entry that is replaced in the plan meanwhile
  // isn't picked up by a menu that is already open.
  const [opened, open] = useState<WorkoutPlanEntry | null>(null);
  return (
    <Section
      title={t.workoutCalendarPlanTitle}
      action={<TextLink label={newWorkout} onPress={calendar.create} />}
      description={
        calendar.devices.watch
          ? either(
              'Your watch guides you through them. It shows the next five. Each sync removes past ones.',
              'Votre montre vous guide pendant ces séances. Elle affiche les cinq prochaines. Chaque envoi retire celles qui sont passées.',
            )
          : undefined
      }
    >
      {!plan.length && <Words tone="muted">{t.workoutCalendarPlanEmpty}</Words>}
      {plan.toSorted(byDate).map((entry) => (
        <PlanRow key={entry.uid} entry={entry} forWatch={calendar.devices.watch} onMenu={() => open(entry)} />
      ))}
      {plan.length > 0 && (
        <Words as="small" tone="muted">
          {either(
            'Tap a workout to edit, send or remove it.',
            'Touchez une séance pour la modifier, l’envoyer ou la supprimer.',
          )}
        </Words>
      )}
      {calendar.devices.watch && <SyncStatus transfers={transfers} />}
      {bikesOf(calendar).length > 0 && <BikeBatches calendar={calendar} transfers={transfers} />}
      {[bryton, magene].map(({ status }) => status && <StatusLine key={status} text={status} />)}
      {mirrorError !== '' && (
        <Words tone="warning" live>
          {mirrorError}
        </Words>
      )}
      <EntryMenu entry={opened} calendar={calendar} transfers={transfers} onClose={() => open(null)} />
    </Section>
  );
}

/** Returns the bike computers that are available. */
const bikesOf = (calendar: WorkoutCalendar) => offeredDevices(calendar.devices).filter(isBikeComputer);

/**
 * Draws one button for each available bike computer. The ids from `bikesOf` index both the
 * `transfers` state and `names`, so a further device needs a key in each. For example, `{ watch:
 * false, bryton: true, magene: null }` offers only `bryton`, which gives one button.
 */
function BikeBatches({ calendar, transfers }: CalendarPartProps) {
  const state = useStore(transfers);
  const names = { bryton: 'Bryton', magene: 'Magene' };
  return (
    <Row>
      {bikesOf(calendar).map((id) => (
        <Button
          key={id}
          label={
            state[id].isSending
              ? either('Sending…', 'Envoi…')
              : either(`Send upcoming to ${names[id]}`, `Envoyer les prochaines au ${names[id]}`)
          }
          disabled={state[id].isSending}
          onPress={() => transfers.sendAll(id)}
        />
      ))}
    </Row>
  );
}

interface EntryMenuProps extends CalendarPartProps {
  /**
   * Null while no menu is open.
   */
  entry: WorkoutPlanEntry | null;
  onClose(): void;
}

function EntryMenu({ entry, calendar, transfers, onClose }: EntryMenuProps) {
  const state = useStore(transfers);
  // Has to come after `useStore`: React needs the same hooks in the same order on each render,
  // whether an entry is open or not.
  if (!entry) return null;
  // An entry may lack its workout. Then the items to edit, send and compile are hidden, and
  // removing is what remains.
  const hasWorkout = entry.workout !== undefined;
  return (
    <ActionMenu
      visible
      title={`${fmtDate(entry.date)} · ${entry.workoutName}`}
      onClose={onClose}
      items={[
        { label: either('Edit', 'Modifier'), visible: hasWorkout, onPress: () => calendar.edit(entry) },
        ...bikesOf(calendar).map((id) => ({
          label: either(`Send to ${DEVICE_LABELS[id]}`, `Envoyer au ${DEVICE_LABELS[id]}`),
          visible: hasWorkout,
          disabled: state[id].isSending,
          // Sends just this entry, while the batch button passes only the device id. Both read the
          // same `isSending` flag of their device, so while it is set, neither can start another
          // transfer to that device.
          onPress: () => transfers.sendOne(id, entry),
        })),
        {
          label: t.intervalsGenerateBtn,
          visible: calendar.devices.watch && hasWorkout && !entry.compiled && !isBikeComputer(entry.device),
          // Offered only where a program is both useful and absent: a watch is connected, the
          // entry has a workout but no `compiled` program, and it isn't planned for a bike
          // computer.
          onPress: () => calendar.compile(entry),
        },
        {
          label: either('Remove workout', 'Supprimer la séance'),
          tone: 'alert',
          // Pressing the item leads to the question first. `calendar.remove` is handed to
          // `askBefore` as a function and isn't called here.
          onPress: () =>
            askBefore(
              entry,
              {
                title: either(`Remove “${entry.workoutName}”?`, `Supprimer « ${entry.workoutName} » ?`),
                message: goingText(entry),
                yes: either('Remove', 'Supprimer'),
                isDestructive: true,
              },
              calendar.remove,
            ),
        },
      ]}
    />
  );
}

/** Says what a removal also changes on intervals.icu, and what it doesn't. */
function goingText({ icuOwned, icuEventId, date }: WorkoutPlanEntry): string | undefined {
  // Only an explicit `false` marks a workout that was imported, so this branch also takes entries
  // where the flag isn't set. An entry without an event id has nothing to mention, and the
  // question then appears without a message.
  if (icuOwned !== false) {
    return icuEventId
      ? either('It will also be removed from intervals.icu.', 'Elle sera aussi supprimée d’intervals.icu.')
      : undefined;
  }
  // Compares text, so both days must be in a form that sorts by date. An imported workout of today
  // still gets the warning below, while one of yesterday gets no message.
  if (date < today()) return undefined;
  return either(
    'It stays on intervals.icu, and the next import will bring it back.',
    'Elle reste sur intervals.icu, et le prochain import la ramènera.',
  );
}
