/*
 * Runs the server on a free port of this computer and checks over plain HTTP what its forwarder,
 * its access key and its cookies do; settings and certificate warnings are checked by direct
 * calls. Two small local services play the outside world: `service` can redirect, answer endlessly
 * or not at all, and `other` is the second party that must not receive what belongs to the first.
 * They start while the module loads, because the settings are built from their addresses, and the
 * server starts after them in a hook. `forward` packs an order into headers and posts it to the
 * server, while `ask` reaches other paths. For ordinary paths a service echoes the request, which
 * shows a test what arrived after the server's changes.
 */
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import http from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import { afterAll, beforeAll, expect, onTestFinished, test, vi } from 'vitest';
import { certificateWarning } from './certificate.js';
import { startServer } from './server.js';
import { readSettings, servedSettings } from './settings.js';

interface Answer {
  status: number;
  headers: http.IncomingHttpHeaders;
  text: string;
}

/** Sends a request without a browser's rules, so that a test can forge what a foreign page or program would send. */
const ask = (port: number, path: string, headers: http.OutgoingHttpHeaders, method = 'POST', body = '') =>
  new Promise<Answer>((resolve, reject) => {
    const request = http.request({ host: '127.0.0.1', port, path, method, headers }, (response) => {
      let text = '';
      // Decoding in the stream keeps a character whole when its bytes arrive in two chunks.
      response.setEncoding('utf8');
      response.on('data', (part) => {
        text += part;
      });
      response.on('end', () =>
        resolve({ status: response.statusCode ?? 0, headers: response.headers, text }),
      );
      // A connection that breaks after the headers fails here and not on the request. Without this
      // line the promise would stay open, and the test of an answer that is too long would wait
      // for nothing.
      response.on('error', reject);
    });
    request.on('error', reject);
    request.end(body);
  });

/**
 * Called when the receiver of `/endless` hangs up, which is how a test learns that the forwarder
 * stopped the service.
 */
const stopped = vi.fn();
/**
 * Yields a chunk only when the pipeline asks for one, so the endless answer takes no more memory
 * than the connection accepts.
 */
function* endless() {
  for (;;) yield 'x'.repeat(1000);
}

/** An outside service that reports what it was sent. */
async function startService(path: Record<string, [number, string]> = {}) {
  const server = http.createServer(async (request, response) => {
    // A path outside the table gives an empty list, so `status` is undefined and the request gets
    // past the redirect below to the echo.
    const [status, location] = path[request.url ?? ''] ?? [];
    let body = '';
    for await (const part of request) body += part;
    if (request.url === '/long') {
      // Writing before `end` sends the answer without a Content-Length, so the receiver can't
      // refuse it by its headers and has to count the bytes.
      response.write('x'.repeat(5000));
      return void response.end();
    }
    if (request.url === '/endless') {
      // `pipeline` rejects when the connection closes before the source ends. This source has no
      // end, so closing is the only way out.
      return void pipeline(Readable.from(endless()), response).catch(() => stopped());
    }
    // Leaves the request open without an answer. Only the forwarder's time limit ends the wait.
    if (request.url === '/never') return;
    if (status) return void response.writeHead(status, { Location: location }).end();
    const { method, url, headers } = request;
    // The unusual status and text can't be mistaken for the forwarder's own. `X-Asked` repeats the
    // address and body in a header, so that a test can see whether a secret comes back that way.
    // Node refuses line breaks in a header, so each run of characters outside printable ASCII
    // becomes one space: "--b\r\nContent" turns into "--b Content".
    response.writeHead(418, 'Short and Stout', {
      'X-Kind': 'pot',
      'X-Asked': `${url} ${body}`.replace(/[^ -~]+/g, ' '),
    });
    response.end(JSON.stringify({ method, url, headers, body }));
  });
  // Port 0 lets the system choose a free port. `address()` has no port to give until the server
  // listens, hence the wait.
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  const { port } = server.address() as AddressInfo;
  // `closeAllConnections` returns undefined, so `??` goes on to `close`. Cutting the connections
  // lets the server end even while one is kept alive or still waits at `/never`.
  return { address: `http://127.0.0.1:${port}`, stop: () => server.closeAllConnections() ?? server.close() };
}

