import { either } from '../../base/language.ts';
import { inWorker } from '../../base/ownWorker.ts';
import type { AmbitCatalogModule } from '../../phone/modules/ambitCatalog.ts';
import { perPhone, phone } from '../../phone/phone.ts';
import { requiredModule } from '../../phone/requiredModule.ts';
import { type CatalogEntry, readIndex } from './catalogueIndex.ts';

/**
 * The catalogue of watch apps that the user has imported. Also the phone's file picker and clipboard, for compiled
 * apps.
 */

const module = (): AmbitCatalogModule | undefined => phone().native.get('AmbitCatalog');
const needed = async () => requiredModule('AmbitCatalog', 'native-missing');

export const isCatalogAvailable = (): boolean => module() !== undefined;

export const hasCatalog = async (): Promise<boolean> => (await module()?.hasCatalog()) ?? false;

export const importCatalog = async (): Promise<{ count: number }> => (await needed()).importIndex();

/** A worker reads the index, because it is large. */
const readBeside = inWorker(
  () => new Worker(new URL('./catalogueIndexWorker.ts', import.meta.url), { type: 'module' }),
  readIndex,
);

type Entries = readonly CatalogEntry[];

const held = perPhone(() => ({ entries: null as Promise<Entries> | null }));

/** Reads the entries once and keeps them. A failed read isn't kept. */
export function getEntries(): Promise<Entries> {
  const state = held();
  const found = module();
  if (!found) return Promise.resolve([]);
  if (!state.entries) {
    const reading = readEntries(found);
    state.entries = reading;
    reading.catch(() => {
      if (state.entries === reading) state.entries = null;
    });
  }
  return state.entries;
}

async function readEntries(from: AmbitCatalogModule): Promise<Entries> {
  const file = await phone().files.readBytes(await from.catalogPath());
  return readBeside(file, [file.buffer]);
}

/** Call this after an import, so that the next `getEntries` reads the catalogue again. */
export function invalidateEntries(): void {
  held().entries = null;
}

/** Returns the whole program, or rejects. */
export async function getBinary({ binaryOffset, binaryLength }: CatalogEntry): Promise<Uint8Array> {
  const path = await (await needed()).binPath();
  const program = await phone().files.readPart(path, binaryLength, binaryOffset);
  if (binaryLength > 0 && program.length === binaryLength) return program;
  throw new Error(
    either(
      'The program of this app is not in the catalogue.',
      'Le programme de cette app n’est pas dans le catalogue.',
    ),
  );
}

/** Returns the file as base64 text. */
export const pickFile = async (): Promise<{ base64: string }> => (await needed()).pickFile();

/** Copies the text, and returns whether it is now on the clipboard. Never rejects. */
export const copyText = async (text: string): Promise<boolean> =>
  Boolean(
    await module()
      ?.copyText(text)
      .catch(() => false),
  );
