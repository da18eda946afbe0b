/*
 * Lets the user describe one move and writes it to the watch under today's date. The inputs are
 * kept as typed and checked on each render, and the button stays disabled while there is a problem
 * or a write is under way. The writer reports its progress into the card's state, which decides
 * between the busy line, the error and the button.
 */
import { useState } from 'react';
import { BusyLine } from '../../app/kit/BusyLine.tsx';
import { Button } from '../../app/kit/Button.tsx';
import { ChoiceChips } from '../../app/kit/ChoiceChips.tsx';
import { FieldRow } from '../../app/kit/FieldRow.tsx';
import { Row } from '../../app/kit/layout.tsx';
import { Problem } from '../../app/kit/Problem.tsx';
import { Section } from '../../app/kit/Section.tsx';
import { t } from '../../app/texts/texts.ts';
import { typedMinutes } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import { isUnderWay } from '../../devices/watch/reportedJob.ts';
import { showAlert } from '../../phone/dialogs.ts';
import { phone } from '../../phone/phone.ts';
import { leadingNumber } from './intervalWorkout.ts';
import { type MovesProgress, writePlannedMoves } from './plannedMoves.ts';

const SPORTS = [
  { value: 3, label: either('Running', 'Course à pied') },
  { value: 4, label: either('Cycling', 'Vélo') },
  { value: 12, label: either('Walking', 'Marche') },
];

/**
 * The limit itself is accepted: 65535 passes and 65536 is refused.
 */
const LONGEST_MINUTES = 65535;

/** Writes a move for today into the watch's own plan. */
export function PlannedMoveCard() {
  const [name, setName] = useState(either('Long run', 'Sortie longue'));
  const [duration, setDuration] = useState('60');
  const [intensity, setIntensity] = useState('3');
  const [activityId, setActivityId] = useState(3);
  // Starts as done, so that the button is available before anything has been written.
  const [progress, setProgress] = useState<MovesProgress>({ phase: 'done' });
  const isBusy = isUnderWay(progress);
  const durationMinutes = typedMinutes(duration);
  // By "1:30", some people mean an hour and a half, and others a minute and a half. The watch only takes whole minutes.
  const isClear = Number.isInteger(durationMinutes) && !/^\s*\d+:\d*\s*$/.test(duration);
  // Readability is tested first, because a duration that is NaN would slip through the comparison
  // with the limit. Text such as “1:30” or “90:” is refused even if it could be read as a number.
  const problem = !isClear
    ? either(
        'Enter the duration in whole minutes, like 90 or 1h30.',
        'Saisissez la durée en minutes entières, par exemple 90 ou 1h30.',
      )
    : durationMinutes > LONGEST_MINUTES
      ? either(
          `The watch accepts 0 to ${LONGEST_MINUTES} minutes.`,
          `La montre accepte de 0 à ${LONGEST_MINUTES} minutes.`,
        )
      : null;

  // Runs only from the button, which is disabled while there is a problem, so the duration is a
  // whole number within the limit by then.
  const write = async () => {
    // Read at the press rather than on opening, so a card left open past midnight uses the new
    // day.
    const today = new Date(phone().clock.now());
    // The intensity is sent one lower than typed and held between 0 and 4: 3 becomes 2, 9 becomes
    // 4 and 0 stays 0. A name of nothing but spaces is replaced by a general one.
    const move = {
      activityId,
      durationMinutes,
      intensity: Math.min(4, Math.max(0, leadingNumber(intensity) - 1)),
      name: name.trim() || either('Workout', 'Séance'),
    };
    // Taken in the phone's local time. JavaScript counts months from 0, so January needs the 1
    // added.
    const date = { year: today.getFullYear(), month: today.getMonth() + 1, day: today.getDate() };
    // The message appears only after a successful write. A failure is shown in the card through
    // the reported progress.
    if (await writePlannedMoves([move], date, setProgress)) {
      showAlert(t.experimentalIntervals, t.intervalsWritten);
    }
  };
  return (
    <Section title={t.intervalsPlannedSection} description={t.intervalsPlannedDesc}>
      <Row>
        <FieldRow caption={t.intervalsName} value={name} onChangeText={setName} />
      </Row>
      <Row>
        <FieldRow
          caption={t.intervalsDuration}
          inputMode="text"
          value={duration}
          onChangeText={setDuration}
        />
        <FieldRow
          caption={t.intervalsIntensity}
          inputMode="numeric"
          value={intensity}
          onChangeText={setIntensity}
        />
      </Row>
      <Problem text={problem} />
      <ChoiceChips label="Sport" choices={SPORTS} value={activityId} onChoose={setActivityId} />
      {isBusy && <BusyLine text={progress.phase === 'waiting' ? t.watchInUse : t.intervalsWriting} />}
      {progress.phase === 'error' && <Problem text={progress.error} />}
      <Button label={t.intervalsWriteBtn} disabled={isBusy || problem !== null} onPress={write} />
    </Section>
  );
}
