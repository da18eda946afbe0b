import { isRecord } from '../../phone/answers.ts';
import { json, preference } from '../../phone/preferences.ts';
import { serialForBackup } from './connector.ts';

/** What was begun on a watch and not ended, since its link broke: it stays on the phone until a later job mends it. */
export interface Unfinished<T> {
  value: T;
  forget(): Promise<void>;
}

/** By the watch's serial number. What belongs to no known watch isn't kept: it could come onto another one. */
export function unfinishedWrites<T>(key: string) {
  const isBySerial = (value: unknown): value is Record<string, T> => isRecord(value);
  const stored = preference(key, json(isBySerial), {});
  const forget = (serial: string) => async (): Promise<void> => {
    await stored.change(({ [serial]: _, ...others }) => others).catch(() => {});
  };
  return {
    /** Before anything is written; rejects when the phone has no room for it. */
    async begin(value: T): Promise<Unfinished<T>> {
      const serial = await serialForBackup();
      if (serial) await stored.change((all) => ({ ...all, [serial]: value }));
      return { value, forget: forget(serial) };
    },
    /** Of the watch that is linked. */
    async find(): Promise<Unfinished<T> | null> {
      const all = await stored.get();
      if (!Object.keys(all).length) return null;
      const serial = await serialForBackup();
      const value = all[serial];
      return value === undefined ? null : { value, forget: forget(serial) };
    },
  };
}
