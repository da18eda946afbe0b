/*
 * Turns a request into a fetch, and the answer into the app's response object, by two routes that
 * share the headers, the reading of bytes and the building of errors. `forwarded` decides between
 * them: its null is the signal to go on to `direct`, while an error from it ends the request.
 * Network failures carry a code that tells a missing network from an unreachable service. An abort
 * during the fetch or while the bytes are read keeps its own error.
 */
import type { Files } from '../files.ts';
import { type FormPart, type Http, type HttpRequest, NO_NETWORK, UNREACHABLE } from '../http.ts';
import { hostOf, httpResponse, isForm, pathOf } from '../httpResponse.ts';
import { noteLackingKey } from './serverAccess.ts';
import { texts } from './texts.ts';

/**
 * Sends requests through our server, because many services don't answer a web page. If the server can't be reached, a
 * plain GET goes directly to the service, which often works.
 */
export function browserHttp(files: () => Files): Http {
  return async (request) => {
    // A relative address would lead to our own server.
    if (!/^https?:\/\/./i.test(request.url)) {
      throw new Error(texts.notAWebAddress(request.url.replace(/\?.*/, '')));
    }
    const { body, type } = await encodeBody(request.body, files);
    // The caller's headers come last, so their `Content-Type` replaces the form's.
    const headers = { ...(type && { 'Content-Type': type }), ...request.headers };
    const answer = await forwarded(request, headers, body);
    return answer ?? (await direct(request, headers));
  };
}

/** Null if our server can't be reached. */
async function forwarded(request: HttpRequest, headers: Record<string, string>, body: BodyInit | null) {
  const { url, method = 'GET', signal } = request;
  let response: Response;
  try {
    response = await fetch('/forward', {
      method: 'POST',
      headers: {
        'X-Forward-Url': encodeURIComponent(url),
        'X-Forward-Method': method,
        'X-Forward-Headers': encodeURIComponent(JSON.stringify(headers)),
      },
      body,
      signal,
    });
  } catch (error) {
    if (signal?.aborted) throw error;
    // No response came, so a GET can be tried elsewhere. Another method may already have taken
    // effect, so it isn't sent a second time.
    if (method === 'GET') return null;
    throw unreachable(url, error);
  }
  // The service's own status travels in a header: its 404 arrives with an outer 200 and is
  // returned as 404. Another outer status means that the forwarding itself failed.
  if (response.status !== 200) {
    const reason = await response.text().catch(() => '');
    if (response.status === 403 && reason.includes('device not let in')) {
      noteLackingKey();
      throw new Error(texts.lacksKey);
    }
    throw unreachable(url, reason);
  }
  // A missing header reads as an empty string, which the fallbacks below turn into no headers or
  // the requested address.
  const forwardedHeader = (name: string) =>
    decodeURIComponent(response.headers.get(`X-Forward-${name}`) ?? '');
  const answered: Record<string, string> = JSON.parse(forwardedHeader('Response-Headers') || '{}');
  return httpResponse({
    status: Number(forwardedHeader('Status')),
    statusText: forwardedHeader('Status-Text'),
    url: forwardedHeader('Final-Url') || url,
    headers: answered,
    bytes: await bytesOf(response, request, answered['content-length']),
  });
}

/**
 * Only a GET gets here, so neither method nor body is passed on.
 */
async function direct(request: HttpRequest, headers: Record<string, string>) {
  const { url, signal } = request;
  // A `User-Agent` set by a page can make the browser ask the service for permission first. Header
  // names ignore case, hence the lower-casing.
  const allowed = Object.entries(headers).filter(([name]) => name.toLowerCase() !== 'user-agent');
  let response: Response;
  try {
    response = await fetch(url, { headers: Object.fromEntries(allowed), credentials: 'omit', signal });
  } catch (error) {
    throw signal?.aborted ? error : unreachable(url, error);
  }
  return httpResponse({
    status: response.status,
    statusText: response.statusText,
    url: response.url,
    headers: Object.fromEntries(response.headers),
    bytes: await bytesOf(response, request, response.headers.get('content-length')),
  });
}

/**
 * The connection can still break after the headers have come, so reading has its own error
 * handling. Without `onProgress` the body is read in one go. An unknown length is reported as 0.
 */
async function bytesOf(
  response: Response,
  { url, signal, onProgress }: HttpRequest,
  length: string | null | undefined,
) {
  try {
    if (!onProgress || !response.body) return new Uint8Array(await response.arrayBuffer());
    return await readInParts(response.body, (received) => onProgress(received, Number(length ?? 0)));
  } catch (error) {
    throw signal?.aborted ? error : unreachable(url, error);
  }
}

async function readInParts(
  body: ReadableStream<Uint8Array<ArrayBuffer>>,
  onReceived: (bytes: number) => void,
) {
  const reader = body.getReader();
  const parts: Uint8Array<ArrayBuffer>[] = [];
  let received = 0;
  // Reports running totals: parts of 10 and 5 bytes give 10, then 15.
  for (let part = await reader.read(); !part.done; part = await reader.read()) {
    parts.push(part.value);
    received += part.value.length;
    onReceived(received);
  }
  return new Uint8Array(await new Blob(parts).arrayBuffer());
}

function unreachable(url: string, cause: unknown): Error {
  // `onLine` is also true on a network that doesn't lead to the internet, so here the message can
  // only say that the host wasn't reached.
  if (navigator.onLine) {
    return Object.assign(new Error(texts.unreachable(hostOf(url)), { cause }), { code: UNREACHABLE });
  }
  return Object.assign(new Error(texts.offline, { cause }), { code: NO_NETWORK });
}

async function encodeBody(
  body: HttpRequest['body'],
  files: () => Files,
): Promise<{ body: BodyInit | null; type?: string }> {
  // Only undefined means no body; an empty string is still sent, as 0 bytes.
  if (body === undefined) return { body: null };
  if (isForm(body)) return encodeForm(body, files());
  // Bytes have no content type of their own, so only the caller's headers count.
  const bytes = typeof body === 'string' ? new TextEncoder().encode(body) : body;
  return { body: bytes as Uint8Array<ArrayBuffer> };
}

/**
 * A raw quote or line break would end the name or the header early. The name `a"b` becomes
 * `"a%22b"`.
 */
const quoted = (text: string) =>
  `"${text.replaceAll('"', '%22').replaceAll('\r', '%0D').replaceAll('\n', '%0A')}"`;

/** Encodes the parts of a multipart form in their order. */
async function encodeForm(parts: readonly FormPart[], files: Pick<Files, 'readBytes'>) {
  // The boundary must not occur within a part, which the random digits and the time make very
  // unlikely.
  const boundary = `----form-${Math.random().toString(36).slice(2)}${Date.now().toString(36)}`;
  const content: BlobPart[] = [];
  for (const part of parts) {
    const disposition = `--${boundary}\r\nContent-Disposition: form-data; name=${quoted(part.name)}`;
    if ('text' in part) content.push(`${disposition}\r\n\r\n${part.text}\r\n`);
    else {
      const bytes = (await files.readBytes(pathOf(part.path))) as Uint8Array<ArrayBuffer>;
      const head = `${disposition}; filename=${quoted(part.fileName)}\r\nContent-Type: ${part.type}\r\n\r\n`;
      content.push(head, bytes, '\r\n');
    }
  }
  content.push(`--${boundary}--\r\n`);
  // The blob itself has no type, so the boundary reaches the receiver only through the returned
  // `type`.
  return { body: new Blob(content), type: `multipart/form-data; boundary=${boundary}` };
}
