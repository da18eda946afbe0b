export type FormPart =
  { name: string; text: string } | { name: string; path: string; fileName: string; type: string };

/** A text, bytes, or the parts of a multipart form in the order given. */
export type HttpBody = string | Uint8Array | readonly FormPart[];

export interface HttpRequest {
  url: string;
  method?: 'GET' | 'POST' | 'PUT' | 'DELETE' | 'PATCH';
  headers?: Record<string, string>;
  body?: HttpBody;
  signal?: AbortSignal;
  /** Hears how much of the answer has come; `totalBytes` is 0 when nobody knows. */
  onProgress?: OnProgress;
}

export type OnProgress = (receivedBytes: number, totalBytes: number) => void;

export interface HttpResponse {
  status: number;
  statusText: string;
  /** Status 200 to 299. */
  ok: boolean;
  /** The final address after redirects. */
  url: string;
  /** Lower case names. */
  headers: Record<string, string>;
  text(): Promise<string>;
  /** Rejects when the body isn't JSON. */
  json<T = unknown>(): Promise<T>;
  bytes(): Promise<Uint8Array>;
}

/** Codes of the failures that a screen tells in its own words. */
export const NO_NETWORK = 'NO_NETWORK';
/** Code of a failure in reaching one service, whose host the message names. */
export const UNREACHABLE = 'UNREACHABLE';

/** Rejects only when no answer came or the request was aborted; any status is an answer. */
export type Http = (request: HttpRequest) => Promise<HttpResponse>;
