/*
 * Answers requests about planned events and builds the first ones. Each write goes through
 * `changed`, which merges the given fields into a new record and has `docOf` derive the steps from
 * the description. Stored events keep their targets as written; they are converted to absolute
 * units only in a list that asks for it.
 */
import { DAY_MS, utcDay } from '../../src/base/calendarDays.ts';
import { jsonOf, notFound } from '../requests.ts';
import type { Answer, StandInRequest as Request } from '../types.ts';
import type { Fields } from './athlete.ts';
import { resolved } from './resolvedTargets.ts';
import { between, type State } from './state.ts';
import { stepsIn } from './workoutText.ts';

const LONGEST_NAME = 80;

/** Answers requests about the calendar of planned events. */
export function eventAnswer(request: Request, state: State, id: string | undefined): Answer {
  const { method, query } = request;
  if (!id && method === 'GET') {
    const category = query.get('category');
    const found = between(request, [...state.events.values()]).filter(
      (event) => !category || event.category === category,
    );
    // `resolved` returns converted copies, so a later change of the sport settings shows in the
    // next answer.
    const isResolved = query.get('resolve') === 'true';
    return { json: found.map((event) => (isResolved ? resolved(event, state.sportSettings) : event)) };
  }
  // Without an id, a new event is begun, with a number as its id. The map's keys are strings,
  // hence the conversions below.
  const event = id ? state.events.get(id) : { id: state.nextId++ };
  if (!event) return notFound();
  if (method === 'DELETE') state.events.delete(String(event.id));
  if (method === 'POST' || method === 'PUT') {
    const changes = jsonOf(request);
    // Checked before anything is stored, so a refused change leaves the event as it was. A name of
    // exactly 80 characters is accepted.
    if (String(changes.name ?? '').length > LONGEST_NAME) {
      return { status: 422, json: { status: 422, error: 'name is too long' } };
    }
    state.events.set(String(event.id), changed(event, changes));
  }
  // `changed` returns a new object, so `event` is out of date after a write and the map has the
  // current one. After a DELETE the map has none, and the removed event is the answer.
  return { json: state.events.get(String(event.id)) ?? event };
}

/** Changes only the given fields. The steps always come from the description, even if the request contains others. */
function changed(event: Fields, { workout_doc: _, id: __, ...changes }: Fields): Fields {
  const given = Object.fromEntries(Object.entries(changes).filter(([, value]) => value !== null));
  const next = { ...event, ...given };
  // Uses the type after the merge: a request that gives only a description is estimated with the
  // sport the event already has.
  return given.description === undefined
    ? next
    : { ...next, workout_doc: docOf(given.description, next.type) };
}

/**
 * Seconds for each metre: 0.36 is 6 minutes a kilometre, 0.12 is 2 minutes. A step of 6 km in a
 * run is thus estimated at 6000 × 0.36 = 2160 seconds, or 36 minutes.
 */
const SECONDS_A_METRE = { run: 0.36, other: 0.12 };

/** A step by distance also has an estimated duration. */
function docOf(description: string, sport = ''): Fields {
  const pace = /run/i.test(sport) ? SECONDS_A_METRE.run : SECONDS_A_METRE.other;
  // Calls itself for the steps inside a repeat. A step without a distance keeps the duration it
  // was written with.
  const estimated = (steps: Fields[]): Fields[] =>
    steps.map((step) => ({
      ...step,
      ...(step.distance && { duration: Math.round(step.distance * pace) }),
      ...(step.steps && { steps: estimated(step.steps) }),
    }));
  return { steps: estimated(stepsIn(description)) };
}

const FIRST_WORKOUTS = [
  {
    inDays: 1,
    name: '5 × 4 minutes',
    type: 'Ride',
    description: `Stay seated.

- Warm up 15m 55-70%

5x
- Hard 4m 105-113%
- Easy 3m 50-58%

- Cool down 10m 50%`,
  },
  {
    inDays: 3,
    name: 'Tempo run',
    type: 'Run',
    description: '- Warm up 10m\n- Tempo 6km Z3 HR\n- Cool down 10m',
  },
];

/** Two workouts planned for the coming days. */
export const firstEvents = (today: Date): Map<string, Fields> =>
  new Map(
    FIRST_WORKOUTS.map(({ inDays, ...event }, i) => {
      const day = utcDay(today.getTime() + inDays * DAY_MS);
      const id = 41 + i;
      // The id has to be in the blank event, because `changed` drops an id found among the
      // changes.
      const blank = { id, category: 'WORKOUT', start_date_local: `${day}T00:00:00` };
      return [String(id), changed(blank, event)];
    }),
  );
