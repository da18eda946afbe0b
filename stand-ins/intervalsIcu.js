import { fileURLToPath } from 'node:url';
import { runnerImport } from 'vite';
import { readActivityFile } from './activityFile.js';
import { firstEvents, firstGear, firstSportSettings, firstWellness } from './athlete.js';
import { jsonOf, notFound, partsOf, segmentsOf } from './requests.js';

/** @typedef {import('./types.js').StandInRequest} Request */
/** @typedef {import('./types.js').Answer} Answer */
/** @typedef {Record<string, any>} Fields */

/**
 * @typedef {object} State
 * @property {Fields} athlete
 * @property {Fields[]} sportSettings
 * @property {Map<string, {fields: Fields, file: Buffer, track: import('./activityFile.js').Track}>} activities by id
 * @property {Map<string, Fields>} gear by id
 * @property {Map<string, Fields>} events by id
 * @property {Map<string, Fields>} wellness by day
 * @property {number} nextId
 * @property {Promise<void>} [filled] settled once the first activities are there
 */

/** @returns {State} */
const begin = () => ({
  athlete: { name: 'Camille', sex: 'F', icu_weight: 64.5, height: 1.72, icu_date_of_birth: '1988-04-17' },
  sportSettings: firstSportSettings(),
  activities: new Map(),
  gear: firstGear(),
  events: firstEvents(new Date()),
  wellness: firstWellness(new Date()),
  nextId: 2001,
});

/** @type {import('./types.js').StandIn<State>} */
export default {
  name: 'intervals',
  about: 'A training log. Any athlete id, any key but "wrong".',
  services: { intervalsIcu: '' },
  begin,
  async handle(request, state) {
    state.filled ??= fill(state);
    await state.filled;
    const login = Buffer.from(
      request.headers.authorization?.replace(/^Basic /, '') ?? '',
      'base64',
    ).toString();
    if (!/^API_KEY:.+$/.test(login) || login === 'API_KEY:wrong') {
      return { status: 403, json: { status: 403, error: 'Access denied' } };
    }
    const [api, version, kind, id = '', ...rest] = segmentsOf(request.path);
    if (api !== 'api' || version !== 'v1') return notFound();
    if (kind === 'activity') return activityAnswer(request, state, id, rest[0]);
    return kind === 'athlete' ? athleteAnswer(request, state, id, rest) : notFound();
  },
};

/** @type {Promise<Buffer[]> | undefined} */
let samples;

/** The athlete's last activities come from the app's own generator, which is written in TypeScript. */
async function makeSamples() {
  const path = fileURLToPath(new URL('sampleFiles.ts', import.meta.url));
  const { module } = await runnerImport(path, { configFile: false, logLevel: 'error' });
  const { sampleFiles } = /** @type {typeof import('./sampleFiles.ts')} */ (module);
  return sampleFiles(Date.now()).map((file) => Buffer.from(file));
}

/** @param {State} state */
async function fill(state) {
  samples ??= makeSamples();
  for (const file of await samples) keepActivity(state, file);
}

/** The activity's id, the known one for a file that came before; none when the file can't be read. @param {State} state @param {Buffer} file @param {string} [name] */
function keepActivity(state, file, name) {
  const twin = [...state.activities].find(([, known]) => known.file.equals(file));
  if (twin) return twin[0];
  const activity = readActivityFile(file);
  if (!activity) return null;
  const id = `i${state.nextId++}`;
  const fields = { id, name: name ?? activity.fields.type, ...activity.fields };
  state.activities.set(id, { fields, file, track: activity.track });
  return id;
}

/** @param {Request} request @param {State} state @param {string} id @param {string | undefined} part @returns {Answer} */
function activityAnswer(request, state, id, part) {
  const activity = state.activities.get(id);
  if (!activity) return notFound();
  const { method, query } = request;
  if (method === 'DELETE') state.activities.delete(id);
  if (method === 'PUT') Object.assign(activity.fields, jsonOf(request));
  if (part === 'file' || part === 'fit-file') {
    return { bytes: activity.file, type: 'application/octet-stream' };
  }
  if (part === 'streams') {
    const { latitudes, longitudes, altitudes } = activity.track;
    const streams = [
      { type: 'latlng', data: latitudes, data2: longitudes },
      { type: 'altitude', data: altitudes },
    ];
    const wanted = (query.get('types') ?? 'latlng,altitude').split(',');
    return { json: streams.filter(({ type, data }) => wanted.includes(type) && data.length) };
  }
  return part ? notFound() : { json: activity.fields };
}

