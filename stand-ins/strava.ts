/*
 * Plays the part of Strava for sign-in, tokens and uploads, with everything held in one state
 * object. The sign-in page puts a one-time code into its links, the code is exchanged for an
 * access token and a refresh token, and the access token opens the upload paths. The scope that
 * the user allowed travels along from code to tokens and decides whether uploads are accepted. An
 * upload is judged when it arrives, but the verdict is only told when the app asks for its status
 * again.
 */
import { randomUUID } from 'node:crypto';
import { limit } from './limits.ts';
import { fieldsOf, notFound, partsOf } from './requests.ts';
import type { Answer, StandIn, StandInRequest } from './types.ts';

const CLIENT_ID = '1001';
const CLIENT_SECRET = 'demo-strava-secret';
const TOKEN_LASTS_S = 6 * 3600;

interface State {
  /** Codes that were issued and not yet used, each with what the user has allowed. */
  codes: Map<string, string>;
  /**
   * The end is in seconds since 1970, not milliseconds. Tokens past it stay in the map and are
   * refused when they are used.
   */
  accessTokens: Map<string, { endsAtS: number; scope: string }>;
  /**
   * The scope by token, so that a refresh gives exactly the rights that the user allowed at
   * sign-in.
   */
  refreshTokens: Map<string, string>;
  /**
   * `activityId` is null for a duplicate. `error` is known from the start but held back until
   * `polls` reaches 2.
   */
  uploads: Map<string, { polls: number; activityId: number | null; error: string | null }>;
  /** Activity ids by content. */
  files: Map<string, number>;
  /**
   * Uploads and activities share this counter: the first upload gets 7001 and its activity 7002. A
   * duplicate takes only an upload id.
   */
  nextId: number;
  /** Whether one more request is allowed now. */
  mayAsk(): boolean;
}

const UPLOADS = 'activity:write';

export default {
  name: 'strava',
  about:
    'Sign-in page, tokens and uploads. One click signs in; another link allows everything except uploads.',
  services: { strava: '', stravaApi: '/api/v3' },
  environment: { STRAVA_CLIENT_ID: CLIENT_ID, STRAVA_CLIENT_SECRET: CLIENT_SECRET },
  // The request limit is part of the state too, so a reset renews it and makes all earlier tokens
  // unknown.
  begin: () => ({
    codes: new Map(),
    accessTokens: new Map(),
    refreshTokens: new Map(),
    uploads: new Map(),
    files: new Map(),
    nextId: 7001,
    mayAsk: limit(200, 15 * 60_000),
  }),
  handle(request, state) {
    const { method, path } = request;
    if (path === '/oauth/authorize') return signInPage(request, state);
    if (path === '/oauth/token' && method === 'POST') return giveTokens(request, state);
    if (path.startsWith('/api/v3/uploads')) {
      const token = /^Bearer (.+)$/.exec(request.headers.authorization ?? '')?.[1] ?? '';
      // Asked before the token is checked, so requests with a bad token use up the limit as well.
      // Sign-in and token requests don't.
      if (!state.mayAsk()) return { status: 429, json: { message: 'Rate Limit Exceeded', errors: [] } };
      // An unknown or absent token gets an end of 0, which is long past, and so the same 401 as an
      // expired one.
      const { endsAtS = 0, scope = '' } = state.accessTokens.get(token) ?? {};
      if (endsAtS < Date.now() / 1000) return { status: 401, json: { message: 'Authorization Error' } };
      if (!scope.includes(UPLOADS)) {
        const errors = [{ resource: 'AccessToken', field: `${UPLOADS}_permission`, code: 'missing' }];
        return { status: 401, json: { message: 'Authorization Error', errors } };
      }
      // `/api/v3/uploads/7001` splits into an empty string, `api`, `v3`, `uploads` and `7001`, so
      // the id is at index 4.
      return method === 'POST' ? takeUpload(request, state) : uploadStatus(path.split('/')[4] ?? '', state);
    }
    return notFound();
  },
} satisfies StandIn<State>;