/**
 * Must start before `service`, whose redirects contain its address.
 */
const other = await startService();
/**
 * The statuses differ on purpose: 303 asks for a GET without a body, 307 keeps the method and the
 * body, and for 301 the client decides.
 */
const service = await startService({
  '/away': [302, `${other.address}/there`],
  '/moved': [303, '/here'],
  '/folder': [301, '/folder/'],
  '/away-with-body': [307, `${other.address}/there`],
});
/**
 * The values contain characters that need encoding: "a&b" has to become "a%26b" in a form, and the
 * access key has a space, "+", "&" and "é" to show that address and cookie agree. Plain http is
 * accepted for `WATCH_MAKER_URL` because it points to this computer.
 */
const settings = readSettings({
  STRAVA_URL: service.address,
  STRAVA_CLIENT_SECRET: 'a&b',
  BDV_API_KEY: 'ranking',
  RANKING_SERVICE_URL: other.address,
  DEVICE_SERVICE_APPKEY: 'lookup',
  WATCH_MAKER_URL: service.address,
  HOST_NAMES: 'phone.example',
  ACCESS_KEY: 'let me+in&é',
});
/**
 * Small enough to be exceeded quickly: `/long` sends 5000 bytes against 4000, and one test posts
 * 3000 against 2000. Bodies in the other tests have to stay below these limits.
 */
const limits = { answerBytes: 4000, answerStartsMs: 1000, requestBytes: 2000 };
/**
 * Set only when the hook below has run. The tables of `test.each` are built earlier, so they can't
 * contain the port.
 */
let server: Awaited<ReturnType<typeof startServer>>;

beforeAll(async () => {
  server = await startServer({ folder: 'dist', port: 0, settings, limits });
});
afterAll(async () => {
  await server.close();
  service.stop();
  other.stop();
});

/** The key as a browser stores it. */
const KEY = `access=${encodeURIComponent(settings.accessKey)}`;

/**
 * A function, because the port isn't known while the module loads. A browser sends `same-origin`
 * for requests that a page makes to its own server.
 */
const fromOurPage = () => ({ Host: `localhost:${server.port}`, 'Sec-Fetch-Site': 'same-origin' });

/**
 * The server always gets a POST; the method meant for the service travels in a header, and the
 * body is passed as it is. Address and headers are encoded because a header can't carry every
 * character. A `guard` replaces the default headers as a whole, so it has to bring its own `Host`.
 * The status of the result is the forwarder's, and the service's is in `x-forward-status`.
 */
function forward(
  url: string,
  options: {
    method?: string;
    headers?: Record<string, string>;
    body?: string;
    guard?: http.OutgoingHttpHeaders;
  } = {},
) {
  const { method = 'GET', headers = {}, body = '', guard = fromOurPage() } = options;
  const order = {
    'X-Forward-Url': encodeURIComponent(url),
    'X-Forward-Method': method,
    'X-Forward-Headers': encodeURIComponent(JSON.stringify(headers)),
  };
  return ask(server.port, '/forward', { ...order, ...guard }, 'POST', body);
}

