/*
 * Draws the form for one workout, whose values all live in the calendar store: the fields show
 * what the store holds and write changes straight back to it. The chosen device decides what else
 * appears. A bike computer gets a button that saves and sends in one go, while other devices get
 * the state of their compiled program. Saving goes through the calendar, and the entry that it
 * returns is what the transfers send.
 */
import { BusyLine } from '../../app/kit/BusyLine.tsx';
import { Button } from '../../app/kit/Button.tsx';
import { ChoiceChips } from '../../app/kit/ChoiceChips.tsx';
import { FieldRow } from '../../app/kit/FieldRow.tsx';
import { Row, Stack } from '../../app/kit/layout.tsx';
import { Problem } from '../../app/kit/Problem.tsx';
import { TitledSheet } from '../../app/kit/TitledSheet.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { t } from '../../app/texts/texts.ts';
import { either } from '../../base/language.ts';
import { useStore } from '../../base/store.ts';
import { DEVICE_LABELS, isBikeComputer } from '../steps/deviceCaps.ts';
import { WorkoutStepsEditor } from '../steps/WorkoutStepsEditor.tsx';
import { CompilerSteps } from '../watchapps/CompilerSteps.tsx';
import {
  dateProblem,
  isOutdated,
  offeredDevices,
  outdatedText,
  swimOf,
  workoutName,
} from './calendarState.ts';
import { canSave } from './editedEntry.ts';
import { offeredModes } from './sportModes.ts';
import type { CalendarPartProps } from './transfers.ts';
import type { WorkoutCalendar } from './workoutCalendar.ts';

/** Plans a new workout for a day, or changes an existing one. */
export function EditorSheet({ calendar, transfers }: CalendarPartProps) {
  // `editing` is null for a new workout, so only the title differs here. Cancel and the sheet's
  // own closing both go through `closeEditor`.
  const { isEditorOpen, editing } = useStore(calendar);
  const title = editing === null ? newWorkout : either('Change this workout', 'Modifier cette séance');
  return (
    <TitledSheet visible={isEditorOpen} title={title} onClose={calendar.closeEditor}>
      <Editor calendar={calendar} transfers={transfers} />
      <Button label={t.cancel} variant="text" tone="muted" onPress={calendar.closeEditor} />
    </TitledSheet>
  );
}

/**
 * Chosen once, while the module loads, so the language has to be known by then. EditorSheet can
 * use it from further up because it reads it only when it renders.
 */
export const newWorkout = either('New workout', 'Nouvelle séance');

/**
 * The mode choice is for the Suunto alone, but the compiling part is for any device that isn't a
 * bike computer. A new kind of device would therefore get the second without the first.
 */
function Editor({ calendar, transfers }: CalendarPartProps) {
  const state = useStore(calendar);
  const { device, name, date, rows, poolLength, words } = state;
  // When nothing is offered, the choice is left out and the device in the store stays as it is. A
  // device without a label is shown by its raw value.
  const devices = offeredDevices(calendar.devices);
  const problem = dateProblem(date);
  return (
    <>
      {devices.length > 0 && (
        <Stack gap={6} caption={either('Create for', 'Créer pour')}>
          <ChoiceChips
            label={either('Create for', 'Créer pour')}
            choices={devices.map((value) => ({ value, label: DEVICE_LABELS[value] ?? value }))}
            value={device}
            onChoose={(chosen) => calendar.set({ device: chosen })}
          />
        </Stack>
      )}
      <Row>
        <FieldRow
          caption={t.workoutCalendarDateLabel}
          value={date}
          onChangeText={(text) => calendar.set({ date: text })}
        />
        <FieldRow
          caption={t.intervalsName}
          value={name}
          onChangeText={(text) => calendar.set({ name: text })}
        />
      </Row>
      <Problem text={problem} />
      {device === 'suunto' && <ModeChoice calendar={calendar} />}
      <WorkoutStepsEditor
        rows={rows}
        device={device}
        swim={swimOf(state)}
        poolLength={poolLength}
        words={words}
        onChange={(next) => calendar.set({ rows: next })}
        onPoolLength={(metres) => calendar.setSwimming({ poolLength: metres })}
        onWords={(language) => calendar.setSwimming({ words: language })}
      />
      {!isBikeComputer(device) && <Compiling calendar={calendar} />}
      <Buttons calendar={calendar} transfers={transfers} />
    </>
  );
}

