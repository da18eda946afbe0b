import { randomUUID } from 'node:crypto';
import { fieldsOf, notFound, partsOf } from './requests.ts';
import type { Answer, StandIn, StandInRequest } from './types.ts';

const CLIENT_ID = '1001';
const CLIENT_SECRET = 'demo-strava-secret';
const TOKEN_LASTS_S = 6 * 3600;

interface State {
  /** Given out and not yet used. */
  codes: Set<string>;
  /** Each with the second in which it ends. */
  accessTokens: Map<string, number>;
  refreshTokens: Set<string>;
  uploads: Map<string, { polls: number; activityId: number | null; error: string | null }>;
  /** Activity ids by content. */
  files: Map<string, number>;
  nextId: number;
}

export default {
  name: 'strava',
  about: 'Sign-in page, tokens and uploads. One click signs in.',
  services: { strava: '', stravaApi: '/api/v3' },
  environment: { STRAVA_CLIENT_ID: CLIENT_ID, STRAVA_CLIENT_SECRET: CLIENT_SECRET },
  begin: () => ({
    codes: new Set(),
    accessTokens: new Map(),
    refreshTokens: new Set(),
    uploads: new Map(),
    files: new Map(),
    nextId: 7001,
  }),
  handle(request, state) {
    const { method, path } = request;
    if (path === '/oauth/authorize') return signInPage(request, state);
    if (path === '/oauth/token' && method === 'POST') return giveTokens(request, state);
    if (path.startsWith('/api/v3/uploads')) {
      const token = /^Bearer (.+)$/.exec(request.headers.authorization ?? '')?.[1] ?? '';
      if ((state.accessTokens.get(token) ?? 0) < Date.now() / 1000) {
        return { status: 401, json: { message: 'Authorization Error' } };
      }
      return method === 'POST' ? takeUpload(request, state) : tellUpload(path.split('/')[4] ?? '', state);
    }
    return notFound();
  },
} satisfies StandIn<State>;

function signInPage({ query }: StandInRequest, state: State): Answer {
  const back = query.get('redirect_uri') ?? '';
  const isOurs = URL.canParse(back) && /^(localhost|127\.0\.0\.1)$/.test(new URL(back).hostname);
  if (query.get('client_id') !== CLIENT_ID || query.get('response_type') !== 'code' || !isOurs) {
    return { status: 400, json: { message: 'Bad Request' } };
  }
  const code = randomUUID();
  state.codes.add(code);
  const linkWith = (answer: Record<string, string>) => {
    const link = new URL(back);
    const all = { state: query.get('state') ?? '', ...answer };
    for (const [name, value] of Object.entries(all)) link.searchParams.set(name, value);
    return link.href.replaceAll('&', '&amp;').replaceAll('"', '&quot;');
  };
  return {
    type: 'text/html; charset=utf-8',
    text: `<!doctype html><html lang="en"><meta charset="utf-8"><meta name="viewport" content="width=device-width">
<title>Sign in</title>
<style>body{font:16px/1.5 system-ui;max-width:24rem;margin:15vh auto;padding:0 1rem;text-align:center}
a{display:block;margin:1rem 0;padding:.8rem;border-radius:.5rem;background:#c2410c;color:#fff;text-decoration:none}
a+a{background:none;color:inherit}</style>
<h1>Stand-in of Strava</h1><p>Let the app upload activities?</p>
<a href="${linkWith({ code, scope: query.get('scope') ?? '' })}">Authorize</a>
<a href="${linkWith({ error: 'access_denied' })}">Cancel</a></html>`,
  };
}

function giveTokens(request: StandInRequest, state: State): Answer {
  const fields = fieldsOf(request);
  const isClient = fields.get('client_id') === CLIENT_ID && fields.get('client_secret') === CLIENT_SECRET;
  if (!isClient) return { status: 401, json: { message: 'Authorization Error' } };
  const isNew = fields.get('grant_type') === 'authorization_code';
  const known = isNew ? state.codes : state.refreshTokens;
  // Each code and each refresh token is good for one exchange.
  if (!known.delete(fields.get(isNew ? 'code' : 'refresh_token') ?? '')) {
    return { status: 400, json: { message: 'Bad Request' } };
  }
  const [access_token, refresh_token] = [randomUUID(), randomUUID()];
  const expires_at = Math.floor(Date.now() / 1000) + TOKEN_LASTS_S;
  state.accessTokens.set(access_token, expires_at);
  state.refreshTokens.add(refresh_token);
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
  const content = Buffer.from(await file.arrayBuffer()).toString('base64');
  const twin = state.files.get(content);
  const id = String(state.nextId++);
  const activityId = twin ? null : state.nextId++;
  if (activityId) state.files.set(content, activityId);
  const isFit =
    parts.get('data_type') !== 'fit' || Buffer.from(content, 'base64').toString('latin1', 8, 12) === '.FIT';
  const error = isFit
    ? twin
      ? `${file.name} duplicate of activity ${twin}`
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

/** The activity is ready at the second question. */
function tellUpload(id: string, state: State): Answer {
  const upload = state.uploads.get(id);
  if (!upload) return notFound();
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
