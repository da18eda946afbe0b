import type { Preference } from '../../phone/preferences.ts';

const KEPT_AFTER = 25;

/**
 * Notes the names whose file is on the server and here. Any other file is fetched or sent. Because a server may lose
 * files, the names are in the order in which it is asked for them again (`lostFiles.ts`).
 */
export async function openFileNotes(stored: Preference<string[]>) {
  /** Another phone disagrees with our notes on whether the server has these. */
  const heard = new Set<string>();
  /** Names from earlier exchanges, starting with those that the server hasn't been asked for in the longest time. */
  const noted = new Set(await stored.get());
  /** The server took, gave or was asked for these in this exchange. */
  const done = new Set<string>();

  let changes = 0;
  const keep = () => stored.set([...heard, ...noted, ...done]);
  /** Saves the notes now and then, so that a long exchange can continue after an interruption. */
  const move = async (uid: string, to?: Set<string>): Promise<void> => {
    for (const names of [heard, noted, done]) names.delete(uid);
    to?.add(uid);
    if (++changes % KEPT_AFTER === 0) await keep();
  };

  return {
    has: (uid: string): boolean => heard.has(uid) || noted.has(uid) || done.has(uid),
    names: (): string[] => [...heard, ...noted, ...done],
    /** The names that the server hasn't been asked for in this exchange. */
    unasked: (): string[] => [...heard, ...noted],
    keep,
    hear: (uid: string): Promise<void> => move(uid, heard),
    add: (uid: string): Promise<void> => move(uid, done),
    drop: (uid: string): Promise<void> => move(uid),
  };
}
