import { texts } from './browser/texts.ts';
import type { FormPart, HttpResponse } from './http.ts';

export interface Answered {
  status: number;
  statusText?: string;
  url: string;
  headers?: Record<string, string>;
  bytes: Uint8Array;
}

export const httpResponse = ({
  status,
  statusText = '',
  url,
  headers = {},
  bytes,
}: Answered): HttpResponse => ({
  status,
  statusText,
  ok: status >= 200 && status < 300,
  url,
  headers: Object.fromEntries(Object.entries(headers).map(([name, value]) => [name.toLowerCase(), value])),
  text: async () => new TextDecoder().decode(bytes),
  async json() {
    try {
      return JSON.parse(new TextDecoder().decode(bytes));
    } catch (cause) {
      throw new Error(texts.unreadable(hostOf(url)), { cause });
    }
  },
  bytes: async () => bytes,
});

export const hostOf = (url: string): string => (URL.canParse(url) ? new URL(url).host : url);

export const isForm = (body: unknown): body is readonly FormPart[] => Array.isArray(body);

/** Accepts a path or a "file://" address. */
export const pathOf = (pathOrAddress: string) => pathOrAddress.replace(/^file:\/\//, '');