/** @param {Request} request @param {State} state @param {string} athleteId @param {string[]} path @returns {Answer | Promise<Answer>} */
function athleteAnswer(request, state, athleteId, [part, id, ...rest]) {
  const { method } = request;
  switch (part) {
    case undefined:
      return { json: { id: athleteId, ...state.athlete, sportSettings: state.sportSettings } };
    case 'sport-settings': {
      if (!id) return { json: state.sportSettings };
      const group = state.sportSettings.find((one) => String(one.id) === id);
      if (!group) return notFound();
      if (method === 'PUT') Object.assign(group, jsonOf(request));
      return { json: group };
    }
    case 'power-curves':
      return {
        json: { list: [{ id: '90d', secs: [5, 60, 300, 1200, 3600], watts: [780, 395, 292, 251, 228] }] },
      };
    case 'activities':
      return method === 'POST'
        ? takeActivity(request, state)
        : { json: between(request, activitiesOf(state)) };
    case 'wellness': {
      if (!id) return { json: between(request, [...state.wellness.values()]) };
      const day = { ...state.wellness.get(id), id, ...jsonOf(request) };
      if (method === 'PUT') state.wellness.set(id, day);
      return { json: day };
    }
    case 'events':
      return eventAnswer(request, state, id);
    case 'gear':
      return gearAnswer(request, state, id, rest);
    default:
      return notFound();
  }
}

/** @param {State} state */
const activitiesOf = ({ activities }) =>
  [...activities.values()].map(({ fields }) => fields).sort((a, b) => (a.start_date < b.start_date ? 1 : -1));

/** Those from the query's oldest to its newest day. @param {Request} request @param {Fields[]} all */
function between({ query }, all) {
  const [oldest, newest] = [query.get('oldest') ?? '', query.get('newest') ?? '9999'];
  return all.filter(({ start_date_local, id }) => {
    const day = String(start_date_local ?? id).slice(0, 10);
    return day >= oldest.slice(0, 10) && day <= newest.slice(0, 10);
  });
}

/** @param {Request} request @param {State} state @returns {Promise<Answer>} */
async function takeActivity(request, state) {
  const parts = await partsOf(request);
  const file = parts.get('file');
  const bytes = file instanceof File ? Buffer.from(await file.arrayBuffer()) : Buffer.alloc(0);
  const id = keepActivity(state, bytes, parts.get('name')?.toString());
  if (!id) return { status: 422, json: { status: 422, error: 'Unable to read the file' } };
  return { status: 201, json: { id, icu_athlete_id: segmentsOf(request.path)[3], activities: [{ id }] } };
}

/** @param {Request} request @param {State} state @param {string | undefined} id @returns {Answer} */
function eventAnswer(request, state, id) {
  const { method, query } = request;
  if (!id && method === 'POST') {
    const event = { ...jsonOf(request), id: state.nextId++ };
    state.events.set(String(event.id), event);
    return { json: event };
  }
  if (!id) {
    const category = query.get('category');
    return {
      json: between(request, [...state.events.values()]).filter(
        (event) => !category || event.category === category,
      ),
    };
  }
  const event = state.events.get(id);
  if (!event) return notFound();
  if (method === 'DELETE') state.events.delete(id);
  if (method === 'PUT') Object.assign(event, jsonOf(request));
  return { json: event };
}

/** @param {Request} request @param {State} state @param {string | undefined} id @param {string[]} path @returns {Answer} */
function gearAnswer(request, state, id, [what, reminderId]) {
  const { method, query } = request;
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
    const reminder = gear.reminders.find((/** @type {Fields} */ one) => String(one.id) === reminderId);
    if (!reminder) return notFound();
    if (method === 'DELETE')
      gear.reminders = gear.reminders.filter((/** @type {Fields} */ one) => one !== reminder);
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

/** What a reminder counts from. @param {Fields} gear */
const startOf = ({ distance, time }) => ({
  starting_distance: distance,
  starting_time: time,
  starting_activities: 0,
  last_reset: new Date().toISOString(),
  snoozed_until: null,
});
