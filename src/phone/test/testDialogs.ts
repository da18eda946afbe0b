/*
 * Stands in for the user in tests: dialogs are recorded instead of drawn, and the test answers
 * them. Alerts go onto a stack, from which `press` and `dismiss` take the newest. File dialogs
 * take the files to pick from a queue that the test fills with `give`, and keep the bytes of what
 * the app hands over. A set fault is met before a file dialog does anything else, so a failed pick
 * leaves its file in the queue.
 */
import type { AlertRequest, Dialogs } from '../dialogs.ts';
import type { FileDialogs } from '../fileDialogs.ts';
import { type Files, fileNameOf } from '../files.ts';
import { CodedError } from '../nativeModules.ts';
import { type Faulty, meetFault } from './faults.ts';
import { settled } from './testClock.ts';

export interface TestDialogs extends Dialogs {
  /** Every alert so far, in order. */
  alerts: AlertRequest[];
  toasts: string[];
  /** Whether a user who leaves now is asked first. */
  readonly asksBeforeLeaving: boolean;
  /** The alert that is shown right now. */
  readonly open: AlertRequest | undefined;
  /**
   * Presses a button of the open alert, and waits for everything that follows immediately. An alert without buttons
   * has "OK".
   */
  press(buttonText: string): Promise<void>;
  /** Closes the open alert as Back does, without pressing a button. */
  dismiss(): void;
}

export function testDialogs(): TestDialogs {
  // The alerts not yet closed, newest last; `alerts` keeps the closed ones too.
  const shown: AlertRequest[] = [];
  let holds = 0;
  const dialogs: TestDialogs = {
    alerts: [],
    toasts: [],
    get open() {
      return shown.at(-1);
    },
    alert(request) {
      dialogs.alerts.push(request);
      shown.push(request);
    },
    toast(text) {
      dialogs.toasts.push(text);
    },
    get asksBeforeLeaving() {
      return holds > 0;
    },
    // Counts the holds, so that one part of the app can't end another's: after two calls and one
    // release, 1 is left and the user is still asked. Each release function is to be called once.
    askBeforeLeaving() {
      holds++;
      return () => void holds--;
    },
    async press(buttonText) {
      const request = shown.at(-1);
      if (!request) throw new Error(`There is no open alert in which to press "${buttonText}"`);
      const buttons = request.buttons?.length ? request.buttons : [{ text: 'OK', onPress: undefined }];
      const button = buttons.find(({ text }) => text === buttonText);
      if (!button) {
        const texts = buttons.map(({ text }) => `"${text}"`).join(', ');
        throw new Error(`"${request.title}" has no button "${buttonText}", but ${texts}`);
      }
      // The alert closes before its action runs. If the action opens another alert, that one would
      // otherwise be removed in its place.
      shown.pop();
      button.onPress?.();
      await settled();
    },
    dismiss() {
      // Only an explicit false keeps the alert open; a request that leaves the field out can be
      // dismissed.
      if (shown.at(-1)?.dismissable === false)
        throw new Error('The open alert stays until a button is pressed');
      shown.pop();
    },
  };
  return dialogs;
}

export interface HandedFile {
  fileName: string;
  mimeType: string;
  bytes: Uint8Array;
}

export interface TestFileDialogs extends FileDialogs, Faulty {
  /** Sets the file that the user picks next. Without one, the user cancels. */
  give(fileName: string, content: string | Uint8Array): void;
  /** Whether the user cancels "save as". */
  cancelSave: boolean;
  downloads: HandedFile[];
  savedAs: HandedFile[];
  shared: HandedFile[];
  sharedTexts: { title: string; text: string }[];
}

export function testFileDialogs(files: Files): TestFileDialogs {
  const given: { fileName: string; content: string | Uint8Array }[] = [];
  let picks = 0;
  // Reads the file during the call, so a test can still compare the bytes after the app has
  // deleted the file.
  const handed = async (path: string, fileName: string, mimeType: string) => ({
    fileName,
    mimeType,
    bytes: await files.readBytes(path),
  });
  const dialogs: TestFileDialogs = {
    fail: false,
    cancelSave: false,
    downloads: [],
    savedAs: [],
    shared: [],
    sharedTexts: [],
    give: (fileName, content) => void given.push({ fileName, content }),
    async pickFile() {
      meetFault(dialogs, 'pickFile');
      const next = given.shift();
      if (!next) throw new CodedError('GPX_PICK_CANCELLED');
      // The number gives each pick a folder of its own: two picks of "a.gpx" become
      // "picked/1/a.gpx" and "picked/2/a.gpx", and neither overwrites the other.
      const path = `${files.caches}/picked/${++picks}/${next.fileName}`;
      if (typeof next.content === 'string') await files.writeText(path, next.content);
      else await files.writeBytes(path, next.content);
      return path;
    },
    async openFile() {
      meetFault(dialogs, 'openFile');
      const next = given.shift();
      // An empty queue means that the user cancels, which the app sees as an error with this code,
      // as in `pickFile`.
      if (!next) throw new CodedError('GPX_PICK_CANCELLED');
      return new Blob([next.content as BlobPart]);
    },
    async saveInPieces(fileName, pieces) {
      meetFault(dialogs, 'saveInPieces');
      if (dialogs.cancelSave) throw new CodedError('SAVE_AS_CANCELLED');
      const all: BlobPart[] = [];
      // Takes the pieces one after another, so an error while they are being made rejects the call
      // and nothing is recorded as saved.
      for await (const piece of pieces) all.push(piece);
      const bytes = new Uint8Array(await new Blob(all).arrayBuffer());
      dialogs.savedAs.push({ fileName, mimeType: '', bytes });
    },
    async saveToDownloads(path, fileName, mimeType) {
      meetFault(dialogs, 'saveToDownloads', path);
      const file = await handed(path, fileName, mimeType);
      // A download with the same name replaces the earlier one and moves to the end, whereas
      // `savedAs` keeps both.
      dialogs.downloads = [...dialogs.downloads.filter((other) => other.fileName !== fileName), file];
    },
    async saveFileAs(path, suggestedName, mimeType) {
      meetFault(dialogs, 'saveFileAs', path);
      if (dialogs.cancelSave) throw new CodedError('SAVE_AS_CANCELLED');
      dialogs.savedAs.push(await handed(path, suggestedName, mimeType));
      return true;
    },
    async shareFile(path, mimeType) {
      meetFault(dialogs, 'shareFile', path);
      dialogs.shared.push(await handed(path, fileNameOf(path), mimeType));
    },
    async shareText(title, text) {
      meetFault(dialogs, 'shareText');
      dialogs.sharedTexts.push({ title, text });
    },
  };
  return dialogs;
}
