import { lastSeenWatch } from '../devices/watch/connector.ts';
import { type Form, preference, text } from '../phone/preferences.ts';

/** What a watch held when it was last read, and which watch that was. */
export interface WatchCopy<T> {
  value: T;
  /** Serial number; "" where nobody told. */
  watch: string;
}

/** Keeps what was last read off a watch, until something is changed there. */
export function watchCache<T>(key: string, form: Form<T>) {
  const cached = preference<T | null>(key, form, null);
  const owner = preference(`${key}:watch`, text, '');
  return {
    get: cached.get,
    async copy(): Promise<WatchCopy<T> | null> {
      const value = await cached.get();
      return value && { value, watch: await owner.get() };
    },
    /** What was just read off the watch that is linked. */
    async keep(value: T): Promise<void> {
      await owner.keep(lastSeenWatch()?.serial ?? '');
      await cached.keep(value);
    },
    clear: (): Promise<void> => cached.clear().catch(() => {}),
  };
}
