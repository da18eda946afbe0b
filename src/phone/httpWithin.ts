import type { HttpRequest, HttpResponse } from './http.ts';
import { hostOf } from './httpResponse.ts';
import { phone } from './phone.ts';
import { noAnswerText } from './withTimeout.ts';

/** Sends a request, and gives up when nothing has arrived for this long: neither an answer nor the next part of it. */
export async function httpWithin(
  limitMs: number,
  request: HttpRequest,
  who = hostOf(request.url),
): Promise<HttpResponse> {
  const stop = new AbortController();
  const wait = () => phone().clock.after(limitMs, () => stop.abort());
  let cancel = wait();
  const onProgress = () => {
    cancel();
    cancel = wait();
  };
  try {
    return await phone().http({ ...request, signal: stop.signal, onProgress });
  } catch (error) {
    throw stop.signal.aborted ? new Error(noAnswerText(who, limitMs), { cause: error }) : error;
  } finally {
    cancel();
  }
}
