import { messageOf } from '../../app/errors.ts';
import { t } from '../../app/texts/texts.ts';
import { either } from '../../base/language.ts';
import { createQueue } from '../../base/runs.ts';
import { createStore } from '../../base/store.ts';
import { onFirmwarePhase } from '../../devices/watch/connector.ts';
import { askFlash, askStream, tellFailure, tellFlashed, tellStreamed } from './firmwareDialogs.ts';
import { checkFirmware, downloadFirmware, type FirmwareStatus } from './flashLookup.ts';
import { flashWatch } from './flashWatch.ts';

interface Tool {
  /** Of the last check that succeeded. */
  status: FirmwareStatus | null;
  busy: boolean;
  /** Another job has the watch. */
  isWaiting: boolean;
  /** What the flasher tells last. */
  phase: string;
  error: string;
}

/** What the firmware screen shows, and all that it can do. */
export function createFirmwareTool() {
  const store = createStore<Tool>({ status: null, busy: false, isWaiting: false, phase: '', error: '' });
  const onWaiting = (isWaiting: boolean) => store.set({ isWaiting });
  const inTurn = createQueue();

  /** One job at a time; its failure stands on the screen and is answered. */
  const run = (phase: string, job: () => Promise<void>): Promise<string | null> =>
    inTurn(async () => {
      store.set({ busy: true, phase, error: '' });
      try {
        await job();
        return null;
      } catch (failure) {
        const error = messageOf(failure) || t.unknownError;
        store.set({ error });
        return error;
      } finally {
        store.set({ busy: false });
      }
    });

  async function check(): Promise<void> {
    if (store.get().busy) return;
    await run('', async () => store.set({ status: await checkFirmware(onWaiting) }));
  }

  async function downloadAndFlash(checked: FirmwareStatus, commit: boolean): Promise<void> {
    const downloading = either('Downloading the firmware…', 'Téléchargement du firmware…');
    let hasBegun = false;
    const onBegin = () => {
      hasBegun = true;
    };
    const error = await run(downloading, async () => {
      const image = await downloadFirmware(checked.downloadUrl);
      await flashWatch(image, commit, checked, { onWaiting, onBegin });
    });
    if (error !== null) tellFailure(error, hasBegun);
    else if (commit) tellFlashed();
    else tellStreamed();
    // What was told of the watch holds no longer; it may still be starting.
    if (commit && error === null) store.set({ status: (await checkFirmware().catch(() => null)) ?? checked });
  }

  return {
    ...store,
    check,
    confirmStreamOnly() {
      const { status } = store.get();
      if (status?.downloadUrl) askStream(status, (checked) => downloadAndFlash(checked, false));
    },
    confirmCommit() {
      const { status } = store.get();
      if (status?.downloadUrl) askFlash(status, (checked) => downloadAndFlash(checked, true));
    },
    /** Follows the flasher. Answers the function that ends it; a flash that runs goes on. */
    open(): () => void {
      return onFirmwarePhase(({ phase, message }) => store.set({ phase: phaseText(message || phase) }));
    },
  };
}

/** Of the longest step the flasher tells only how far it is. */
const phaseText = (message: string): string =>
  /^\d+ ?%$/.test(message)
    ? either(`Sending the firmware: ${message}`, `Envoi du firmware : ${message}`)
    : message;

export type FirmwareTool = ReturnType<typeof createFirmwareTool>;