function signInPage({ query }: StandInRequest, state: State): Answer {
  const back = query.get('redirect_uri') ?? '';
  // `new URL` throws on text that isn't an address, so `canParse` has to come first. `hostname`
  // leaves out the port, so the app may run on any.
  const isOurs = URL.canParse(back) && /^(localhost|127\.0\.0\.1)$/.test(new URL(back).hostname);
  if (query.get('client_id') !== CLIENT_ID || query.get('response_type') !== 'code' || !isOurs) {
    return { status: 400, json: { message: 'Bad Request' } };
  }
  /** The user may untick what the app requests. Reading public data is always allowed. */
  const allowing = (scope: string) => {
    // The code is issued while the page is built, not at the click. Each page view thus stores two
    // codes, and those that aren't used stay until a reset.
    const code = randomUUID();
    state.codes.set(code, scope);
    return linkWith({ code, scope });
  };
  const linkWith = (answer: Record<string, string>) => {
    const link = new URL(back);
    // The app's own `state` goes back unchanged in all three links, also after a cancel, so that
    // the app can match the answer to its request.
    const all = { state: query.get('state') ?? '', ...answer };
    for (const [name, value] of Object.entries(all)) link.searchParams.set(name, value);
    // The link stands in an HTML attribute. `&` has to be replaced first, or the `&` of `&quot;`
    // would be escaped again.
    return link.href.replaceAll('&', '&amp;').replaceAll('"', '&quot;');
  };
  return {
    type: 'text/html; charset=utf-8',
    text: `<!doctype html><html lang="en"><meta charset="utf-8"><meta name="viewport" content="width=device-width">
<title>Sign in</title>
<style>body{font:16px/1.5 system-ui;max-width:24rem;margin:15vh auto;padding:0 1rem;text-align:center}
a{display:block;margin:1rem 0;padding:.8rem;border-radius:.5rem;background:#c2410c;color:#fff;text-decoration:none}
a+a{background:none;color:inherit}</style>
<h1>Stand-in for Strava</h1><p>Let the app upload activities?</p>
<a href="${allowing(query.get('scope') ?? '')}">Authorize</a>
<a href="${allowing('read')}">Untick uploads and continue</a>
<a href="${linkWith({ error: 'access_denied' })}">Cancel</a></html>`,
  };
}

function giveTokens(request: StandInRequest, state: State): Answer {
  const fields = fieldsOf(request);
  const isClient = fields.get('client_id') === CLIENT_ID && fields.get('client_secret') === CLIENT_SECRET;
  if (!isClient) return { status: 401, json: { message: 'Authorization Error' } };
  // Any other grant type is handled as a refresh, so both exchanges share the steps below and
  // differ only in the map and the field they read.
  const isNew = fields.get('grant_type') === 'authorization_code';
  const known = isNew ? state.codes : state.refreshTokens;
  const given = fields.get(isNew ? 'code' : 'refresh_token') ?? '';
  // Must be read before the `delete` below, which removes the entry.
  const scope = known.get(given);
  // Each code and each refresh token can be exchanged once.
  if (!known.delete(given) || scope === undefined) {
    return { status: 400, json: { message: 'Bad Request' } };
  }
  const [access_token, refresh_token] = [randomUUID(), randomUUID()];
  const expires_at = Math.floor(Date.now() / 1000) + TOKEN_LASTS_S;
  state.accessTokens.set(access_token, { endsAtS: expires_at, scope });
  state.refreshTokens.set(refresh_token, scope);
  return {
    json: { token_type: 'Bearer', access_token, refresh_token, expires_at, expires_in: TOKEN_LASTS_S },
  };
}

async function takeUpload(request: StandInRequest, state: State): Promise<Answer> {
  const parts = await partsOf(request);
  const file = parts.get('file');
  if (!(file instanceof File) || !parts.get('data_type')) {
    return { status: 400, json: { message: 'Bad Request', error: 'no file' } };
  }
  // Maps compare buffers by identity but strings by content, so the text form is what lets the
  // same file be found again under another name.
  const content = Buffer.from(await file.arrayBuffer()).toString('base64');
  const twin = state.files.get(content);
  const id = String(state.nextId++);
  const activityId = twin ? null : state.nextId++;
  if (activityId) state.files.set(content, activityId);
  // Only uploads declared as `fit` are checked, for the `.FIT` mark in bytes 8 to 11; other types
  // pass. A malformed file is reported as such even if it is also a duplicate.
  const isFit =
    parts.get('data_type') !== 'fit' || Buffer.from(content, 'base64').toString('latin1', 8, 12) === '.FIT';
  const error = isFit
    ? twin
      ? `${file.name} duplicate of <a href='/activities/${twin}' target='_blank'>Morning activity</a>`
      : null
    : 'The file is malformed.';
  state.uploads.set(id, { polls: 0, activityId, error });
  return {
    status: 201,
    json: {
      id: Number(id),
      id_str: id,
      status: 'Your activity is still being processed.',
      error: null,
      activity_id: null,
    },
  };
}

/** The activity is ready at the second request. */
function uploadStatus(id: string, state: State): Answer {
  const upload = state.uploads.get(id);
  if (!upload) return notFound();
  // Readiness depends on the number of status requests, not on time: the first makes `polls` 1 and
  // shows nothing yet, the second makes it 2 and shows the error or the activity.
  const isReady = ++upload.polls >= 2;
  const { error, activityId } = upload;
  return {
    json: {
      id: Number(id),
      id_str: id,
      error: isReady ? error : null,
      activity_id: isReady && !error ? activityId : null,
    },
  };
}
