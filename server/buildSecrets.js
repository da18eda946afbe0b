/** @typedef {import('./settings.js').Settings} Settings */

/**
 * The build's keys. Each is sent in one field of a form or an address, and only to one address. In that field, the
 * page sends "{{NAME}}" instead of the key.
 * @type {{name: string, field: string, service: import('./settings.js').ServiceName, path: string}[]}
 */
const PLACES = [
  { name: 'STRAVA_CLIENT_SECRET', field: 'client_secret', service: 'strava', path: '/oauth/token' },
  { name: 'BDV_API_KEY', field: 'key', service: 'rankingService', path: '/api/' },
  { name: 'DEVICE_SERVICE_APPKEY', field: 'appkey', service: 'watchMaker', path: '/devices/' },
  { name: 'USDA_API_KEY', field: 'api_key', service: 'foodDataCentral', path: '/fdc/' },
];

export const SECRET_NAMES = PLACES.map(({ name }) => name);

/** @param {string} name */
const markOf = (name) => `{{${name}}}`;

/**
 * Returns the request's address with the secrets that belong to it.
 * @param {URL} url
 * @param {Pick<Settings, 'addresses' | 'secrets'>} settings
 */
export function addressWithSecrets(url, { addresses, secrets }) {
  for (const { name, field, service, path } of PLACES) {
    const secret = secrets[name];
    if (secret && isAt(url, addresses[service], path)) url = replaced(url, field, markOf(name), secret);
  }
  return url;
}

/**
 * Replaces secrets by their marks. A service may repeat the request in its headers, and the requested address itself
 * contains the key, which the page mustn't see.
 * @param {string} text
 * @param {Pick<Settings, 'secrets'>} settings
 */
export function textWithoutSecrets(text, { secrets }) {
  for (const [name, secret] of Object.entries(secrets)) {
    const inForm = new URLSearchParams({ key: secret }).toString().slice('key='.length);
    for (const written of [secret, encodeURIComponent(secret), inForm]) {
      text = text.replaceAll(written, markOf(name));
    }
  }
  return text;
}

/** @param {URL} url @param {string} field @param {string | undefined} from @param {string} to */
function replaced(url, field, from, to) {
  if (!from || url.searchParams.get(field) !== from) return url;
  const next = new URL(url);
  next.searchParams.set(field, to);
  return next;
}

/**
 * Returns the request's body with the secrets that belong to its address.
 * @param {Buffer} body
 * @param {string} contentType
 * @param {URL} url
 * @param {Pick<Settings, 'addresses' | 'secrets'>} settings
 */
export function withSecrets(body, contentType, url, { addresses, secrets }) {
  for (const { name, field, service, path } of PLACES) {
    const secret = secrets[name];
    if (!secret || !isAt(url, addresses[service], path)) continue;
    if (contentType.startsWith('application/x-www-form-urlencoded')) {
      const mark = encodeURIComponent(markOf(name));
      const pairs = body.toString('utf8').split('&');
      const filled = pairs.map((pair) =>
        pair === `${field}=${mark}` ? `${field}=${encodeURIComponent(secret)}` : pair,
      );
      body = Buffer.from(filled.join('&'));
    } else if (contentType.startsWith('multipart/form-data')) {
      const before = `name="${field}"\r\n\r\n`;
      const mark = `${before}${markOf(name)}\r\n`;
      const at = body.indexOf(mark);
      if (at < 0) continue;
      const after = body.subarray(at + mark.length);
      body = Buffer.concat([body.subarray(0, at), Buffer.from(`${before}${secret}\r\n`), after]);
    }
  }
  return body;
}

/** @param {URL} url @param {string} address @param {string} path */
function isAt(url, address, path) {
  if (!address) return false;
  const place = new URL(address + path);
  return url.origin === place.origin && url.pathname.startsWith(place.pathname);
}
