/*
 * Offers one action, which generates the catalogue in a worker, writes it to the cache folder,
 * saves it to the downloads and then deletes the cached copy.
 */
import { inWorker } from '../../base/ownWorker.ts';
import { phone } from '../../phone/phone.ts';
import type { DeskDevice } from '../desk.ts';
import { catalogueText } from './makeCatalogue.ts';

const makeBeside = inWorker(
  () => new Worker(new URL('./makeCatalogueWorker.ts', import.meta.url), { type: 'module' }),
  catalogueText,
);

async function saveCatalogue(): Promise<void> {
  const { files, fileDialogs } = phone();
  const path = `${files.caches}/index.json`;
  // Undefined makes catalogueText use its default size of 13,100 apps.
  await files.writeText(path, await makeBeside(undefined));
  await fileDialogs.saveToDownloads(path, 'index.json', 'application/json');
  // The save works from this path, so the copy must stay until it has finished.
  await files.remove(path);
}

/** The computer on which a watch owner finds the catalogue of apps. */
export const desktopComputer: DeskDevice = {
  id: 'computer',
  name: 'Desktop computer',
  about: 'Has the watch maker’s catalogue of 13,100 watch apps, a file to import under Suunto Apps.',
  group: 'Watches',
  status: () => [],
  actions: () => [{ id: 'catalogue', label: 'Save “index.json”', run: saveCatalogue }],
};
