import type { Answer, StandInRequest } from './types.ts';

/** The body as JSON. An unreadable one counts as empty. */
// biome-ignore lint/suspicious/noExplicitAny: a stand-in trusts what the app sends
export function jsonOf({ body }: StandInRequest): any {
  try {
    return JSON.parse(body.toString('utf8'));
  } catch {
    return {};
  }
}

/** The fields of a form-encoded body. */
export const fieldsOf = ({ body }: StandInRequest) => new URLSearchParams(body.toString('utf8'));

/** The parts of a multipart body by name; null for any other body. */
export async function partsOf({ body, headers }: StandInRequest): Promise<Map<string, string | File>> {
  const answer = new Response(new Uint8Array(body), {
    headers: { 'Content-Type': headers['content-type'] ?? '' },
  });
  try {
    return new Map((await answer.formData()) as unknown as Iterable<[string, string | File]>);
  } catch {
    return new Map();
  }
}

export const notFound = (text = 'not found'): Answer => ({ status: 404, text });

export const missing = (what: string): Answer => ({
  status: 400,
  json: { status: 400, error: `${what} missing` },
});

/** The decoded parts of a path: "/athlete/i%2F1/gear" gives ["athlete", "i/1", "gear"]. */
export const segmentsOf = (path: string) => path.split('/').filter(Boolean).map(decodeURIComponent);
