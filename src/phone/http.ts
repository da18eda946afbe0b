export type FormPart =
  { name: string; text: string } | { name: string; path: string; fileName: string; type: string };

/** A text, bytes, or the parts of a multipart form in their order. */
export type HttpBody = string | Uint8Array | readonly FormPart[];

export interface HttpRequest {
  url: string;
  method?: 'GET' | 'POST' | 'PUT' | 'DELETE' | 'PATCH';
  headers?: Record<string, string>;
  body?: HttpBody;
  signal?: AbortSignal;
  /** Called with how much of the answer has arrived. `totalBytes` is 0 if unknown. */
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
  /** Names in lower case. */
  headers: Record<string, string>;
  text(): Promise<string>;
  /** Rejects if the body isn't JSON. */
  json<T = unknown>(): Promise<T>;
  bytes(): Promise<Uint8Array>;
}

/** Error codes of failures that screens explain in their own words. */
export const NO_NETWORK = 'NO_NETWORK';
/** One service could not be reached. The message names its host. */
export const UNREACHABLE = 'UNREACHABLE';

/** Rejects only if no answer came or the request was aborted. An error status is an answer too. */
export type Http = (request: HttpRequest) => Promise<HttpResponse>;
