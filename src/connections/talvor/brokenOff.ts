import { preference, textsByKey } from '../../phone/preferences.ts';

/** By what was being sent: the uid at which the server fell silent. */
const brokeOffAt = preference('talvor.sync.brokeOffAt', textsByKey, {});

/**
 * All of them, beginning behind the one at which the last exchange broke off: what a server can't take mustn't keep the
 * others away.
 */
export async function goingOn<Sent extends { uid: string }>(
  what: string,
  all: readonly Sent[],
): Promise<Sent[]> {
  const last = (await brokeOffAt.get())[what];
  const from = all.findIndex(({ uid }) => uid === last) + 1;
  return [...all.slice(from), ...all.slice(0, from)];
}

/** `uid`: none where all was sent. */
export async function noteEnd(what: string, uid?: string): Promise<void> {
  if ((await brokeOffAt.get())[what] === uid) return;
  await brokeOffAt.change(({ [what]: _, ...others }) => (uid ? { ...others, [what]: uid } : others));
}
