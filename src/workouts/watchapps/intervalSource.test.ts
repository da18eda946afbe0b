/*
 * Compares generated programs with expected text, and checks which workouts are refused. The first
 * test pins a whole compile request, so any change to the wording, order or indentation of the
 * generated code shows up there. The others look for a fragment, count matches or expect a
 * message. Steps come from two small builders, one for steps with a duration and one for the marks
 * of a repeat.
 */
import { expect, test } from 'vitest';
import type { WorkoutStep } from '../../library/workouts/workoutSchema.ts';
import { buildCompileRequest, generateSource } from './intervalSource.ts';

const lasting = (typeName: string, durationName: string, value = 1, more: Partial<WorkoutStep> = {}) => ({
  type: { typeName },
  duration: { durationName, value },
  ...more,
});
const mark = (typeName: string, value?: number) => ({ type: { typeName, value } });
const workout = (...steps: WorkoutStep[]) => ({ name: 'w', steps });

test('a timer counts through its steps, beeps outside a target, and says how much is left', () => {
  // Both limits are expected in the program as they stand here, including the fraction.
  const band = { target: { targetName: 'hr', valueRange: { min: 120, max: 140.5 } } };
  const quiet = { notify: { light: false, limitLight: false, beep: false } };
  const [source, variables] = generateSource(
    workout(
      lasting('warmup', 'lap'),
      lasting('interval', 'distance', 400, band),
      lasting('rest', 'time', 60, quiet),
    ),
  );
  // Three steps give phases 1 to 3, and phase 4 means done. The signals at a change belong to the
  // step that begins: entering the quiet rest has neither beep nor light, while entering phase 4
  // has both, as no step is left to turn them off.
  expect(buildCompileRequest(source, variables)).toBe(`/***HEADER***/
PHASE = 0
START_COUNTER = 0
CURRENT_LAP_NUMBER = 0
OUT_OF_RANGE = 0
/***ENDHEADER***/
if (PHASE <= 0) {
	PHASE = 1;
	START_COUNTER = SUUNTO_DURATION;
	CURRENT_LAP_NUMBER = SUUNTO_LAP_NUMBER;
} else {
	if (PHASE == 1 && SUUNTO_LAP_NUMBER > CURRENT_LAP_NUMBER) {
		PHASE = 2;
		START_COUNTER = SUUNTO_DISTANCE;
		CURRENT_LAP_NUMBER = SUUNTO_LAP_NUMBER;
		Suunto.alarmBeep();
		Suunto.light();
	} else if (PHASE == 2 && (SUUNTO_DISTANCE - START_COUNTER) >= 400) {
		PHASE = 3;
		START_COUNTER = SUUNTO_DURATION;
		CURRENT_LAP_NUMBER = SUUNTO_LAP_NUMBER;
	} else if (PHASE == 3 && (SUUNTO_DURATION - START_COUNTER) >= 60) {
		PHASE = 4;
		CURRENT_LAP_NUMBER = SUUNTO_LAP_NUMBER;
		Suunto.alarmBeep();
		Suunto.light();
	}
}

if (PHASE < 1) {
	prefix = "";
	RESULT = 0;
} else if (PHASE == 1) {
	prefix = "Warm";
	postfix = "";
	RESULT = SUUNTO_LAP_NUMBER - CURRENT_LAP_NUMBER;
} else if (PHASE == 2) {
	prefix = "Fast";
	postfix = "m";
	RESULT = 400 - (SUUNTO_DISTANCE - START_COUNTER);
} else if (PHASE == 3) {
	prefix = "Rest";
	postfix = "s";
	RESULT = 60 - (SUUNTO_DURATION - START_COUNTER);
} else {
	prefix = "Done";
	postfix = "";
	RESULT = 0;
}

if (PHASE < 1) {
	OUT_OF_RANGE = 0;
} else if (PHASE == 1) {
	OUT_OF_RANGE = 0;
} else if (PHASE == 2) {
	if (SUUNTO_HR < 120 || SUUNTO_HR > 140.5) {
		if (OUT_OF_RANGE == 0) {
			Suunto.alarmBeep();
			OUT_OF_RANGE = 1;
		}
	} else {
		OUT_OF_RANGE = 0;
	}
} else if (PHASE == 3) {
	OUT_OF_RANGE = 0;
} else {
	OUT_OF_RANGE = 0;
}
`);
});

test('a timer beeps outside the single limit of an open target', () => {
  const atLeast = { target: { targetName: 'hr', valueRange: { min: 150 } } };
  const [source] = generateSource(workout(lasting('interval', 'time', 60, atLeast)));
  // The missing upper limit becomes 9999, so the condition keeps both of its comparisons.
  expect(source).toContain('if (SUUNTO_HR < 150 || SUUNTO_HR > 9999) {');
});

test('a repeat without an end includes everything after it', () => {
  const [source, variables] = generateSource(
    workout(mark('repeatStart', 2), lasting('interval', 'time'), lasting('recovery', 'time')),
  );
  // Two steps in two rounds make four phases, and the display part writes one prefix for each.
  expect(source.match(/prefix = "(Fast|Rec)"/g)).toHaveLength(4);
  expect(variables).not.toContain('OUT_OF_RANGE');
});

// The refusals come from different stages: the misplaced marks fail before repeats are expanded,
// the energy step fails when it is turned into a phase, and the count of 0 fails only because no
// phases remain. Each message here is a part of the full one.
test.each([
  ['only a repeat with a count of 0', [mark('repeatStart', 0), lasting('interval', 'time')], 'no real steps'],
  [
    'a repeat inside a repeat',
    [mark('repeatStart', 2), mark('repeatStart', 2)],
    "nested repeat blocks aren't",
  ],
  ['an end without a start', [mark('repeatEnd')], 'repeatEnd without a matching repeatStart'],
  ['steps that no counter can end', [lasting('interval', 'energy')], "can't count energy steps"],
])('%s is refused', (_, steps, message) => {
  expect(() => generateSource(workout(...steps))).toThrow(message);
});
