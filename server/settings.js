import { createHmac, randomBytes } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { SECRET_NAMES } from './buildSecrets.js';
import { namesIn } from './certificate.js';
import { LOCAL_NAME } from './guard.js';

/** @typedef {keyof typeof import('../src/phone/serviceAddresses.json')} ServiceName */

/**
 * What the server knows of its surroundings.
 * @typedef {object} Settings
 * @property {Record<ServiceName, string>} addresses where each outside service is asked
 * @property {Partial<Record<ServiceName, string>>} otherAddresses those that differ from the public ones
 * @property {boolean} areStandIns whether stand-ins answer there, with the terms of the public services
 * @property {Record<string, string>} secrets the build's own keys by name; they never reach a page
 * @property {string} stravaClientId
 * @property {string} languageModel the model that answers as the coach; "" for the app's own choice
 * @property {string} host where the server listens
 * @property {string} ownName by which this computer calls the server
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
 * Throws when the environment holds nonsense.
 * @param {Record<string, string | undefined>} env
 * @returns {Settings}
 */
export function readSettings(env) {
  const otherAddresses = Object.fromEntries(
    Object.keys(publicAddresses).flatMap((service) => {
      const name = variableOf(service);
      const address = env[name]?.replace(/\/+$/, '');
      if (address && !isAddress(address, service)) {
        throw new Error(`${name} is no ${service === 'contact' ? 'e-mail or ' : ''}web address: ${address}`);
      }
      if (address && FOR_WATCHES.includes(service) && !isSafe(new URL(address))) {
        throw new Error(`${name} must begin with https: what comes from there goes onto a watch`);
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

/** Some services want to reach whoever runs this app by e-mail. @param {string} address @param {string} service */
const isAddress = (address, service) =>
  (URL.canParse(address) && /^https?:/i.test(address)) ||
  (service === 'contact' && /^[^\s()]+@[^\s()]+$/.test(address));

/** People paste whole addresses, too. @param {string} text */
function hostNameOf(text) {
  const address = text.includes('://') ? text : `http://${text}`;
  if (!URL.canParse(address)) throw new Error(`HOST_NAMES holds what is no name: ${text}`);
  return new URL(address).hostname;
}

/** Listens at all addresses of this computer. @param {string} host */
const isAnywhere = (host) => host === '0.0.0.0' || host === '::';

const FOR_WATCHES = ['compileSite', 'watchMaker'];

/**
 * A browser refuses a name that the certificate doesn't hold. Names for other devices lead nowhere while the server
 * listens to this computer only.
 * @param {string} host
 * @param {string[]} certified
 */
function ownNameOf(host, certified) {
  const local = ['localhost', '127.0.0.1'].find((name) => certified.includes(name));
  const [other] = certified.filter((name) => !LOCAL_NAME.test(name));
  if (LOCAL_NAME.test(host)) return local ?? 'localhost';
  if (isAnywhere(host)) return local ?? other ?? 'localhost';
  // At one address of its own, "localhost" leads nowhere.
  return other ?? host;
}

/** Nobody on the way can change what comes. @param {URL} address */
const isSafe = ({ protocol, hostname }) => protocol === 'https:' || LOCAL_NAME.test(hostname);

/** @param {Record<string, string | undefined>} env */
function readCertificate({ TLS_CERT, TLS_KEY }) {
  if (!TLS_CERT && !TLS_KEY) return null;
  if (!TLS_CERT || !TLS_KEY) throw new Error('TLS_CERT and TLS_KEY are needed together');
  return { cert: readFileSync(TLS_CERT), key: readFileSync(TLS_KEY) };
}

/** The same at each start while the certificate stays, so that a phone needs to be let in only once. */
function accessKeyOf(/** @type {Buffer | undefined} */ key) {
  return key
    ? createHmac('sha256', key).update('access key').digest('base64url')
    : randomBytes(32).toString('base64url');
}

/** What the page may know; see `ServedSettings` in src/phone/serviceAddresses.ts. @param {Settings} settings */
export const servedSettings = ({ otherAddresses, areStandIns, secrets, stravaClientId, languageModel }) => ({
  addresses: otherAddresses,
  ...(areStandIns ? { areStandIns } : {}),
  secrets: Object.keys(secrets),
  ...(stravaClientId ? { strava: { clientId: stravaClientId } } : {}),
  ...(languageModel ? { languageModel } : {}),
});
