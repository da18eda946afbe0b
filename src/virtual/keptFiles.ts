import { phone } from '../phone/phone.ts';

const folder = () => `${phone().files.documents}/virtual-devices`;
const writing = new Map<string, Promise<void>>();
const latest = new Map<string, () => string>();

/** None when nothing was kept, or nothing that can be used any more. */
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

/** Resolves once all that changed until now is on disk. */
export async function allKept(): Promise<void> {
  await Promise.all(writing.values());
}

/** Resolves once the state is on disk. Changes that come while one is written go together into the next write. */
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
