import { X509Certificate } from 'node:crypto';

const DAY_MS = 86_400_000;
/** Enough time to make a new certificate. */
const WARNING_MS = 14 * DAY_MS;

/**
 * The names and addresses for which a browser accepts the certificate. Wildcards are left out, because they don't
 * name a computer.
 * @param {Buffer} cert
 */
export const namesIn = (cert) =>
  (new X509Certificate(cert).subjectAltName ?? '')
    .split(/,\s*/)
    .flatMap((entry) => /^(?:DNS|IP Address):([^*]+)$/.exec(entry)?.[1] ?? [])
    // As written in the address line: "[::1]", where the certificate has "0:0:0:0:0:0:0:1".
    .map((name) => new URL(`http://${name.includes(':') ? `[${name}]` : name}`).hostname);

/**
 * A warning for the person who starts the server, or null.
 * @param {Buffer} cert
 * @param {number} [now]
 */
export function certificateWarning(cert, now = Date.now()) {
  const endsMs = Date.parse(new X509Certificate(cert).validTo);
  const day = new Date(endsMs).toISOString().slice(0, 10);
  if (endsMs < now)
    return `The certificate expired on ${day}, so browsers refuse this address. Make a new one.`;
  return endsMs < now + WARNING_MS ? `The certificate expires on ${day}. Make a new one before then.` : null;
}
