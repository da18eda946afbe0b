import { showError } from '../app/errors.ts';
import type { Store } from '../base/store.ts';

/** Marks one item of a list while its job runs; meanwhile the same job is for no other one. A failure is told. */
export async function marked<State, Key extends keyof State>(
  store: Pick<Store<State>, 'get' | 'set'>,
  key: Key,
  item: State[Key],
  job: () => Promise<unknown>,
): Promise<void> {
  if (store.get()[key] !== null) return;
  const mark = (marks: State[Key] | null) => store.set({ [key]: marks } as Partial<State>);
  mark(item);
  await job().catch(showError);
  mark(null);
}
