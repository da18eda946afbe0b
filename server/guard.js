import { timingSafeEqual } from 'node:crypto';

/** @typedef {import('node:http').IncomingMessage} Request */
/** @typedef {import('./settings.js').Settings} Settings */

const YEAR_S = 365 * 24 * 3600;
const LOCAL_ADDRESS = /^(127\.|::1$|::ffff:127\.)/;
/** Names of this computer. */
export const LOCAL_NAME = /^(localhost|127\.0\.0\.1|\[::1\])$/;

/** The name in a Host header, without its port. @param {Request} request */
const nameOf = ({ headers }) => (headers.host ?? '').replace(/:\d+$/, '').toLowerCase();

/** Detects a foreign name that was pointed at this server. @param {Request} request @param {Settings} settings */
export const isOwnHost = (request, { hostNames }) =>
  LOCAL_NAME.test(nameOf(request)) || hostNames.some((name) => name.toLowerCase() === nameOf(request));

/**
 * Why a request may not be forwarded, or null. Only our own page may send one, from this computer or from a device
 * with the key.
 * @param {Request} request
 * @param {Settings} settings
 */
export function refusalOf(request, settings) {
  const { headers, method } = request;
  if (!isOwnHost(request, settings)) return 'unknown host';
  if (method !== 'POST') return 'not a POST';
  if (headers['sec-fetch-site'] !== 'same-origin') return 'not from our own page';
  if (headers.origin !== undefined && hostOf(headers.origin) !== headers.host) return 'not from our own page';
  // The page recognises this text, and tells the user what to do.
  if (!isThisComputer(request) && !holdsKey(request, settings)) return 'device not let in';
  return null;
}

/** @param {string} origin */
const hostOf = (origin) => (URL.canParse(origin) ? new URL(origin).host : null);

/** With these headers, a request came through a proxy on this computer and may be from anywhere. */
const SENT_ON = ['forwarded', 'x-forwarded-for', 'x-forwarded-host', 'x-real-ip', 'via'];

/** @param {Request} request */
const isThisComputer = (request) =>
  LOCAL_ADDRESS.test(request.socket.remoteAddress ?? '') &&
  LOCAL_NAME.test(nameOf(request)) &&
  !SENT_ON.some((name) => name in request.headers);

/** @param {Request} request */
const cookiesOf = ({ headers }) => (headers.cookie ?? '').split(/;\s*/);

/**
 * Addresses and cookies contain the key in the same form.
 * @param {URLSearchParams} given
 * @param {Settings} settings
 */
const isKey = (given, { accessKey }) => isSame(given.get('access') ?? '', accessKey);

/** @param {Request} request @param {Settings} settings */
const holdsKey = (request, settings) =>
  cookiesOf(request).some((cookie) => isKey(new URLSearchParams(cookie), settings));

/** @param {string} cookie */
const forAYear = (cookie) => `${cookie}; Path=/; SameSite=Strict; Max-Age=${YEAR_S}`;

/** @param {Settings} settings */
const lettingIn = ({ accessKey, tls }) =>
  `${forAYear(`access=${encodeURIComponent(accessKey)}`)}; HttpOnly${tls ? '; Secure' : ''}`;

/**
 * The cookie that lets a device in, if the address it opened contains the key.
 * @param {URL} url
 * @param {Settings} settings
 */
export const cookieFor = (url, settings) => (isKey(url.searchParams, settings) ? lettingIn(settings) : null);

/**
 * Renews a device's cookies for another year: the key, and the page's mark that it has a library. Safari deletes
 * cookies set by a page together with its storage, and the mark has to outlive that. Cookies set by the server stay.
 * @param {Request} request
 * @param {Settings} settings
 */
export function cookiesAgain(request, settings) {
  const port = /:(\d+)$/.exec(request.headers.host ?? '')?.[1] ?? '';
  const names = [`library${port}=1`, `secureLibrary${port}=1`];
  const marks = cookiesOf(request).filter((cookie) => names.includes(cookie));
  return [...marks.map(forAYear), ...(holdsKey(request, settings) ? [lettingIn(settings)] : [])];
}

/** @param {string} given @param {string} expected */
function isSame(given, expected) {
  const [a, b] = [Buffer.from(given), Buffer.from(expected)];
  return a.length === b.length && timingSafeEqual(a, b);
}
