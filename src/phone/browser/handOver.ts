import { CodedError } from '../nativeModules.ts';
import { showOwnAlert } from './dialogs.ts';
import { texts } from './texts.ts';

/** Gives the user a file as a download, or through the share sheet where downloads don't work. */
export async function handOver(content: Blob, fileName: string): Promise<void> {
  if (!isOnHomeScreen()) return offer(content, fileName);
  const file = new File([content], fileName, { type: content.type || 'application/octet-stream' });
  if (!navigator.canShare?.({ files: [file] })) throw new Error(texts.cannotSave);
  for (let isAsked = false; ; isAsked = true) {
    if (isAsked || !isTouched()) await askForTouch(texts.fileReadyToShare(fileName));
    try {
      return await navigator.share({ files: [file] });
    } catch (error) {
      const { name } = error as Error;
      if (name === 'AbortError') throw new CodedError('SAVE_AS_CANCELLED', texts.notSaved);
      // The last tap was too long ago, even if the browser said otherwise.
      if (name !== 'NotAllowedError' || isAsked) throw error;
    }
  }
}

/** Asks for another tap if the last one was long ago: the browser may then silently refuse a download. */
export async function touched(fileName: string): Promise<void> {
  if (!isTouched() && !isOnHomeScreen()) await askForTouch(texts.fileReady(fileName));
}

/** An app on the home screen of an iPhone or iPad silently drops downloads. Only that system has this property. */
const isOnHomeScreen = (): boolean => (navigator as { standalone?: boolean }).standalone === true;

const isTouched = (): boolean => navigator.userActivation?.isActive !== false;

function askForTouch(message: string): Promise<void> {
  return new Promise((resolve, reject) => {
    showOwnAlert({
      title: texts.fileReadyTitle,
      message,
      dismissable: false,
      buttons: [
        {
          text: texts.cancel,
          style: 'cancel',
          onPress: () => reject(new CodedError('SAVE_AS_CANCELLED', texts.notSaved)),
        },
        { text: texts.saveNow, onPress: resolve },
      ],
    });
  });
}

function offer(content: Blob, fileName: string) {
  const link = document.createElement('a');
  link.href = URL.createObjectURL(content);
  link.download = fileName;
  link.click();
  setTimeout(() => URL.revokeObjectURL(link.href), 60_000);
}
