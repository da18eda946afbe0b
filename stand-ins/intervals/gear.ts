import { jsonOf, notFound } from '../requests.ts';
import type { Answer, StandInRequest as Request } from '../types.ts';
import type { Fields } from './athlete.ts';
import type { State } from './state.ts';

/** Those that the service's own documents list. */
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
  const { method, query } = request;
  const { type } = method === 'GET' || what ? {} : jsonOf(request);
  if (type && !gearTypes.has(type)) {
    return { status: 422, json: { status: 422, error: `Unknown gear type ${type}` } };
  }
  if (!id && method === 'POST') {
    const gear = {
      distance: 0,
      time: 0,
      retired: null,
      reminders: [],
      ...jsonOf(request),
      id: `g${state.nextId++}`,
    };
    state.gear.set(gear.id, gear);
    return { json: gear };
  }
  if (!id) return { json: [...state.gear.values()] };
  const gear = state.gear.get(id);
  if (!gear) return notFound();

  if (what === 'reminder') {
    const values = jsonOf(request);
    if (method === 'POST') {
      const reminder = { ...startOf(gear), ...values, id: state.nextId++, gear_id: id, percent_used: 0 };
      gear.reminders.push(reminder);
      return { json: reminder };
    }
    const reminder = gear.reminders.find((one: Fields) => String(one.id) === reminderId);
    if (!reminder) return notFound();
    if (method === 'DELETE') gear.reminders = gear.reminders.filter((one: Fields) => one !== reminder);
    if (method === 'PUT') {
      const snoozeDays = Number(query.get('snoozeDays') ?? 0);
      Object.assign(reminder, values, query.get('reset') === 'true' && { ...startOf(gear), percent_used: 0 });
      if (snoozeDays) reminder.snoozed_until = new Date(Date.now() + snoozeDays * 86_400_000).toISOString();
    }
    return { json: reminder };
  }
  if (what === 'replace') {
    const next = { ...gear, id: `g${state.nextId++}`, distance: 0, time: 0 };
    gear.retired = new Date().toISOString().slice(0, 10);
    state.gear.set(next.id, next);
    return { json: next };
  }
  if (method === 'DELETE') state.gear.delete(id);
  if (method === 'PUT') Object.assign(gear, jsonOf(request), { id });
  return { json: gear };
}

/** What a reminder counts from. */
const startOf = ({ distance, time }: Fields) => ({
  starting_distance: distance,
  starting_time: time,
  starting_activities: 0,
  last_reset: new Date().toISOString(),
  snoozed_until: null,
});
