import { DAY_MS } from '../../base/calendarDays.ts';
import { fileStem } from '../../base/fileNames.ts';
import type { FileDialogs } from '../fileDialogs.ts';
import { type Files, fileNameOf } from '../files.ts';
import { CodedError } from '../nativeModules.ts';
import { fillFile, gather } from './fillFile.ts';
import { handOver, touched } from './handOver.ts';

const KEPT_MS = DAY_MS;

export function browserFileDialogs(files: Files): FileDialogs {
  const blobOf = async (path: string, type: string) =>
    new Blob([(await files.readBytes(path)) as Uint8Array<ArrayBuffer>], { type });
  const download = async (path: string, fileName: string, type: string) =>
    handOver(await blobOf(path, type), fileName);

  return {
    openFile: pick,
    async pickFile() {
      const picked = await pick();
      const folder = `${files.caches}/picked`;
      await removeOld(files, folder);
      const path = `${folder}/${Date.now()}/${picked.name}`;
      await files.writeBytes(path, new Uint8Array(await picked.arrayBuffer()));
      return path;
    },
    saveToDownloads: download,
    async saveFileAs(path, suggestedName, type) {
      const target = await chooseTarget(suggestedName);
      if (!target) await download(path, suggestedName, type);
      else await fillTarget(target, [await blobOf(path, type)]);
      return true;
    },
    async saveInPieces(suggestedName, pieces) {
      const target = await chooseTarget(suggestedName);
      if (target) return fillTarget(target, pieces);
      const file = await gather(pieces);
      await touched(suggestedName);
      await handOver(file, suggestedName);
    },
    async shareFile(path, type, isSaved = false) {
      const name = fileNameOf(path);
      const file = new File([await blobOf(path, type)], name, { type });
      const save = async () => {
        if (!isSaved) await handOver(file, name);
      };
      if (!navigator.canShare?.({ files: [file] })) return save();
      try {
        await navigator.share({ files: [file] });
      } catch (error) {
        if ((error as Error).name !== 'AbortError') await save();
      }
    },
    async shareText(title, text) {
      const save = () => handOver(new Blob([text], { type: 'text/plain' }), `${fileStem(title)}.txt`);
      if (!navigator.share) return save();
      try {
        await navigator.share({ title, text });
      } catch (error) {
        if ((error as Error).name !== 'AbortError') await save();
      }
    },
  };
}

/** Not all browsers can remove the file again. */
type Target = FileSystemFileHandle & { remove?(): Promise<void> };

interface SavePicker {
  showSaveFilePicker?(options: { suggestedName: string }): Promise<Target>;
}

/** Null where the browser doesn't ask, and saves all files to Downloads. */
async function chooseTarget(suggestedName: string): Promise<Target | null> {
  try {
    return (await (window as SavePicker).showSaveFilePicker?.({ suggestedName })) ?? null;
  } catch (error) {
    const { name } = error as Error;
    if (name === 'AbortError') throw new CodedError('SAVE_AS_CANCELLED');
    // The browser shows its dialog only right after a tap.
    if (name !== 'SecurityError') throw error;
    return null;
  }
}

/** The dialog has created an empty file, which must not be mistaken for a saved one. */
async function fillTarget(target: Target, pieces: Parameters<typeof fillFile>[1]): Promise<void> {
  try {
    await fillFile(target, pieces);
  } catch (error) {
    await target.remove?.().catch(() => {});
    throw error;
  }
}

async function pick(): Promise<File> {
  const picked = await chooseFile();
  if (!picked) throw new CodedError('GPX_PICK_CANCELLED');
  return picked;
}

/**
 * Null if the user cancels or last touched the page too long ago: the browser then shows no dialog and reports nothing.
 */
function chooseFile(): Promise<File | null> {
  if (navigator.userActivation?.isActive === false) return Promise.resolve(null);
  return new Promise((resolve) => {
    const input = document.createElement('input');
    input.type = 'file';
    input.hidden = true;
    const end = (file: File | null) => {
      input.remove();
      resolve(file);
    };
    input.onchange = () => end(input.files?.[0] ?? null);
    input.oncancel = () => end(null);
    document.body.append(input);
    input.click();
  });
}

/** Removes copies of earlier picks. Their folders are named after the time. */
async function removeOld(files: Files, folder: string) {
  if (!(await files.exists(folder))) return;
  for (const { name, path } of await files.list(folder)) {
    if (Date.now() - Number(name) > KEPT_MS) await files.remove(path);
  }
}
