import { Readable, Transform } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import { addressWithSecrets, textWithoutSecrets, withSecrets } from './buildSecrets.js';

/** @typedef {import('node:http').IncomingMessage} Request */
/** @typedef {import('node:http').ServerResponse} Response */
/** @typedef {{requestBytes: number, answerBytes: number, answerStartsMs: number, totalMs: number}} Limits */

const MB = 1024 * 1024;
/** @type {Limits} */
const LIMITS = {
  requestBytes: 100 * MB,
  answerBytes: 500 * MB,
  answerStartsMs: 180_000,
  totalMs: 900_000,
};
const MOST_REDIRECTS = 10;

/** Headers that belong to one connection, or that only a browser may set. */
const OWN_HEADERS =
  /^(host|connection|content-length|transfer-encoding|te|trailer|upgrade|keep-alive|expect|cookie|origin|referer|proxy-.*|sec-.*)$/i;
/** The only headers that another party gets after a redirect. */
const HARMLESS_HEADERS = /^(accept|accept-language|range|user-agent)$/i;
/** The body arrives decompressed, so these are no longer true. */
const LOST_HEADERS = new Set([
  'content-encoding',
  'transfer-encoding',
  'connection',
  'keep-alive',
  'set-cookie',
]);

/** The forwarder itself failed. The page treats this as a network failure. */
class Failure extends Error {
  /** @param {number} status @param {string} message */
  constructor(status, message) {
    super(message);
    this.status = status;
  }
}

/**
 * Sends the page's request to an outside service and streams the answer back. The outer status 200 says that the
 * service answered; the service's own status is in `X-Forward-Status`.
 * @param {Request} request
 * @param {Response} response
 * @param {import('./settings.js').Settings} settings
 * @param {Partial<Limits>} [limits]
 */
export async function forward(request, response, settings, limits) {
  const { requestBytes, answerBytes, answerStartsMs, totalMs } = { ...LIMITS, ...limits };
  const stop = new AbortController();
  const tooLate = setTimeout(
    () => stop.abort(new Failure(504, 'The service did not answer in time')),
    answerStartsMs,
  );
  const total = setTimeout(() => stop.abort(new Failure(504, 'The answer took too long')), totalMs);
  response.once('close', () => stop.abort(new Failure(499, 'The page has stopped waiting')));
  let target = '';
  try {
    const order = readOrder(request);
    target = order.url.origin;
    const body = await readAll(request, requestBytes);
    const answer = await follow({ ...order, body }, settings, stop.signal);
    clearTimeout(tooLate);
    if (Number(answer.headers.get('content-length')) > answerBytes) {
      throw new Failure(502, 'The answer is too long');
    }
    response.writeHead(200, answerHeaders(answer, settings));
    if (!answer.body) return void response.end();
    const source = Readable.fromWeb(/** @type {import('node:stream/web').ReadableStream} */ (answer.body));
    const wanted = asAsked(source, order.headers.get('range'));
    await pipeline(wanted, atMost(answerBytes), response, { signal: stop.signal });
  } catch (error) {
    const failure = stop.signal.aborted ? stop.signal.reason : error;
    const { status, message } = failure instanceof Failure ? failure : new Failure(502, reasonOf(failure));
    if (status !== 499) console.error(`Forwarding to ${target || 'a service'} failed: ${message}`);
    if (response.headersSent) response.destroy();
    else response.writeHead(status, { 'Content-Type': 'text/plain; charset=utf-8' }).end(message);
  } finally {
    clearTimeout(tooLate);
    clearTimeout(total);
  }
}

/** Never includes the platform's message, which may quote an address with its query. @param {any} error */
const reasonOf = (error) => String(error?.cause?.code ?? error?.code ?? error?.name ?? 'unknown');

/** @param {Request} request */
function readOrder({ headers }) {
  /** @param {string} name */
  const field = (name) => decodeURIComponent(String(headers[name] ?? ''));
  try {
    const url = new URL(field('x-forward-url'));
    if (!/^https?:$/.test(url.protocol)) throw new Error();
    const given = Object.entries(JSON.parse(field('x-forward-headers') || '{}'));
    const own = new Headers(
      given.filter(([name]) => !OWN_HEADERS.test(name)).map(([name, value]) => [name, String(value)]),
    );
    // Services want to know which app asks.
    if (!own.has('user-agent')) own.set('User-Agent', 'dravik');
    return { url, method: String(headers['x-forward-method'] ?? 'GET').toUpperCase(), headers: own };
  } catch {
    throw new Failure(400, 'The request has no valid address');
  }
}