test('our own page gets the answer of the service, whatever its status', async () => {
  // The page may choose its user agent, but the host has to follow from the address and the cookie
  // must not be passed on. The checks on `seen.headers` below show both.
  const headers = { 'User-Agent': 'app/1.0', Host: 'forged', Cookie: 'forged' };
  // What is already encoded stays as it is and the rest gets encoded: "%20" isn't turned into
  // "%2520", while "é" becomes "%C3%A9".
  const answer = await forward(`${service.address}/a%20b?q=é`, { method: 'PUT', headers, body: 'héllo' });
  expect(answer.status).toBe(200);
  expect(answer.headers).toMatchObject({
    'x-forward-status': '418',
    'x-forward-status-text': 'Short%20and%20Stout',
    'x-forward-final-url': encodeURIComponent(`${service.address}/a%20b?q=%C3%A9`),
  });
  const given = JSON.parse(decodeURIComponent(String(answer.headers['x-forward-response-headers'])));
  expect(given['x-kind']).toBe('pot');
  const seen = JSON.parse(answer.text);
  expect(seen).toMatchObject({ method: 'PUT', body: 'héllo' });
  expect(seen.headers).toMatchObject({ 'user-agent': 'app/1.0', host: new URL(service.address).host });
  expect(seen.headers.cookie).toBeUndefined();
  const unnamed = await forward(service.address);
  expect(JSON.parse(unnamed.text).headers['user-agent']).toBe('dravik');
});

// Each row changes the headers of our own page in one respect, and `undefined` takes a header
// away. For another device the name alone isn't enough; it also needs the right key in a cookie,
// which may stand after others.
test.each<[string, http.OutgoingHttpHeaders, number]>([
  ['a program without a page', { 'Sec-Fetch-Site': undefined }, 403],
  ['a page on another port', { 'Sec-Fetch-Site': 'same-site' }, 403],
  ['a foreign page or a sandboxed frame', { 'Sec-Fetch-Site': 'cross-site' }, 403],
  ['an address typed by hand', { 'Sec-Fetch-Site': 'none' }, 403],
  ['a foreign origin', { Origin: 'https://evil.example' }, 403],
  ['a frame without an origin', { Origin: 'null' }, 403],
  ['a foreign name that points here', { Host: 'evil.example' }, 403],
  ['a device that was not let in', { Host: 'phone.example' }, 403],
  ['a device with a wrong key', { Host: 'phone.example', Cookie: 'access=guess' }, 403],
  ['a device that was let in', { Host: 'phone.example', Cookie: `a=b; ${KEY}` }, 200],
  ['a request through a proxy on this computer', { 'X-Forwarded-For': '192.168.1.7' }, 403],
])('the forwarder and %s', async (_, guard, status) => {
  // Node throws on a header whose value is undefined, so such entries are removed after they have
  // replaced the default.
  const all = Object.entries({ ...fromOurPage(), ...guard }).filter(([, value]) => value !== undefined);
  expect((await forward(`${service.address}/`, { guard: Object.fromEntries(all) })).status).toBe(status);
});

test('the address with the key lets a device in', async () => {
  // The redirect to "/" takes the key out of the address, and the cookie holds it from then on in
  // the same encoding.
  const { headers } = await ask(server.port, `/?${KEY}`, { Host: 'phone.example' }, 'GET');
  expect(headers).toMatchObject({
    location: '/',
    'set-cookie': [expect.stringContaining(`${KEY}; `)],
  });
  const refused = await ask(server.port, '/?access=guess', { Host: 'phone.example' }, 'GET');
  expect(refused.headers['set-cookie']).toBeUndefined();
});

test('an address with two slashes doesn’t lead to another host, and shows no key in the log', async () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  const own = { Host: `localhost:${server.port}` };
  // A browser reads a `Location` of "//evil.test/" as another host. "/.//evil.test/" is a case of
  // its own, since it turns into that form only once the dot is resolved.
  for (const [path, location] of [
    ['//', '/'],
    ['//evil.test/', '/evil.test/'],
    ['/.//evil.test/', '/evil.test/'],
  ]) {
    const { status, headers } = await ask(server.port, `${path}?${KEY}`, own, 'GET');
    expect([status, headers.location]).toEqual([303, location]);
  }
  // Against an http base, "///" has no host and can't be parsed as a URL. The server still has to
  // answer, and not with an error of its own.
  expect((await ask(server.port, '///', own, 'GET')).status).toBeLessThan(500);
  expect(JSON.stringify(log.mock.calls)).not.toContain('let%20me');
  log.mockRestore();
});

