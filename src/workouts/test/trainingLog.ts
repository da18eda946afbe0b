import compilerSite from '../../../stand-ins/compilerSite.ts';
import intervalsIcu from '../../../stand-ins/intervals/intervalsIcu.ts';
import type { Answer } from '../../../stand-ins/types.ts';
import type { TestPhone } from '../../phone/test/testPhone.ts';
import { intervalsApi, saveIntervalsIcuCredentials } from '../../services/intervalsClient.ts';
import { type CompiledApp, parseCompiledText } from '../watchapps/compiledApp.ts';

/** Connects the phone to a training log with an empty calendar and no limit on requests. */
export async function connectTrainingLog(phone: TestPhone): Promise<void> {
  // Made once per call and held by the answer below, so all requests from this phone share the
  // same events: what one request stores, a later one can find.
  const log = { ...intervalsIcu.begin(), events: new Map(), isFilled: true, mayAsk: () => true };
  phone.http.answer(
    ({ url }) => url.startsWith(intervalsApi()),
    async ({ method, url, headers, body }): Promise<Answer> => {
      const { pathname: path, searchParams: query } = new URL(url);
      return intervalsIcu.handle({ method, path, query, headers, body: Buffer.from(body), address: '' }, log);
    },
  );
  await saveIntervalsIcuCredentials('i1', 'key');
}

/** Compiles a source as the compiler site does. */
export function compiled(source: string): CompiledApp {
  const [path, query, headers] = ['/compile', new URLSearchParams(), {}];
  const request = { method: 'POST', path, query, headers, body: Buffer.from(source), address: '' };
  // The answer goes through the same text parser as a pasted result. The parser may find no app,
  // and the “!” doesn't check for that at run time.
  return parseCompiledText(JSON.stringify(compilerSite.handle(request).json), '')!;
}