/** @param {Request} request @param {number} most */
async function readAll(request, most) {
  const chunks = [];
  let size = 0;
  for await (const chunk of request) {
    size += chunk.length;
    if (size > most) throw new Failure(413, 'The request is too long');
    chunks.push(chunk);
  }
  return Buffer.concat(chunks);
}

/**
 * A service answers a form with a redirect to another page, which is fetched without the form. Any other data is sent
 * on to the new address.
 */
const FORM = /^(multipart\/form-data|application\/x-www-form-urlencoded)/i;

/** The same origin, or the same host over https instead of http. @param {URL} from @param {URL} to */
const isSameParty = (from, to) =>
  to.origin === from.origin ||
  (to.hostname === from.hostname && from.protocol === 'http:' && to.protocol === 'https:');

/**
 * Follows redirects as a browser does, but sends nothing to another party that was meant for the first one.
 * @param {{url: URL, method: string, headers: Headers, body: Buffer}} order
 * @param {import('./settings.js').Settings} settings
 * @param {AbortSignal} signal
 */
async function follow({ url, method, headers, body }, settings, signal) {
  body = withSecrets(body, headers.get('content-type') ?? '', url, settings);
  url = addressWithSecrets(url, settings);
  for (let redirects = 0; redirects <= MOST_REDIRECTS; redirects++) {
    const hasBody = body.length > 0 && method !== 'GET' && method !== 'HEAD';
    const answer = await fetch(url, {
      method,
      headers,
      body: hasBody ? new Uint8Array(body) : undefined,
      redirect: 'manual',
      signal,
    });
    const location = answer.headers.get('location');
    if (![301, 302, 303, 307, 308].includes(answer.status) || !location) return answer;
    await answer.body?.cancel();

    const next = URL.canParse(location, url.href) ? new URL(location, url) : null;
    if (!next || !/^https?:$/.test(next.protocol)) throw new Failure(502, 'The service redirects to nowhere');
    const isAnswered =
      answer.status < 303 && method === 'POST' && FORM.test(headers.get('content-type') ?? '');
    const becomesGet = isAnswered || (answer.status === 303 && method !== 'HEAD');
    if (becomesGet) {
      method = 'GET';
      body = Buffer.alloc(0);
      for (const name of ['content-type', 'content-encoding', 'content-language']) headers.delete(name);
    }
    if (!isSameParty(url, next)) {
      if (body.length) throw new Failure(502, 'The service redirects the data to another party');
      headers = new Headers([...headers].filter(([name]) => HARMLESS_HEADERS.test(name)));
    }
    url = next;
  }
  throw new Failure(502, 'Too many redirects');
}

/** @param {globalThis.Response} answer @param {import('./settings.js').Settings} settings */
function answerHeaders(answer, settings) {
  const isPacked = answer.headers.has('content-encoding');
  const kept = [...answer.headers]
    .filter(([name]) => !LOST_HEADERS.has(name) && !(isPacked && name === 'content-length'))
    .map(([name, value]) => [name, textWithoutSecrets(value, settings)]);
  return {
    'Content-Type': 'application/octet-stream',
    'Cache-Control': 'no-store',
    'X-Forward-Status': String(answer.status),
    'X-Forward-Status-Text': encodeURIComponent(answer.statusText),
    'X-Forward-Final-Url': encodeURIComponent(textWithoutSecrets(answer.url, settings)),
    'X-Forward-Response-Headers': encodeURIComponent(JSON.stringify(Object.fromEntries(kept))),
  };
}

/**
 * Simple services ignore a range and send the whole file. This stops them once the page has the start that it asked for.
 * @param {Readable} source
 * @param {string | null} range
 */
async function* asAsked(source, range) {
  let left = Number(/^bytes=0-(\d+)$/.exec(range ?? '')?.[1] ?? Number.POSITIVE_INFINITY) + 1;
  for await (const chunk of source) {
    yield chunk.subarray(0, left);
    left -= chunk.length;
    if (left < 0) return;
  }
}

/** @param {number} most */
function atMost(most) {
  let size = 0;
  return new Transform({
    transform(chunk, _encoding, done) {
      size += chunk.length;
      if (size > most) done(new Failure(502, 'The answer is too long'));
      else done(null, chunk);
    },
  });
}
