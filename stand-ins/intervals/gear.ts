/*
 * Answers requests about gear and the reminders attached to it. The checks run from general to
 * specific: the gear type, then requests without an id, then the paths below a gear, and at last
 * the gear itself. Records are changed in place in the state, so later requests see the result.
 * New ids come from the counter that activities and events use too.
 */
import { DAY_MS, utcDay } from '../../src/base/calendarDays.ts';
import { jsonOf, missing, notFound } from '../requests.ts';
import type { Answer, StandInRequest as Request } from '../types.ts';
import type { Fields } from './athlete.ts';
import { change, type State } from './state.ts';

/** The types listed in the service's own documentation. */
const gearTypes = new Set(
  `Bike Shoes Wetsuit RowingMachine Skis Snowboard Boat Board Paddle Equipment Accessories Apparel Computer Light
  Battery Brake BrakePads Rotor Drivetrain BottomBracket Cassette Chain Chainrings Crankset Derailleur Pedals Lever
  Cable Frame Fork Handlebar Headset Saddle Seatpost Shock Stem Axle Hub Trainer Tube Tyre Wheel Wheelset PowerMeter
  Cleats CyclingShoes`.split(/\s+/),
);

export function gearAnswer(
  request: Request,
  state: State,
  id: string | undefined,
  [what, reminderId]: string[],
): Answer {
  const { method } = request;
  // Only a body that describes gear has its type checked. With a further path part, as in a
  // request about a reminder, the body describes something else.
  const { type } = method === 'GET' || what ? {} : jsonOf(request);
  if (type && !gearTypes.has(type)) {
    return { status: 422, json: { status: 422, error: `Unknown gear type ${type}` } };
  }
  if (!id && method === 'POST') {
    // Through `change`, a null in the body leaves the default as it is. The id is set afterwards,
    // so one in the body can't win.
    const gear = change({ distance: 0, time: 0, retired: null, reminders: [] }, jsonOf(request));
    gear.id = `g${state.nextId++}`;
    state.gear.set(gear.id, gear);
    return { json: gear };
  }
  if (!id) return { json: [...state.gear.values()] };
  const gear = state.gear.get(id);
  if (!gear) return notFound();
  if (what === 'reminder') return reminderAnswer(request, state, gear, reminderId);
  if (what === 'replace') {
    // The successor needs its own `reminders` list: the spread copies only the reference, and a
    // reminder pushed to one gear would then show up in both. The old gear stays in the map,
    // marked as retired.
    const next = { ...gear, reminders: [], id: `g${state.nextId++}`, distance: 0, time: 0 };
    gear.retired = utcDay(Date.now());
    state.gear.set(next.id, next);
    return { json: [gear, next] };
  }
  if (method === 'DELETE') {
    state.gear.delete(id);
    return {};
  }
  // `id` comes last, so that the record can't get an id other than its key in the map.
  if (method === 'PUT') change(gear, { ...jsonOf(request), id });
  return { json: gear };
}

/** Every request about a reminder is answered with the whole gear. */
function reminderAnswer(
  request: Request,
  state: State,
  gear: Fields,
  reminderId: string | undefined,
): Answer {
  const { method, query } = request;
  if (method === 'POST') {
    // The body may override the starting values, but not `percent_used`, nor the two ids set
    // below.
    const reminder = { ...startOf(gear), ...jsonOf(request), percent_used: 0 };
    gear.reminders.push({ ...reminder, id: state.nextId++, gear_id: gear.id });
    return { json: gear };
  }
  const reminder = gear.reminders.find((one: Fields) => String(one.id) === reminderId);
  if (!reminder) return notFound();
  if (method === 'DELETE') gear.reminders = gear.reminders.filter((one: Fields) => one !== reminder);
  if (method === 'PUT') {
    // Both parameters must be present, even if they ask for nothing: `reset=false&snoozeDays=0`
    // only applies the body.
    const [reset, snoozeDays] = [query.get('reset'), query.get('snoozeDays')];
    if (reset === null || snoozeDays === null) return missing('reset and snoozeDays');
    change(reminder, jsonOf(request));
    // The order matters: a reset overwrites starting values from the body and clears the snooze,
    // so a snooze asked for in the same request has to be set after it.
    if (reset === 'true') Object.assign(reminder, startOf(gear), { percent_used: 0 });
    if (Number(snoozeDays)) {
      reminder.snoozed_until = new Date(Date.now() + Number(snoozeDays) * DAY_MS).toISOString();
    }
  }
  return { json: gear };
}

/** The values from which a reminder counts. */
const startOf = ({ distance, time }: Fields) => ({
  starting_distance: distance,
  starting_time: time,
  starting_activities: 0,
  last_reset: new Date().toISOString(),
  snoozed_until: null,
});
