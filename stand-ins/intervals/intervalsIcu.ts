/*
 * Answers a training log's API from a state in memory. `handle` checks the request limit, the
 * login and the path, in that order, then hands over to `activityAnswer` or `athleteAnswer`, which
 * passes events and gear on to their own modules. Sample files and uploads both enter through
 * `keepActivity`, so ids and duplicates are treated alike. The samples are made once for the
 * process, and each state gets its own records of them.
 */
import { setImmediate } from 'node:timers/promises';
import { gunzipSync, gzipSync } from 'node:zlib';
import { readActivityFile } from '../activityFile.ts';
import { limit } from '../limits.ts';
import { jsonOf, missing, notFound, partsOf, segmentsOf } from '../requests.ts';
import { sampleFiles } from '../sampleFiles.ts';
import type { Answer, StandInRequest as Request, StandIn } from '../types.ts';
import { type Fields, firstGear, firstSportSettings, firstWellness } from './athlete.ts';
import { gearAnswer } from './gear.ts';
import { eventAnswer, firstEvents } from './plannedEvents.ts';
import { between, change, type State } from './state.ts';

type ReadFile = ReturnType<typeof readActivityFile>;

/** The athlete's latest activities, created and read on the first request for them. */
let samples: Promise<{ file: Buffer; activity: ReadFile }[]> | undefined;

/**
 * `nextId` starts well above the fixed ids of the first records, such as 31 for the reminder and
 * 41 for an event, so new ids don't collide with them.
 */
const begin = (): State => ({
  athlete: { name: 'Camille', sex: 'F', icu_weight: 72.5, height: 1.72, icu_date_of_birth: '1988-04-17' },
  sportSettings: firstSportSettings(),
  activities: new Map(),
  gear: firstGear(),
  events: firstEvents(new Date()),
  wellness: firstWellness(new Date()),
  nextId: 2001,
  filled: null,
  mayAsk: limit(10, 1000),
});

/** With this key, the service got all activities through Strava, and may only say that they exist. */
const THROUGH_STRAVA = 'API_KEY:strava';

export default {
  name: 'intervals',
  about:
    'A training log. Takes any athlete id, and any key but "wrong". With "strava", all activities come from there.',
  services: { intervalsIcu: '' },
  begin,
  async handle(request, state) {
    // Comes before the login check, so requests with a wrong key are subject to the limit too.
    if (!state.mayAsk()) return { status: 429, json: { status: 429, error: 'Too many requests' } };
    // Basic authentication carries "user:password" in base64. The user is the literal API_KEY and
    // the password is the key. Without a header the text is empty, fails the pattern below and
    // leads to 403.
    const login = Buffer.from(
      request.headers.authorization?.replace(/^Basic /, '') ?? '',
      'base64',
    ).toString();
    if (!/^API_KEY:.+$/.test(login) || login === 'API_KEY:wrong') {
      return { status: 403, json: { status: 403, error: 'Access denied' } };
    }
    // For /api/v1/athlete/7/gear/g2/reminder/31, `kind` is "athlete", `id` is "7" and `rest` holds
    // "gear", "g2", "reminder" and "31".
    const [api, version, kind, id = '', ...rest] = segmentsOf(request.path);
    if (api !== 'api' || version !== 'v1') return notFound();
    // Other requests, such as those for wellness, don't wait for the samples. The promise is
    // stored before it is awaited, so requests that arrive meanwhile wait for the same run instead
    // of starting a second one.
    if (/\/activit(y|ies)\b/.test(request.path)) {
      state.filled ??= fill(state);
      await state.filled;
    }
    const isStub = login === THROUGH_STRAVA;
    if (kind === 'activity') {
      return isStub && rest[0] ? notFound() : activityAnswer(request, state, id, rest[0]);
    }
    // Only reading the list is reduced to stubs. An upload with this key still goes on to
    // `athleteAnswer`.
    if (isStub && rest[0] === 'activities' && request.method === 'GET') {
      return { json: activitiesOf(request, state).map(stubOf) };
    }
    return kind === 'athlete' ? athleteAnswer(request, state, id, rest) : notFound();
  },
} satisfies StandIn<State>;

const stubOf = ({ id, start_date_local }: Fields) => ({
  id,
  start_date_local,
  source: 'STRAVA',
  _note: 'Not available here',
});

/**
 * `samples` outlives a state, so a second state skips the slow reading. `keepActivity` copies the
 * fields into a new object, which keeps a change in one state out of the others.
 */
async function fill(state: State) {
  samples ??= makeSamples();
  for (const { file, activity } of await samples) keepActivity(state, file, activity);
}

async function makeSamples() {
  const made = [];
  for (const bytes of sampleFiles(Date.now())) {
    const file = Buffer.from(bytes);
    made.push({ file, activity: readActivityFile(file) });
    // Reading all of them takes seconds on a slow machine, and this process has other requests to answer meanwhile.
    await setImmediate();
  }
  return made;
}

/**
 * Returns the activity's id, which is the old one for a file that was sent before; null when the file can't be read.
 */
