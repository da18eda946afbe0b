import { lastSeenWatch } from '../devices/watch/connector.ts';
import { type Form, preference, text } from '../phone/preferences.ts';

/** What a watch held when it was last read, and which watch that was. */
export interface WatchCopy<T> {
  value: T;
  /** Serial number; "" if unknown. */
  watch: string;
}

/** The stored text has the full names of a place's fields. */
const FIELDS = Object.entries({ lat: 'latitude', lon: 'longitude', ele: 'altitude' });

const withFullNames = <T>({ read, write }: Form<T>): Form<T> => ({
  read: (text) =>
    read(FIELDS.reduce((json, [name, full]) => json.replaceAll(`"${full}":`, `"${name}":`), text)),
  write: (value) =>
    FIELDS.reduce((json, [name, full]) => json.replaceAll(`"${name}":`, `"${full}":`), write(value)),
});

/** Keeps what was last read off a watch, until something is changed there. */
export function watchCache<T>(key: string, form: Form<T>) {
  const cached = preference<T | null>(key, withFullNames(form), null);
  const owner = preference(`${key}:watch`, text, '');
  return {
    get: cached.get,
    async copy(): Promise<WatchCopy<T> | null> {
      const value = await cached.get();
      return value && { value, watch: await owner.get() };
    },
    /** Stores what was just read off the linked watch. */
    async keep(value: T): Promise<void> {
      await owner.keep(lastSeenWatch()?.serial ?? '');
      await cached.keep(value);
    },
    clear: (): Promise<void> => cached.clear().catch(() => {}),
  };
}
