import './node.js';
import { ensureBuilt, outFolder } from './build.js';
import { ensureInstalled } from './install.js';
import { openInBrowser } from './openInBrowser.js';
import { giveUp, inRoot } from './processes.js';

// `npm start` serves the app. `npm run demo` connects it to stand-ins for the outside services. Each uses its own
// port, because a browser keeps data by address. `npm run dev` serves the sources with hot reload.
const isDemo = process.argv.includes('--demo');
const isDev = process.argv.includes('--dev');
const port = portFrom(process.env.PORT) ?? (isDemo ? 5181 : 5180);

await ensureInstalled();
if (!isDev) await ensureBuilt();

const { settingsWriter, startServer } = await import('../server/server.js');
const { readSettings } = await import('../server/settings.js');
const { certificateWarning } = await import('../server/certificate.js');
const { LOCAL_NAME } = await import('../server/guard.js');
const standIns = isDemo ? await startStandIns() : null;
const settings = settingsFrom({ ...process.env, ...standIns?.environment });
const app = isDev ? { site: await sources() } : { folder: outFolder };
const server = await startServer({ ...app, port, settings }).catch(explain);

/** @param {string | undefined} text */
function portFrom(text) {
  if (!text) return null;
  const number = Number(text);
  // The demo also uses the port after this one.
  const isPort = Number.isInteger(number) && number > 0 && number < 65535;
  return isPort ? number : giveUp(`PORT must be a number from 1 to 65534, not "${text}".`);
}

/** The stand-ins keep the same port, because a user may have entered one of their addresses in the app. */
async function startStandIns() {
  const { runnerImport } = await import('vite');
  const { module } = await runnerImport(inRoot('stand-ins/standIns.ts'), {
    configFile: false,
    logLevel: 'error',
  });
  const standIns = /** @type {typeof import('../stand-ins/standIns.ts')} */ (module);
  return standIns.startStandIns({ port: port + 1 }).catch(explain);
}

/** @returns {Promise<import('../server/server.js').Site>} */
async function sources() {
  const { createServer } = await import('vite');
  const write = settingsWriter(settings);
  const { middlewares } = await createServer({
    configFile: inRoot('vite.config.ts'),
    appType: 'mpa',
    server: { middlewareMode: true, allowedHosts: settings.hostNames, https: settings.tls ?? undefined },
    plugins: [{ name: 'served-settings', transformIndexHtml: (html) => write('/index.html', html) }],
  });
  return (request, response) =>
    new Promise((resolve, reject) => {
      response.once('close', () => resolve(true));
      middlewares(request, response, (/** @type {unknown} */ error) =>
        error ? reject(error) : resolve(false),
      );
    });
}

/** @param {Record<string, string | undefined>} env */
function settingsFrom(env) {
  try {
    return readSettings(env);
  } catch (error) {
    explain(/** @type {Error} */ (error));
  }
}

/** @param {NodeJS.ErrnoException & {port?: number}} error @returns {never} */
function explain(error) {
  if (error.code === 'EADDRINUSE') {
    giveUp(
      `Port ${error.port} is taken, perhaps by this app in another window: http://localhost:${port}\n` +
        `To use another port: PORT=${port + 10} npm ${isDemo ? 'run demo' : 'start'}\n` +
        "(A browser keeps the app's data by address, so it starts empty there.)",
    );
  }
  if (error.code?.startsWith('ERR_OSSL')) {
    giveUp(
      'TLS_CERT and TLS_KEY don’t hold a certificate and its key. Are they swapped, or do they belong to different certificates?',
    );
  }
  giveUp(`The server could not start: ${error.message}`);
}

const { ownName, hostNames, accessKey, tls } = settings;
/** By any name other than "localhost", even this computer must open the address with the key once. */
const keyFor = (/** @type {string} */ name) =>
  hostNames.includes(name) ? `?access=${encodeURIComponent(accessKey)}` : '';
const alone = `${server.address}/${keyFor(ownName)}`;
const desk = `${server.address}/desk.html${keyFor(ownName)}`;
const warning = tls && certificateWarning(tls.cert);
if (warning) console.log(`\n  ${warning}`);
console.log(`\n  The app                              ${alone}`);
console.log(`  The app next to virtual devices      ${desk}`);
if (standIns) {
  console.log(`  The stand-ins for outside services   ${standIns.address}/`);
  console.log(`  A sync server to type into Settings  ${standIns.address}/talvor`);
  console.log(`  A Glimra store, also for Settings    ${standIns.address}/glimra`);
}
for (const name of hostNames) {
  const address = server.address.replace(ownName, name);
  console.log(`  On another device, once              ${address}/${keyFor(name)}`);
}
if (tls && LOCAL_NAME.test(settings.host)) {
  console.log('  Other devices can reach it only if you start it with HOST=0.0.0.0');
}
console.log('\n  Press Ctrl-C to stop.\n');
// `npm start` opens the app without the devices: made-up activities mustn't end up among the user's own by accident.
if (!process.argv.includes('--no-open')) openInBrowser(isDemo || isDev ? desk : alone);