/**
 * The test below depends on the names and the expiry in this certificate, so a new one needs new
 * expectations there.
 */
const CERTIFICATE = `-----BEGIN CERTIFICATE-----
MIIBtTCCAVugAwIBAgIUEIhBupF8qYynPDgbElRINeHYOEYwCgYIKoZIzj0EAwIw
DDEKMAgGA1UEAwwBeDAeFw0yNjEyMjQwMjIxMjhaFw0yNzEyMjQwMjIxMjhaMAwx
CjAIBgNVBAMMAXgwWTATBgcqhkjOPQIBBggqhkjOPQMBBwNCAAQ8HLHWX4bWd3/8
haTfPPMsPUlQ3uuMqhOHK5OCuiK20yLBtmXbo77jK2CC31iVxSFDHie16ZZJCVc8
kwDwTMnEo4GaMIGXMB0GA1UdDgQWBBSlDVFIHO4HA2oT26ew9v5RcrlwPjAfBgNV
HSMEGDAWgBSlDVFIHO4HA2oT26ew9v5RcrlwPjAPBgNVHRMBAf8EBTADAQH/MEQG
A1UdEQQ9MDuHEAAAAAAAAAAAAAAAAAAAAAGCEW15LWNvbXB1dGVyLmxvY2Fsgg4q
LmhvbWUuZXhhbXBsZYcEwKgBBTAKBggqhkjOPQQDAgNIADBFAiEApx+9Q6uxwf1N
PeGYCP5zHlbghgLz5Jgfg8MUX8bcEEMCIGPmsjIQNHrzvbV3KuxgOD0i6YeN5F0g
OscffUtqK+YN
-----END CERTIFICATE-----`;

test('the certificate says which names the server has, and when it expires', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'certificate-'));
  onTestFinished(() => rm(folder, { recursive: true }));
  const file = join(folder, 'cert.pem');
  await writeFile(file, CERTIFICATE);
  // The certificate's file also serves as the key, which works because `readSettings` only reads
  // the key's bytes and hashes them into an access key.
  const read = (env: Record<string, string>) => readSettings({ TLS_CERT: file, TLS_KEY: file, ...env });
  const names = ['my-computer.local', '192.168.1.5'];
  expect(read({ HOST: '0.0.0.0' })).toMatchObject({ ownName: names[0], hostNames: names });
  expect(readSettings({ HOST: '192.168.1.5' })).toMatchObject({
    ownName: '192.168.1.5',
    hostNames: ['192.168.1.5'],
  });
  expect(read({ HOST_NAMES: 'https://phone.example:5180/ localhost' })).toMatchObject({
    ownName: 'localhost',
    hostNames: [...names, 'phone.example'],
  });

  const cert = Buffer.from(CERTIFICATE);
  // Months count from 0 in `Date.UTC`. The three calls lie over seven weeks before the expiry,
  // four days before it and eight days after it.
  expect(certificateWarning(cert, Date.UTC(2027, 10, 1))).toBeNull();
  expect(certificateWarning(cert, Date.UTC(2027, 11, 20))).toMatch(/^The certificate expires on 2027-12-24/);
  expect(certificateWarning(cert, Date.UTC(2028, 0, 1))).toMatch(/^The certificate expired on 2027-12-24/);
});

test('a service that ignores a range is stopped once the page has the start that it asked for', async () => {
  const log = vi.spyOn(console, 'error');
  // Both ends of a range count, so "0-99" means 100 bytes. The service sends chunks of 1000, and
  // the forwarder has to cut inside the first.
  const { status, text } = await forward(`${service.address}/endless`, { headers: { Range: 'bytes=0-99' } });
  expect([status, text.length]).toEqual([200, 100]);
  // The service notices the closed connection a little after the page has its answer, so this has
  // to wait.
  await vi.waitFor(() => expect(stopped).toHaveBeenCalled());
  expect(log).not.toHaveBeenCalled();
  log.mockRestore();
});

