import type { HttpRequest, HttpResponse } from './http.ts';
import { hostOf } from './httpResponse.ts';
import { phone } from './phone.ts';
import { noAnswerText } from './withTimeout.ts';

/** One request that is given up when no answer has begun within that time; the answer itself may take longer. */
export async function httpWithin(
  limitMs: number,
  request: HttpRequest,
  who = hostOf(request.url),
): Promise<HttpResponse> {
  const stop = new AbortController();
  const cancel = phone().clock.after(limitMs, () => stop.abort());
  try {
    return await phone().http({ ...request, signal: stop.signal, onProgress: cancel });
  } catch (error) {
    throw stop.signal.aborted ? new Error(noAnswerText(who, limitMs), { cause: error }) : error;
  } finally {
    cancel();
  }
}
