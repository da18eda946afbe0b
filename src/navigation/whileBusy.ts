import { showError } from '../app/errors.ts';
import type { Store } from '../base/store.ts';

/** Sets `key` to `item` while a job runs, so that it can't start twice. Shows an error if the job fails. */
export async function whileBusy<State, Key extends keyof State>(
  store: Pick<Store<State>, 'get' | 'set'>,
  key: Key,
  item: State[Key],
  job: () => Promise<unknown>,
): Promise<void> {
  const idle = store.get()[key];
  if (idle !== null && idle !== false) return;
  const mark = (marks: State[Key]) => store.set({ ...store.get(), [key]: marks });
  mark(item);
  await job().catch(showError);
  mark(idle);
}