test('a redirect to another party doesn’t pass on credentials', async () => {
  const headers = { Authorization: 'Basic x', 'X-Token': 'y', Accept: 'text/plain' };
  // `other` differs from `service` only in its port, which is enough to make it another party. The
  // harmless `Accept` still goes along.
  const away = await forward(`${service.address}/away`, { headers });
  expect(away.headers['x-forward-final-url']).toBe(encodeURIComponent(`${other.address}/there`));
  const seen = JSON.parse(away.text).headers;
  expect(seen.accept).toBe('text/plain');
  expect([seen.authorization, seen['x-token']]).toEqual([undefined, undefined]);

  // Within the same service the credentials stay, while the 303 turns the POST into a GET and
  // drops its body.
  const here = JSON.parse(
    (await forward(`${service.address}/moved`, { method: 'POST', headers, body: 'a' })).text,
  );
  expect(here).toMatchObject({
    method: 'GET',
    body: '',
    headers: { authorization: 'Basic x', 'x-token': 'y' },
  });

  // A 307 would mean sending the body again, this time to another party. The forwarder gives up
  // with 502 instead.
  const withBody = await forward(`${service.address}/away-with-body`, { method: 'POST', body: 'password=1' });
  expect(withBody.status).toBe(502);
});

// Both rows follow the same 301 to "/folder/", so only the content type decides whether the POST
// is repeated or becomes a GET.
test.each([
  ['data is sent to the new address', 'application/json', { method: 'POST', body: '{}' }],
  ['a form isn’t sent again', 'application/x-www-form-urlencoded', { method: 'GET', body: '' }],
])('after a redirect, %s', async (_, type, seen) => {
  const sent = { method: 'POST', headers: { 'Content-Type': type }, body: '{}' };
  const { text } = await forward(`${service.address}/folder`, sent);
  expect(JSON.parse(text)).toMatchObject({ url: '/folder/', ...seen });
});

test.each([
  ['an answer that is too long', '/long', '', 'broken'],
  ['an answer that never comes', '/never', '', 504],
  ['a request that is too long', '/', 'x'.repeat(3000), 413],
])('%s is a failure of the forwarder', async (_, path, body, expected) => {
  // A rejected request counts as "broken": the connection ended before the answer did, so there is
  // no status to compare. The other two failures are found before an answer begins and have a
  // status.
  const result = await forward(service.address + path, { method: 'POST', body }).then(
    ({ status }) => status,
    () => 'broken',
  );
  expect(result).toBe(expected);
});

test('each visit renews a device’s cookies for another year', async () => {
  const cookiesFor = async (cookie: string) =>
    (await ask(server.port, '/', { ...fromOurPage(), Cookie: cookie }, 'HEAD')).headers['set-cookie'];
  // Browsers share cookies between all ports of a host, so the port is part of the name. That is
  // why "library1", of another port, isn't renewed below. 31536000 seconds are 365 days.
  expect(await cookiesFor(`a=b; library${server.port}=1`)).toEqual([
    expect.stringMatching(new RegExp(`^library${server.port}=1; .*Max-Age=31536000`)),
  ]);
  expect(await cookiesFor(`secureLibrary${server.port}=1`)).toHaveLength(1);
  expect(await cookiesFor('library1=1')).toBeUndefined();
  expect(await cookiesFor(KEY)).toEqual([expect.stringMatching(/^access=.*Max-Age=31536000; HttpOnly$/)]);
});

