import { phone } from '../phone/phone.ts';

const folder = () => `${phone().files.documents}/virtual-devices`;
const writing = new Map<string, Promise<void>>();
const latest = new Map<string, () => string>();

/** Null if nothing was stored, or nothing that is still readable. */
export async function readKept<T>(name: string, read: (text: string) => T): Promise<T | null> {
  const { files } = phone();
  const path = `${folder()}/${name}.json`;
  try {
    return (await files.exists(path)) ? read(await files.readText(path)) : null;
  } catch (error) {
    console.warn(`[desk] the state of ${name} could not be read:`, error);
    return null;
  }
}

/** Resolves once all changes so far are stored. */
export async function allKept(): Promise<void> {
  await Promise.all(writing.values());
}

/**
 * Stores a device's state, and resolves when that is done. Changes that arrive during a write are written together
 * afterwards.
 */
export function keep(name: string, state: () => string): Promise<void> {
  const waiting = latest.has(name);
  latest.set(name, state);
  if (waiting) return writing.get(name)!;
  const next = (writing.get(name) ?? Promise.resolve()).then(async () => {
    const text = latest.get(name)!();
    latest.delete(name);
    const { files } = phone();
    try {
      await files.makeFolder(folder());
      await files.writeText(`${folder()}/${name}.json`, text);
    } catch (error) {
      console.warn(`[desk] the state of ${name} could not be kept:`, error);
    }
  });
  writing.set(name, next);
  return next;
}
