/*
 * Keeps preferences as strings on a shelf; a missing value or one of another type reads as null.
 */
import type { KeyValueStore } from '../preferences.ts';
import { shelf } from './shelves.ts';

export function browserPreferences(): KeyValueStore {
  const texts = shelf('preferences');
  return {
    keys: texts.keys,
    async getItem(key) {
      const value = await texts.get(key);
      return typeof value === 'string' ? value : null;
    },
    setItem: texts.put,
    removeItem: texts.remove,
  };
}
