import type { Preference } from '../../phone/preferences.ts';

const KEPT_AFTER = 25;

/**
 * Remembers the names of files that are both here and on the server. All others are fetched or sent. A server may lose
 * files, so the names are in the order in which it is asked about them again (`lostFiles.ts`).
 */
export async function openFileNotes(stored: Preference<string[]>) {
  /** Another phone disagrees with our notes on whether the server has these. */
  const disputed = new Set<string>();
  /** Names from earlier exchanges, starting with those that the server was asked about longest ago. */
  const noted = new Set(await stored.get());
  /** In this exchange, the server received these, sent them, or was asked about them. */
  const done = new Set<string>();

  let changes = 0;
  const keep = () => stored.set([...disputed, ...noted, ...done]);
  /** Saves the notes now and then, so that a long exchange can continue after an interruption. */
  const move = async (uid: string, to?: Set<string>): Promise<void> => {
    for (const names of [disputed, noted, done]) names.delete(uid);
    to?.add(uid);
    if (++changes % KEPT_AFTER === 0) await keep();
  };

  return {
    has: (uid: string): boolean => disputed.has(uid) || noted.has(uid) || done.has(uid),
    names: (): string[] => [...disputed, ...noted, ...done],
    /** The names that the server hasn't been asked about in this exchange. */
    unchecked: (): string[] => [...disputed, ...noted],
    keep,
    dispute: (uid: string): Promise<void> => move(uid, disputed),
    add: (uid: string): Promise<void> => move(uid, done),
    drop: (uid: string): Promise<void> => move(uid),
  };
}
