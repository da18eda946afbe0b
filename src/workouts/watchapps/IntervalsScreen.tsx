/*
 * Turns the interval fields into a source for the compiler, and installs the app that comes back.
 * The timer card owns the typed fields and hands a compiled app up to the screen, which opens the
 * install sheet for as long as it holds one. The card for planning a move stands between them on
 * the page but shares no state with the timer.
 */
import { useMemo, useState } from 'react';
import { FieldRow } from '../../app/kit/FieldRow.tsx';
import { Row } from '../../app/kit/layout.tsx';
import { Page } from '../../app/kit/Page.tsx';
import { Problem } from '../../app/kit/Problem.tsx';
import { Section } from '../../app/kit/Section.tsx';
import { t } from '../../app/texts/texts.ts';
import { CompilerSteps } from './CompilerSteps.tsx';
import { buildWorkoutRequest, type CompiledApp } from './compiledApp.ts';
import { createCompilerHandOff } from './compilerHandOff.ts';
import { InstallSheet } from './InstallSheet.tsx';
import { installCompiledApp } from './installApp.ts';
import {
  buildWorkout,
  DEFAULT_INTERVALS,
  type IntervalFields,
  intervalsName,
  intervalsProblem,
} from './intervalWorkout.ts';
import { PlannedMoveCard } from './PlannedMoveCard.tsx';

/** Makes an interval timer as a watch app, and plans a move for today. */
export function IntervalsScreen() {
  // Setting this back to null removes the sheet, so the next compiled app gets a new sheet with
  // its own wizard.
  const [compiled, setCompiled] = useState<CompiledApp | null>(null);
  return (
    <Page>
      <TimerCard onCompiled={setCompiled} />
      <PlannedMoveCard />
      {compiled && (
        <InstallSheet
          title={t.intervalsAppSection}
          alertTitle={t.experimentalIntervals}
          install={(place, report) => installCompiledApp(compiled, place, report)}
          onClose={() => setCompiled(null)}
        />
      )}
    </Page>
  );
}

/**
 * Each inner array is one row on the page, and its first field serves as the row's key, so no two
 * rows may start with the same field.
 */
const FIELD_ROWS: { field: keyof IntervalFields; caption: string }[][] = [
  [
    { field: 'warmup', caption: t.intervalsWarmup },
    { field: 'cooldown', caption: t.intervalsCooldown },
  ],
  [
    { field: 'repeats', caption: t.intervalsReps },
    { field: 'work', caption: t.intervalsWork },
    { field: 'rest', caption: t.intervalsRest },
  ],
];

function TimerCard({ onCompiled }: { onCompiled(app: CompiledApp): void }) {
  const [fields, setFields] = useState(DEFAULT_INTERVALS);
  // Kept across renders, or every keystroke would replace the hand-off and lose the source it
  // holds. This relies on onCompiled staying the same function, as a state setter does.
  const handOff = useMemo(() => createCompilerHandOff(t.experimentalIntervals, onCompiled), [onCompiled]);
  // Called with a field's name, it returns the handler for that field. The values stay as typed
  // text, and are checked on each render.
  const change = (field: keyof IntervalFields) => (text: string) => setFields({ ...fields, [field]: text });
  // A problem blocks only the making of a source. A result compiled earlier can still be picked or
  // pasted.
  const problem = intervalsProblem(fields);
  return (
    <Section title={t.intervalsAppSection} description={t.intervalsAppDesc}>
      <Row>
        <FieldRow caption={t.intervalsName} value={fields.name} onChangeText={change('name')} />
      </Row>
      {FIELD_ROWS.map((row) => (
        <Row key={row[0]?.field}>
          {row.map(({ field, caption }) => (
            <FieldRow
              key={field}
              caption={caption}
              inputMode={field === 'repeats' ? 'numeric' : 'text'}
              value={fields[field]}
              onChangeText={change(field)}
            />
          ))}
        </Row>
      ))}
      <Problem text={problem} />
      <CompilerSteps
        handOff={handOff}
        canMake={!problem}
        makeSource={() => buildWorkoutRequest(buildWorkout(fields))}
        name={intervalsName(fields)}
      />
    </Section>
  );
}
