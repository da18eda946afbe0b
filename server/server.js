import { createHash } from 'node:crypto';
import http from 'node:http';
import https from 'node:https';
import { serveFile } from './files.js';
import { forward } from './forwarder.js';
import { cookieFor, cookiesAgain, isOwnHost, refusalOf } from './guard.js';
import { servedSettings } from './settings.js';

/** @typedef {import('./settings.js').Settings} Settings */

const SETTINGS_PLACE = /(<script type="application\/json" id="served-settings">)[^<]*(<\/script>)/;

/**
 * Answers with a file of the app. Resolves to false when there is no such file.
 * @callback Site
 * @param {http.IncomingMessage} request
 * @param {http.ServerResponse} response
 * @param {string} path
 * @returns {Promise<boolean>}
 */

/**
 * The app from the folder of a build.
 * @param {string} folder
 * @param {Settings} settings
 * @returns {Site}
 */
function builtSite(folder, settings) {
  const change = settingsWriter(settings);
  return (request, response, path) => serveFile(request, response, { folder, path, change });
}

/**
 * Serves the app and forwards its requests to outside services.
 * @param {{port: number, settings: Settings, limits?: Partial<import('./forwarder.js').Limits>} & ({folder: string} |
 * {site: Site})} options
 *   port 0 picks a free one
 * @returns {Promise<{port: number, address: string, close(): Promise<void>}>}
 */
export async function startServer({ port, settings, limits, ...app }) {
  const site = 'site' in app ? app.site : builtSite(app.folder, settings);

  /** @param {http.IncomingMessage} request @param {http.ServerResponse} response */
  async function answer(request, response) {
    const asked = `http://localhost${request.url ?? '/'}`;
    if (!URL.canParse(asked)) return void deny(response, 400, 'bad address');
    const url = new URL(asked);
    // Two slashes at the start would lead to another host.
    const path = url.pathname.replace(/^\/+/, '/');
    if (path === '/forward') {
      const refusal = refusalOf(request, settings);
      if (refusal) return void deny(response, 403, refusal);
      return forward(request, response, settings, limits);
    }
    if (!isOwnHost(request, settings)) return void deny(response, 403, WRONG_NAME);
    if (request.method !== 'GET' && request.method !== 'HEAD') return void deny(response, 405, 'only GET');
    const cookie = cookieFor(url, settings);
    if (cookie) {
      // Removes the key from the address line, and so from the browser's history.
      response.writeHead(303, { Location: path, 'Set-Cookie': cookie, 'Cache-Control': 'no-store' }).end();
      return;
    }
    const cookies = cookiesAgain(request, settings);
    if (cookies.length) response.setHeader('Set-Cookie', cookies);
    if (!(await site(request, response, path))) {
      deny(response, 404, 'not found');
    }
  }

  /** @param {http.IncomingMessage} request @param {http.ServerResponse} response */
  const handle = (request, response) => {
    answer(request, response).catch((error) => {
      // The error itself may contain the address, and with it the access key.
      console.error(error instanceof Error ? error.message : 'unknown error');
      if (response.headersSent) response.destroy();
      else deny(response, 500, 'server error');
    });
  };
  const options = { maxHeaderSize: 128 * 1024 };
  const server = settings.tls
    ? https.createServer({ ...options, ...settings.tls }, handle)
    : http.createServer(options, handle);
  return listen(server, port, settings);
}

/** Shown to people who open the server by a name that it doesn't know. */
const WRONG_NAME = [
  'The app isn’t at this address. Open the address that the server prints when it starts. HOST_NAMES adds others.',
  'L’app n’est pas à cette adresse. Ouvrez celle que le serveur affiche au démarrage. HOST_NAMES en ajoute d’autres.',
].join('\n');

/** @param {http.ServerResponse} response @param {number} status @param {string} reason */
const deny = (response, status, reason) =>
  response.writeHead(status, { 'Content-Type': 'text/plain; charset=utf-8' }).end(`${reason}\n`);

/**
 * Returns a function that writes the settings for the page into the files that need them.
 * @param {Settings} settings
 * @returns {(path: string, text: string) => string}
 */
export function settingsWriter(settings) {
  const text = JSON.stringify(servedSettings(settings)).replaceAll('<', '\\u003c');
  const mark = createHash('sha1').update(text).digest('hex').slice(0, 12);
  return (path, content) => {
    if (path.endsWith('.html'))
      return content.replace(SETTINGS_PLACE, (_, open, close) => open + text + close);
    // With other settings, the service worker changes too, and fetches the page again.
    if (path === '/sw.js') return `${content}\n// ${mark}\n`;
    return content;
  };
}

/**
 * @param {http.Server | https.Server} server
 * @param {number} port
 * @param {Settings} settings
 */
function listen(server, port, { host, ownName, tls }) {
  return new Promise((resolve, reject) => {
    server.once('error', reject);
    server.listen(port, host, () => {
      const { port: taken } = /** @type {import('node:net').AddressInfo} */ (server.address());
      resolve({
        port: taken,
        address: `${tls ? 'https' : 'http'}://${ownName}:${taken}`,
        close: () =>
          new Promise((done) => {
            server.close(() => done(undefined));
            server.closeAllConnections();
          }),
      });
    });
  });
}
