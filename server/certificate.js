import { X509Certificate } from 'node:crypto';

const DAY_MS = 86_400_000;
/** Enough to make another one in peace. */
const WARNING_MS = 14 * DAY_MS;

/**
 * The names and addresses for which a browser accepts the certificate. One for a whole domain names no computer.
 * @param {Buffer} cert
 */
export const namesIn = (cert) =>
  (new X509Certificate(cert).subjectAltName ?? '')
    .split(/,\s*/)
    .flatMap((entry) => /^(?:DNS|IP Address):([^*]+)$/.exec(entry)?.[1] ?? [])
    // As it stands in the address line: "[::1]", where the certificate has "0:0:0:0:0:0:0:1".
    .map((name) => new URL(`http://${name.includes(':') ? `[${name}]` : name}`).hostname);

/**
 * What whoever starts the server should know of its certificate, or nothing.
 * @param {Buffer} cert
 * @param {number} [now]
 */
export function certificateWarning(cert, now = Date.now()) {
  const endsMs = Date.parse(new X509Certificate(cert).validTo);
  const day = new Date(endsMs).toISOString().slice(0, 10);
  if (endsMs < now) return `The certificate ran out on ${day}: browsers refuse this address. Make a new one.`;
  return endsMs < now + WARNING_MS ? `The certificate runs out on ${day}. Make a new one before.` : null;
}
