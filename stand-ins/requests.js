/** @typedef {import('./types.js').StandInRequest} StandInRequest */
/** @typedef {import('./types.js').Answer} Answer */

/** The body as JSON; an unreadable one counts as empty. @param {StandInRequest} request @returns {any} */
export function jsonOf({ body }) {
  try {
    return JSON.parse(body.toString('utf8'));
  } catch {
    return {};
  }
}

/** The fields of a form-encoded body. @param {StandInRequest} request */
export const fieldsOf = ({ body }) => new URLSearchParams(body.toString('utf8'));

/**
 * The parts of a multipart body by name; none for another body.
 * @param {StandInRequest} request
 * @returns {Promise<Map<string, string | File>>}
 */
export async function partsOf({ body, headers }) {
  const answer = new Response(new Uint8Array(body), {
    headers: { 'Content-Type': headers['content-type'] ?? '' },
  });
  try {
    return new Map(/** @type {any} */ (await answer.formData()));
  } catch {
    return new Map();
  }
}

/** @param {string} [text] @returns {Answer} */
export const notFound = (text = 'not found') => ({ status: 404, text });

/** A path's own parts, decoded: "/athlete/i%2F1/gear" gives ["athlete", "i/1", "gear"]. @param {string} path */
export const segmentsOf = (path) => path.split('/').filter(Boolean).map(decodeURIComponent);
