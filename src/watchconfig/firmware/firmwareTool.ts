import { messageOf } from '../../app/errors.ts';
import { t } from '../../app/texts/texts.ts';
import { either } from '../../base/language.ts';
import { createQueue } from '../../base/runs.ts';
import { createStore } from '../../base/store.ts';
import { onFirmwarePhase } from '../../devices/watch/connector.ts';
import { askFlash, askStream, showInstalled, showInstallFailure, showTestPassed } from './firmwareDialogs.ts';
import { checkFirmware, downloadFirmware, type FirmwareStatus } from './flashLookup.ts';
import { flashWatch } from './flashWatch.ts';

interface Tool {
  /** The result of the last successful check. */
  status: FirmwareStatus | null;
  busy: boolean;
  /** Another job is using the watch. */
  isWaiting: boolean;
  /** The flasher's latest message. */
  phase: string;
  error: string;
}

/** The state and the actions of the firmware screen. */
export function createFirmwareTool() {
  const store = createStore<Tool>({ status: null, busy: false, isWaiting: false, phase: '', error: '' });
  const onWaiting = (isWaiting: boolean) => store.set({ isWaiting });
  const inTurn = createQueue();

  /** Runs one job at a time. Shows its error on the screen, and returns it. */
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
    if (error !== null) showInstallFailure(error, hasBegun);
    else if (commit) showInstalled();
    else showTestPassed();
    // The status is out of date now. The old one stays if the watch is still starting.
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
    /** Follows the flasher's messages. The returned function stops that, but not a running flash. */
    open(): () => void {
      return onFirmwarePhase(({ phase, message }) => store.set({ phase: phaseText(message || phase) }));
    },
  };
}

/** During the longest step, the flasher reports only a percentage. */
const phaseText = (message: string): string =>
  /^\d+ ?%$/.test(message)
    ? either(`Sending the firmware: ${message}`, `Envoi du firmware : ${message}`)
    : message;

export type FirmwareTool = ReturnType<typeof createFirmwareTool>;
