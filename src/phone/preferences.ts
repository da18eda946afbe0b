import { createQueue, type Queue } from '../base/runs.ts';
import { isRecord } from './answers.ts';
import { perPhone, phone } from './phone.ts';

/** Stores texts by key, with room for megabytes. Each call rejects if the storage fails. */
export interface KeyValueStore {
  keys(): Promise<string[]>;
  getItem(key: string): Promise<string | null>;
  setItem(key: string, value: string): Promise<void>;
  removeItem(key: string): Promise<void>;
}

/** How a value is stored as text. `read` returns undefined for a text that isn't a valid value. */
export interface Form<T> {
  read(text: string): T | undefined;
  write(value: T): string;
}

export interface Preference<T> {
  readonly key: string;
  readonly initial: T;
  /** Never rejects: if the read fails or the text is invalid, it returns the default. */
  get(): Promise<T>;
  /** Rejects if the storage fails. */
  set(value: T): Promise<void>;
  /** Like `set`, but never rejects. For choices that apply to the running app even if they can't be stored. */
  keep(value: T): Promise<void>;
  /**
   * Reads, edits and writes in one step; changes to the same key wait for each other. For lists and records that hold
   * more than one choice. If the read fails, so does the change, and nothing is written. An invalid text is copied to
   * the same key with ".damaged" added before the default replaces it.
   */
  change(edit: (value: T) => T): Promise<T>;
  clear(): Promise<void>;
}

const queues = perPhone(() => new Map<string, Queue>());

function inTurn<T>(key: string, job: () => Promise<T>): Promise<T> {
  const queue = queues().get(key) ?? createQueue();
  queues().set(key, queue);
  return queue(job);
}

export function preference<T>(key: string, form: Form<T>, initial: T): Preference<T> {
  const set = (value: T) => phone().preferences.setItem(key, form.write(value));
  return {
    key,
    initial,
    async get() {
      try {
        const text = await phone().preferences.getItem(key);
        return text === null ? initial : (form.read(text) ?? initial);
      } catch {
        return initial;
      }
    },
    set,
    keep: (value) => set(value).catch(() => {}),
    change: (edit) =>
      inTurn(key, async () => {
        const { preferences } = phone();
        const text = await preferences.getItem(key);
        const value = text === null ? initial : form.read(text);
        if (value === undefined) await preferences.setItem(`${key}.damaged`, text ?? '');
        const next = edit(value ?? initial);
        if (next !== value) await set(next);
        return next;
      }),
    clear: () => phone().preferences.removeItem(key),
  };
}

export const text: Form<string> = { read: (value) => value, write: (value) => value };

/** "1" or "0"; any other text counts as off. */
export const flag: Form<boolean> = { read: (value) => value === '1', write: (value) => (value ? '1' : '0') };

export const wholeNumber: Form<number> = {
  read: (value) => (/^-?\d+$/.test(value) ? Number(value) : undefined),
  write: String,
};

export function oneOf<const T extends string>(...choices: T[]): Form<T> {
  return { read: (value) => choices.find((choice) => choice === value), write: (value) => value };
}

/** JSON. `check` decides whether what was read has the expected shape. */
export function json<T>(check: (value: unknown) => value is T): Form<T> {
  return {
    read(value) {
      try {
        const parsed: unknown = JSON.parse(value);
        return check(parsed) ? parsed : undefined;
      } catch {
        return undefined;
      }
    },
    write: (value) => JSON.stringify(value),
  };
}

/** A JSON list. Entries with another shape are left out. */
export function listOf<T>(isEntry: (entry: unknown) => entry is T): Form<T[]> {
  const list = json((value): value is unknown[] => Array.isArray(value));
  return { read: (text) => list.read(text)?.filter(isEntry), write: JSON.stringify };
}

/** A JSON record that has such a list in one field. */
export function recordWithList<Field extends string, T>(
  field: Field,
  isEntry: (entry: unknown) => entry is T,
): Form<{ readonly [Name in Field]: readonly T[] }> {
  const record = json(isRecord);
  return {
    read(text) {
      const found = record.read(text);
      const list = found?.[field];
      if (!Array.isArray(list)) return undefined;
      return { ...found, [field]: list.filter(isEntry) } as { [Name in Field]: T[] };
    },
    write: JSON.stringify,
  };
}

export const textsByKey: Form<Record<string, string>> = json(
  (value): value is Record<string, string> =>
    isRecord(value) && Object.values(value).every((entry) => typeof entry === 'string'),
);

export const textList: Form<string[]> = json(
  (value): value is string[] => Array.isArray(value) && value.every((entry) => typeof entry === 'string'),
);
