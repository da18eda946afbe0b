/*
 * Holds the state of a firmware check and of the download that can follow it in one store. A
 * finished check leaves its result there, and the download takes the address, model and version
 * from it. Only one of the two runs at a time, as both first ask whether the other is busy.
 */
import { isCancel, messageOf } from '../../app/errors.ts';
import { t } from '../../app/texts/texts.ts';
import { createStore } from '../../base/store.ts';
import { isUnderWay } from '../../devices/watch/reportedJob.ts';
import {
  downloadFirmware,
  type FirmwareCheckProgress,
  runFirmwareCheck,
} from '../../watchconfig/firmware/archiveLookup.ts';

interface FirmwareCopy {
  check: FirmwareCheckProgress | { phase: 'idle' };
  /** How much of the file is downloaded; null when no download is running. */
  percent: number | null;
  isSaved: boolean;
  downloadError: string;
}

/**
 * Compares with null because a download that has just begun stands at 0 percent and is busy too.
 */
export const isCheckBusy = ({ check, percent }: FirmwareCopy): boolean =>
  isUnderWay(check) || percent !== null;

/** Downloads the watch's newest firmware, for people who want to keep a copy. */
export function createFirmwareCopy() {
  const store = createStore<FirmwareCopy>({
    check: { phase: 'idle' },
    percent: null,
    isSaved: false,
    downloadError: '',
  });
  return {
    ...store,
    async check(): Promise<void> {
      if (isCheckBusy(store.get())) return;
      store.set({ isSaved: false, downloadError: '' });
      await runFirmwareCheck((check) => store.set({ check }));
    },
    async download(): Promise<void> {
      const { check } = store.get();
      // The result of the check is readable only in the phase 'done', so a check has to finish
      // first.
      if (isCheckBusy(store.get()) || check.phase !== 'done') return;
      const { deviceInfo, firmwareInfo } = check;
      if (!firmwareInfo.downloadUri) return;
      store.set({ percent: 0, isSaved: false, downloadError: '' });
      try {
        const version = firmwareInfo.latestFirmwareVersion || 'unknown';
        // With 1 of 4 bytes written this shows 25. An unknown total of 0 would divide by zero, so
        // it stays at 0.
        await downloadFirmware(firmwareInfo.downloadUri, deviceInfo.model, version, (written, total) =>
          store.set({ percent: total ? Math.round((written / total) * 100) : 0 }),
        );
        store.set({ isSaved: true });
      } catch (error) {
        if (!isCancel(error)) store.set({ downloadError: messageOf(error) || t.unknownError });
      }
      // Runs after success, failure and cancelling alike; otherwise the store would stay busy and
      // refuse further checks and downloads.
      store.set({ percent: null });
    },
  };
}

export type FirmwareCopier = ReturnType<typeof createFirmwareCopy>;