/** Chooses the sport mode in which the watch guides through the workout. */
function ModeChoice({ calendar }: { calendar: WorkoutCalendar }) {
  // The hint and its Read button appear only when there are no modes and none are being read. When
  // known modes are read again, the busy line appears above the chips, which stay usable.
  const { modes, mode, isReadingModes } = useStore(calendar);
  return (
    <Stack gap={6} caption={t.workoutCalendarModeLabel}>
      {isReadingModes && <BusyLine text={t.appZoneReadingModes} />}
      {modes.length > 0 && (
        <ChoiceChips
          label={t.workoutCalendarModeLabel}
          choices={offeredModes(modes).map(({ name }) => ({ value: name, label: name }))}
          value={mode}
          onChoose={calendar.chooseMode}
        />
      )}
      {!isReadingModes && !modes.length && (
        <Row spread>
          <Words tone="muted" style={{ flexShrink: 1 }}>
            {either(
              'Connect the watch to choose one of its sport modes.',
              'Connectez la montre pour choisir un de ses modes sport.',
            )}
          </Words>
          <Button
            label={either('Read', 'Lire')}
            variant="outline"
            grow={false}
            onPress={calendar.readModes}
          />
        </Row>
      )}
    </Stack>
  );
}

/** Shows the state of the workout's program. */
function Compiling({ calendar }: { calendar: WorkoutCalendar }) {
  // An outdated program isn't hidden: its message turns from success into a warning. That message
  // doesn't depend on `devices.watch`, unlike the steps for compiling. `calendar.source` is passed
  // without an entry here, whereas CompileSheet ties it to a planned one.
  const state = useStore(calendar);
  const isOld = isOutdated(state);
  return (
    <>
      {calendar.devices.watch && (
        <CompilerSteps
          handOff={calendar.handOff}
          makeSource={calendar.source}
          canMake={canSave(state)}
          name={workoutName(state)}
        />
      )}
      {state.pendingApp && (
        <Words tone={isOld ? 'warning' : 'success'} live>
          {isOld
            ? outdatedText()
            : either('Compiled and ready for your watch.', 'Compilée et prête pour votre montre.')}
        </Words>
      )}
    </>
  );
}

/**
 * Save stays available during a transfer, and only the button that also sends waits for it.
 */
function Buttons({ calendar, transfers }: CalendarPartProps) {
  const state = useStore(calendar);
  const { device, editing, pendingApp } = state;
  const bike = isBikeComputer(device) ? device : null;
  // Follows only the chosen bike computer, so a transfer to the other one doesn't disable the
  // button. Without a bike computer it is false.
  const isSending = useStore(transfers, (transfer) => bike !== null && transfer[bike].isSending);
  const isNew = editing === null;
  // A new workout for the watch can't be saved until it has an up-to-date program. If its steps
  // are compiled and the program then becomes outdated, this turns true and Save is disabled. An
  // existing workout in the same state can still be saved, and a bike computer needs no program.
  const lacksProgram = isNew && !bike && (!pendingApp || isOutdated(state));
  // Saves first, because `sendOne` needs the saved entry. If `save` returns none, nothing is sent.
  const saveAndSend = () => {
    const entry = calendar.save();
    if (entry && bike) transfers.sendOne(bike, entry);
  };
  const label = DEVICE_LABELS[device];
  return (
    <Row>
      <Button
        label={isNew ? t.workoutCalendarAddBtn : either('Save', 'Enregistrer')}
        tone="primary"
        disabled={!canSave(state) || lacksProgram}
        onPress={calendar.save}
      />
      {bike && (
        <Button
          label={either(`Save & send to ${label}`, `Enregistrer et envoyer au ${label}`)}
          disabled={!canSave(state) || isSending}
          onPress={saveAndSend}
        />
      )}
    </Row>
  );
}
