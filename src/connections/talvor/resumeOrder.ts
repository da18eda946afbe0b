import { preference, textsByKey } from '../../phone/preferences.ts';

/** The uid at which the server stopped answering, for each kind of exchange. */
const stoppedAt = preference('talvor.sync.brokeOffAt', textsByKey, {});

/**
 * Returns all items, starting after the one at which the last exchange stopped. So an item that the server can't handle
 * doesn't hold up the others.
 */
export async function resumeOrder<Sent extends { uid: string }>(
  what: string,
  all: readonly Sent[],
): Promise<Sent[]> {
  const last = (await stoppedAt.get())[what];
  const from = all.findIndex(({ uid }) => uid === last) + 1;
  return [...all.slice(from), ...all.slice(0, from)];
}

/** `uid` is absent if the exchange was complete. */
export async function noteStop(what: string, uid?: string): Promise<void> {
  if ((await stoppedAt.get())[what] === uid) return;
  await stoppedAt.change(({ [what]: _, ...others }) => (uid ? { ...others, [what]: uid } : others));
}
