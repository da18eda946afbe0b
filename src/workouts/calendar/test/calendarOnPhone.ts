import { serviceAddress } from '../../../phone/serviceAddresses.ts';
import { saveIntervalsIcuCredentials } from '../../../services/intervalsClient.ts';
import { phoneWithWatch } from '../../../virtual/test/phoneWithWatch.ts';
import { guidedProgram } from '../../../virtual/watch/ruleProgram.ts';
import { createWorkoutCalendar } from '../workoutCalendar.ts';

export const EVENTS = `${serviceAddress('intervalsIcu')}/api/v1/athlete/i1/events`;

/** A calendar on Monday, 15 June 2026, with an intervals.icu account and no device attached yet. */
export async function calendarOnPhone({ watch }: { watch: boolean }) {
  const setting = phoneWithWatch({ now: Date.UTC(2026, 5, 15, 12) });
  await saveIntervalsIcuCredentials('i1', 'key');
  return { setting, calendar: createWorkoutCalendar({ watch, bryton: true, magene: null }) };
}

/** A compiled program. By default, it fits the workout that the editor starts with. */
export const program = (name: string, steps = 8) => ({
  binary: guidedProgram(steps, 1),
  activityId: 1,
  name,
});