function keepActivity(state: State, file: Buffer, activity: ReadFile, name?: string) {
  // Compares the content byte by byte. A file that is already known keeps its activity as it is,
  // and a name sent along with it is not used.
  const twin = [...state.activities].find(([, known]) => known.file.equals(file));
  if (twin) return twin[0];
  if (!activity) return null;
  const id = `i${state.nextId++}`;
  // Later entries win: `name` and `gear` are defaults that the fields read from the file can
  // replace.
  const fields = { id, name: name ?? activity.fields.type, gear: null, ...activity.fields };
  state.activities.set(id, { fields, file, track: activity.track });
  return id;
}

/**
 * The activity is looked up before the method is considered, so a DELETE still answers with the
 * fields of the activity it has just removed.
 */
function activityAnswer(request: Request, state: State, id: string, part: string | undefined): Answer {
  const activity = state.activities.get(id);
  if (!activity) return notFound();
  const { method, query } = request;
  if (method === 'DELETE') state.activities.delete(id);
  if (method === 'PUT') {
    // `gear_id` is taken out of the body, so it never becomes a field of the activity.
    const { gear_id: _, ...given } = jsonOf(request);
    change(activity.fields, given);
  }
  // Compressed, although no header says so.
  if (part === 'file' || part === 'fit-file') {
    return { bytes: gzipSync(activity.file), type: 'application/octet-stream' };
  }
  if (part === 'streams') {
    const { latitudes, longitudes, altitudes } = activity.track;
    const streams = [
      { type: 'latlng', data: latitudes, data2: longitudes },
      { type: 'altitude', data: altitudes },
    ];
    // Without `types`, both streams are wanted. A stream without data is left out instead of being
    // sent empty, so an activity without positions has no "latlng".
    const wanted = (query.get('types') ?? 'latlng,altitude').split(',');
    return { json: streams.filter(({ type, data }) => wanted.includes(type) && data.length) };
  }
  return part ? notFound() : { json: activity.fields };
}

function athleteAnswer(
  request: Request,
  state: State,
  athleteId: string,
  [part, id, ...rest]: string[],
): Answer | Promise<Answer> {
  // The state holds a single athlete, so `athleteId` selects nothing and is only echoed in the
  // profile.
  const { method, query } = request;
  switch (part) {
    case undefined:
      return { json: { id: athleteId, ...state.athlete, sportSettings: state.sportSettings } };
    case 'sport-settings': {
      if (!id) return { json: state.sportSettings };
      const group = state.sportSettings.find((one) => String(one.id) === id);
      if (!group) return notFound();
      if (method === 'PUT') {
        if (!query.has('recalcHrZones')) return missing('recalcHrZones');
        change(group, jsonOf(request));
      }
      return { json: group };
    }
    case 'power-curves':
      // The parameters must be there, but the curve is the same for all of their values. `secs`
      // and `values` match by position: 780 watts for 5 seconds, 228 for an hour.
      for (const name of ['type', 'f1', 'f2', 'f3']) if (!query.has(name)) return missing(name);
      return {
        json: { list: [{ id: '90d', secs: [5, 60, 300, 1200, 3600], values: [780, 395, 292, 251, 228] }] },
      };
    case 'activities':
      if (method === 'POST') return takeActivity(request, state);
      if (!query.has('oldest')) return missing('oldest');
      return { json: activitiesOf(request, state) };
    case 'wellness': {
      if (!id) return { json: between(request, [...state.wellness.values()]) };
      // An unknown day is answered with just its id. Reading doesn't store it; only a PUT puts it
      // into the map.
      const day = state.wellness.get(id) ?? { id };
      if (method === 'PUT') state.wellness.set(id, change(day, jsonOf(request)));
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

/** Newest first. */
function activitiesOf(request: Request, { activities }: State) {
  const all = [...activities.values()].map(({ fields }) => fields);
  return between(request, all).sort((a, b) => (a.start_date < b.start_date ? 1 : -1));
}

async function takeActivity(request: Request, state: State): Promise<Answer> {
  const parts = await partsOf(request);
  const file = parts.get('file');
  // A missing file becomes an empty buffer, so it takes the same path as an unreadable one.
  const sent = file instanceof File ? Buffer.from(await file.arrayBuffer()) : Buffer.alloc(0);
  // Unpacked before it is compared and stored, so the same file sent once plain and once
  // compressed counts as one activity. It also means that `activityAnswer` can compress what is
  // stored without doing so twice.
  const bytes = isGzip(sent) ? gunzipSync(sent) : sent;
  const id = keepActivity(state, bytes, readActivityFile(bytes), parts.get('name')?.toString());
  if (!id) return { status: 422, json: { status: 422, error: 'Unable to read the file' } };
  return { status: 201, json: { id, icu_athlete_id: segmentsOf(request.path)[3], activities: [{ id }] } };
}

/**
 * The two bytes with which gzip data starts. In an empty buffer both are undefined, so the answer
 * is false.
 */
const isGzip = (bytes: Buffer) => bytes[0] === 0x1f && bytes[1] === 0x8b;
