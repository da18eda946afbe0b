import { createHmac, randomBytes } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { SECRET_NAMES } from './buildSecrets.js';
import { namesIn } from './certificate.js';
import { LOCAL_NAME } from './guard.js';

/** @typedef {keyof typeof import('../src/phone/serviceAddresses.json')} ServiceName */

/**
 * The server's configuration, from its environment.
 * @typedef {object} Settings
 * @property {Record<ServiceName, string>} addresses the address used for each outside service
 * @property {Partial<Record<ServiceName, string>>} otherAddresses those that differ from the public ones
 * @property {boolean} areStandIns whether these are stand-ins, to which the public services' terms apply
 * @property {Record<string, string>} secrets the build's own keys by name; they never reach a page
 * @property {string} stravaClientId
 * @property {string} languageModel the model that answers as the coach; "" for the app's own choice
 * @property {string} host where the server listens
 * @property {string} ownName the name of the server on this computer
 * @property {string[]} hostNames further names by which devices may call it
 * @property {{cert: Buffer, key: Buffer} | null} tls
 * @property {string} accessKey opens the forwarder to a device that isn't this computer
 */

/** @type {Record<ServiceName, string>} */
const publicAddresses = JSON.parse(
  readFileSync(new URL('../src/phone/serviceAddresses.json', import.meta.url), 'utf8'),
);

/** "intervalsIcu" is set by INTERVALS_ICU_URL. @param {string} service */
export const variableOf = (service) =>
  `${service.replace(/[A-Z]/g, (letter) => `_${letter}`).toUpperCase()}_URL`;

/**
 * Throws when the environment contains nonsense.
 * @param {Record<string, string | undefined>} env
 * @returns {Settings}
 */
export function readSettings(env) {
  const otherAddresses = Object.fromEntries(
    Object.keys(publicAddresses).flatMap((service) => {
      const name = variableOf(service);
      const address = env[name]?.replace(/\/+$/, '');
      if (address && !isAddress(address, service)) {
        throw new Error(
          `${name} must be ${service === 'contact' ? 'an e-mail or ' : 'a '}web address, not ${address}`,
        );
      }
      if (address && FOR_WATCHES.includes(service) && !isSafe(new URL(address))) {
        throw new Error(`${name} must start with https, because its files are installed on watches`);
      }
      return address ? [[service, address]] : [];
    }),
  );
  const tls = readCertificate(env);
  const host = env.HOST || '127.0.0.1';
  const certified = tls ? namesIn(tls.cert) : [];
  const named = (env.HOST_NAMES?.split(/[\s,]+/).filter(Boolean) ?? []).map(hostNameOf);
  const hostNames = [...certified, ...named, ...(isAnywhere(host) ? [] : [host])];
  return {
    addresses: { ...publicAddresses, ...otherAddresses },
    otherAddresses,
    areStandIns: !!env.STAND_INS,
    secrets: Object.fromEntries(SECRET_NAMES.flatMap((name) => (env[name] ? [[name, env[name]]] : []))),
    stravaClientId: env.STRAVA_CLIENT_ID ?? '',
    languageModel: env.LANGUAGE_MODEL?.trim() ?? '',
    host,
    ownName: ownNameOf(host, certified),
    hostNames: [...new Set(hostNames)].filter((name) => !LOCAL_NAME.test(name)),
    tls,
    accessKey: env.ACCESS_KEY || accessKeyOf(tls?.key),
  };
}

/**
 * A contact may also be an e-mail address, since some services want to reach the person who runs this app.
 * @param {string} address
 * @param {string} service
 */
const isAddress = (address, service) =>
  (URL.canParse(address) && /^https?:/i.test(address)) ||
  (service === 'contact' && /^[^\s()]+@[^\s()]+$/.test(address));

/** Accepts whole addresses too, because people paste them. @param {string} text */
function hostNameOf(text) {
  const address = text.includes('://') ? text : `http://${text}`;
  if (!URL.canParse(address)) throw new Error(`HOST_NAMES contains an invalid name: ${text}`);
  return new URL(address).hostname;
}

/** Whether the server listens on all addresses of this computer. @param {string} host */
const isAnywhere = (host) => host === '0.0.0.0' || host === '::';

const FOR_WATCHES = ['compileSite', 'watchMaker'];

/**
 * A browser refuses a name that isn't in the certificate. Names for other devices don't work while the server listens
 * only to this computer.
 * @param {string} host
 * @param {string[]} certified
 */
function ownNameOf(host, certified) {
  const local = ['localhost', '127.0.0.1'].find((name) => certified.includes(name));
  const [other] = certified.filter((name) => !LOCAL_NAME.test(name));
  if (LOCAL_NAME.test(host)) return local ?? 'localhost';
  if (isAnywhere(host)) return local ?? other ?? 'localhost';
  // When the server listens on one address only, "localhost" doesn't reach it.
  return other ?? host;
}

/** Whether nobody between here and the service can change the answers. @param {URL} address */
const isSafe = ({ protocol, hostname }) => protocol === 'https:' || LOCAL_NAME.test(hostname);

/** @param {Record<string, string | undefined>} env */
function readCertificate({ TLS_CERT, TLS_KEY }) {
  if (!TLS_CERT && !TLS_KEY) return null;
  if (!TLS_CERT || !TLS_KEY) throw new Error('TLS_CERT and TLS_KEY are needed together');
  return { cert: readFileSync(TLS_CERT), key: readFileSync(TLS_KEY) };
}

/** The same at each start with the same certificate, so that a phone needs the key only once. */
function accessKeyOf(/** @type {Buffer | undefined} */ key) {
  return key
    ? createHmac('sha256', key).update('access key').digest('base64url')
    : randomBytes(32).toString('base64url');
}

/**
 * The settings that the page may know; see `ServedSettings` in src/phone/serviceAddresses.ts.
 * @param {Settings} settings
 */
export const servedSettings = ({ otherAddresses, areStandIns, secrets, stravaClientId, languageModel }) => ({
  addresses: otherAddresses,
  ...(areStandIns ? { areStandIns } : {}),
  secrets: Object.keys(secrets),
  ...(stravaClientId ? { strava: { clientId: stravaClientId } } : {}),
  ...(languageModel ? { languageModel } : {}),
});
