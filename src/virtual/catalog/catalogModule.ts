import { bytesToBase64 } from '../../base/bytes.ts';
import { inWorker } from '../../base/ownWorker.ts';
import type { AmbitCatalogModule } from '../../phone/modules/ambitCatalog.ts';
import { CodedError } from '../../phone/nativeModules.ts';
import { phone } from '../../phone/phone.ts';

const folder = () => `${phone().files.documents}/watch-apps`;
const path = (name: string) => `${folder()}/${name}`;
const INDEX = 'index.json';
const PROGRAMS = 'programs.bin';

const cutBeside = inWorker(
  () => new Worker(new URL('./catalogueWorker.ts', import.meta.url), { type: 'module' }),
  async (file: Uint8Array) => (await import('./catalogueFile.ts')).cutCatalogue(file),
);

async function pickedFile(): Promise<Uint8Array> {
  const { fileDialogs, files } = phone();
  const picked = await fileDialogs.pickFile().catch((error) => {
    throw /cancel/i.test(String(error?.message)) ? new CodedError('CANCELLED') : error;
  });
  const bytes = await files.readBytes(picked);
  // The catalogue is large, and its copy is no longer needed.
  await files.remove(picked).catch(() => {});
  return bytes;
}

/** This module needs no virtual device, because the user's files and the clipboard belong to the phone. */
export const catalogModule: AmbitCatalogModule = {
  hasCatalog: () => phone().files.exists(path(INDEX)),
  async importIndex() {
    const { files } = phone();
    const file = await pickedFile();
    const { count, index, programs } = await cutBeside(file, [file.buffer]);
    await files.makeFolder(folder());
    // With other programs, the old list would install the wrong apps.
    await files.remove(path(INDEX)).catch(() => {});
    await files.writeBytes(path(PROGRAMS), programs);
    await files.writeBytes(path(INDEX), index);
    return { count };
  },
  catalogPath: async () => path(INDEX),
  binPath: async () => path(PROGRAMS),
  async pickFile() {
    return { base64: bytesToBase64(await pickedFile()) };
  },
  async copyText(text) {
    await navigator.clipboard.writeText(text);
    return true;
  },
};
