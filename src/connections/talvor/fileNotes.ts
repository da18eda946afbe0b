import type { Preference } from '../../phone/preferences.ts';

const KEPT_AFTER = 25;

/**
 * The names of which the server has the file, while all that it tells is here: what isn't among them is fetched, or sent. A
 * server may lose files, and so the notes stand in the order in which it is to be asked for them again (`lostFiles.ts`).
 */
export async function openFileNotes(stored: Preference<string[]>) {
  /** Of these, another phone tells what we didn't know. */
  const heard = new Set<string>();
  /** From earlier exchanges, first those for which the server hasn't been asked for longest. */
  const noted = new Set(await stored.get());
  /** In this exchange, the server has taken or given these, or was asked for them. */
  const done = new Set<string>();

  let changes = 0;
  const keep = () => stored.set([...heard, ...noted, ...done]);
  /** A long exchange that is broken off goes on from here next time. */
  const move = async (uid: string, to?: Set<string>): Promise<void> => {
    for (const names of [heard, noted, done]) names.delete(uid);
    to?.add(uid);
    if (++changes % KEPT_AFTER === 0) await keep();
  };

  return {
    has: (uid: string): boolean => heard.has(uid) || noted.has(uid) || done.has(uid),
    names: (): string[] => [...heard, ...noted, ...done],
    /** Those for which the server hasn't been asked in this exchange. */
    unasked: (): string[] => [...heard, ...noted],
    keep,
    hear: (uid: string): Promise<void> => move(uid, heard),
    add: (uid: string): Promise<void> => move(uid, done),
    drop: (uid: string): Promise<void> => move(uid),
  };
}