test('a secret of the build is sent only to its own service', async () => {
  // The page learns only the names of the secrets, and writes such a name in double braces where
  // the value belongs.
  expect(servedSettings(settings).secrets).toEqual([
    'STRAVA_CLIENT_SECRET',
    'BDV_API_KEY',
    'DEVICE_SERVICE_APPKEY',
  ]);
  const form = { 'Content-Type': 'application/x-www-form-urlencoded' };
  // "%7B%7B" and "%7D%7D" are the encoded braces. Both fields hold the placeholder, but only
  // `client_secret` may be filled in, so `code` has to arrive unchanged.
  const fields =
    'client_id=1&client_secret=%7B%7BSTRAVA_CLIENT_SECRET%7D%7D&code=%7B%7BSTRAVA_CLIENT_SECRET%7D%7D';
  const sent = async (url: string, headers: Record<string, string>, body: string) =>
    JSON.parse((await forward(url, { method: 'POST', headers, body })).text).body;

  expect(await sent(`${service.address}/oauth/token`, form, fields)).toBe(
    'client_id=1&client_secret=a%26b&code=%7B%7BSTRAVA_CLIENT_SECRET%7D%7D',
  );
  const { headers } = await forward(`${service.address}/oauth/token`, {
    method: 'POST',
    headers: form,
    body: fields,
  });
  // The service repeated the body with the real secret in `X-Asked`. The forwarder has to put the
  // placeholder back before the page sees the header.
  const passedOn = decodeURIComponent(String(headers['x-forward-response-headers']));
  expect(passedOn).toContain('client_secret={{STRAVA_CLIENT_SECRET}}&');
  expect(passedOn).not.toContain('a%26b');
  // The right service with another path gets no secret, nor does another service with the right
  // path.
  expect(await sent(`${service.address}/oauth/other`, form, fields)).toBe(fields);
  expect(await sent(`${other.address}/oauth/token`, form, fields)).toBe(fields);

  // The same rule for multipart: the placeholder in "note" stays, and the one in "key" is
  // replaced.
  const parts = (key: string) =>
    `--b\r\nContent-Disposition: form-data; name="note"\r\n\r\n{{BDV_API_KEY}}\r\n` +
    `--b\r\nContent-Disposition: form-data; name="key"\r\n\r\n${key}\r\n--b--\r\n`;
  const multipart = { 'Content-Type': 'multipart/form-data; boundary=b' };
  expect(await sent(`${other.address}/api/add.php`, multipart, parts('{{BDV_API_KEY}}'))).toBe(
    parts('ranking'),
  );

  // Here the placeholder is in the address. The service receives the value, but the final address
  // reported to the page must not show it.
  const query = '?appkey={{DEVICE_SERVICE_APPKEY}}';
  const answer = await forward(`${service.address}/devices/Emu/1${query}`);
  expect(JSON.parse(answer.text).url).toBe('/devices/Emu/1?appkey=lookup');
  expect(answer.headers['x-forward-final-url']).not.toContain('lookup');
  expect((await forward(`${other.address}/devices/Emu/1${query}`)).text).not.toContain('lookup');
});

test.each([
  ['me@example.org', true],
  ['https://example.org/about', true],
  ['me', false],
  ['mallory) (@example.org', false],
])('"%s" is accepted as a contact for services: %s', (contact, isFine) => {
  // The spaces around the model's name are there to be trimmed. Reading is wrapped in a function
  // so that `expect` can catch the error.
  const read = () => readSettings({ CONTACT_URL: contact, LANGUAGE_MODEL: ' next ' });
  if (!isFine) return expect(read).toThrow('CONTACT_URL must be an e-mail or web address');
  expect(servedSettings(read())).toEqual({
    addresses: { contact },
    secrets: [],
    languageModel: 'next',
  });
});

test.each([
  ['https://compiler.example', true],
  ['http://127.0.0.1:5182/compiler', true],
  ['http://compiler.example', false],
])('what goes onto a watch may come from %s: %s', (address, isFine) => {
  // Both services deliver files for watches, so both need https. Plain http passes only for this
  // computer, where nobody in between can change the files.
  for (const [name, service] of [
    ['COMPILE_SITE_URL', 'compileSite'],
    ['WATCH_MAKER_URL', 'watchMaker'],
  ] as const) {
    const read = () => readSettings({ [name]: address }).addresses[service];
    if (isFine) expect(read()).toBe(address);
    else expect(read).toThrow(`${name} must start with https`);
  }
});
