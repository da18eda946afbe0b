import type { Files } from '../files.ts';
import type { Http, HttpRequest } from '../http.ts';
import { httpResponse, isForm, pathOf } from '../httpResponse.ts';
import { type Faulty, meetFault } from './faults.ts';

export type SentPart =
  { name: string; text: string } | { name: string; fileName: string; type: string; bytes: Uint8Array };

/** A request as the service saw it. */
export interface SentRequest {
  method: string;
  url: string;
  /** Names in lower case. */
  headers: Record<string, string>;
  /** A text or bytes; "" for an empty body and for a form. */
  body: string | Uint8Array;
  form: SentPart[];
}

export interface Reply {
  /** 200 by default. */
  status?: number;
  statusText?: string;
  /** The address after redirects, if it differs. */
  url?: string;
  headers?: Record<string, string>;
  /** Give one of these three, or none for an empty answer. */
  json?: unknown;
  text?: string;
  bytes?: Uint8Array;
}

/**
 * Chooses requests: by how they start ("POST https://a.example/x" or "https://a.example/x"), by a pattern, or by a
 * function.
 */
export type Match = string | RegExp | ((request: SentRequest) => boolean);

export interface TestHttp extends Http, Faulty {
  /** Answers matching requests from now on. Later handlers are tried first. An `Error` means that no answer came. */
  answer(match: Match, reply: Reply | Error | ((request: SentRequest) => Reply | Promise<Reply>)): void;
  /** All requests so far, in order. */
  requests: SentRequest[];
}

export function testHttp(files: () => Files): TestHttp {
  const handlers: { match: Match; reply: Parameters<TestHttp['answer']>[1] }[] = [];

  const ask = async (request: HttpRequest) => {
    request.signal?.throwIfAborted();
    const sent = await sentRequest(request, files());
    http.requests.push(sent);
    meetFault(http, sent.method, sent.url);
    const handler = handlers.find(({ match }) => matches(match, sent));
    if (!handler) throw new TypeError(`Network request failed: nothing answers ${sent.method} ${sent.url}`);
    if (handler.reply instanceof Error) throw handler.reply;
    const reply = typeof handler.reply === 'function' ? await handler.reply(sent) : handler.reply;
    const text = reply.json === undefined ? (reply.text ?? '') : JSON.stringify(reply.json);
    const bytes = reply.bytes ?? new TextEncoder().encode(text);
    request.onProgress?.(bytes.length, bytes.length);
    return httpResponse({
      status: reply.status ?? 200,
      statusText: reply.statusText,
      url: reply.url ?? sent.url,
      headers: reply.headers,
      bytes,
    });
  };

  const http: TestHttp = Object.assign((request: HttpRequest) => abortable(ask(request), request.signal), {
    fail: false,
    requests: [],
    answer: (match: Match, reply: Parameters<TestHttp['answer']>[1]) =>
      void handlers.unshift({ match, reply }),
  });
  return http;
}

function matches(match: Match, request: SentRequest): boolean {
  if (typeof match === 'function') return match(request);
  if (match instanceof RegExp) return match.test(`${request.method} ${request.url}`);
  return (match.includes(' ') ? `${request.method} ${request.url}` : request.url).startsWith(match);
}

async function sentRequest(
  { url, method = 'GET', headers = {}, body = '' }: HttpRequest,
  files: Files,
): Promise<SentRequest> {
  const form: SentPart[] = [];
  if (isForm(body)) {
    for (const part of body) {
      if ('text' in part) form.push(part);
      else {
        const { name, fileName, type, path } = part;
        form.push({ name, fileName, type, bytes: await files.readBytes(pathOf(path)) });
      }
    }
  }
  const names = Object.entries(headers).map(([name, value]) => [name.toLowerCase(), value]);
  return { method, url, headers: Object.fromEntries(names), body: isForm(body) ? '' : body, form };
}

function abortable<T>(work: Promise<T>, signal?: AbortSignal): Promise<T> {
  if (!signal) return work;
  return new Promise((resolve, reject) => {
    signal.addEventListener('abort', () => reject(signal.reason), { once: true });
    work.then(resolve, reject);
  });
}
