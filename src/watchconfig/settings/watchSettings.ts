import { messageOf } from '../../app/errors.ts';
import { either } from '../../base/language.ts';
import { getDeviceInfo, readPersonalSettings, readSettingsRaw } from '../../devices/watch/connector.ts';
import { type JobFailure, reportedJob } from '../../devices/watch/reportedJob.ts';
import { otherWatchError, shownWatch } from '../../devices/watch/shownWatch.ts';
import { linkedJob } from '../../devices/watch/watchJobs.ts';
import { NOT_KEPT } from '../../devices/watch/writeOutcome.ts';
import { rememberHrProfile, rememberWatchBody } from '../wearer.ts';
import { computeActivityClass } from './activityClass.ts';
import { decodeSettings } from './decodeSettings.ts';
import { decodePersonalSettings, writePersonalField } from './personalSettings.ts';
import { isKnownWatch, type SettingsFormat, settingsFormat } from './settingsFormats.ts';
import { type SettingField, settingOf, type WatchSetting } from './watchSetting.ts';
import { type SettingWriteResult, type WriteDevice, writeSetting } from './writeSetting.ts';

/** Every access to the connected watch's settings goes through here. Each operation is a separate watch job. */

export interface ReadSettings {
  phase: 'done';
  settings: WatchSetting[];
  /** `writeAmbitSetting` needs this and `writeDevice`. Both are absent if the watch doesn't accept such writes. */
  fields?: readonly SettingField[];
  writeDevice?: WriteDevice;
  /** `writeAmbitSetting` can't change this watch. */
  readOnly?: true;
  /** `writeLegacyPersonalSetting` can change this watch. */
  isFirstGeneration?: true;
  /** Absent if the watch didn't report it. */
  deviceName?: string;
  /** "" if the watch didn't report it. */
  serial: string;
}

/** "waiting" while another job is using the watch. */
export type WatchSettingsProgress =
  { phase: 'waiting' | 'connecting' | 'reading' } | ReadSettings | JobFailure;

/** `result` says what the watch holds now, even after a write that it didn't confirm. */
export type SettingWriteProgress =
  | { phase: 'waiting' | 'connecting' | 'writing' }
  | { phase: 'done'; result: SettingWriteResult }
  | (JobFailure & { result?: SettingWriteResult });

export const readAmbitSettings = (onProgress: (progress: WatchSettingsProgress) => void): Promise<void> =>
  reportedJob(
    onProgress,
    'reading',
    either('The settings couldn’t be read', 'Les réglages n’ont pas pu être lus'),
    async () => onProgress(await readSettings()),
  );

/** Needs an open connection. */
async function readSettings(): Promise<ReadSettings> {
  const watch = await getDeviceInfo().catch(() => null);
  const { fields, writeDevice } = settingsFormat(watch);
  const settings = fields
    ? decodeSettings(await readSettingsRaw(), fields)
    : decodePersonalSettings(await readPersonalSettings());
  if (isKnownWatch(watch)) {
    rememberHrProfile(settings);
    rememberWatchBody(settings);
  }
  return {
    phase: 'done',
    settings,
    serial: watch?.serial ?? '',
    ...(fields && writeDevice
      ? { fields, writeDevice }
      : { readOnly: true, ...(!fields && { isFirstGeneration: true }) }),
    ...(watch?.name && { deviceName: watch.name }),
  };
}

/** Stores what the watch knows about its wearer. Needs an open connection. Never fails. */
export const readWearer = async (): Promise<void> => {
  await readSettings().catch((error) => console.log('[settings] wearer not read:', messageOf(error)));
};

type OnWrite = (progress: SettingWriteProgress) => void;

const reportedWrite = (onProgress: OnWrite, write: () => Promise<SettingWriteResult>): Promise<void> =>
  reportedJob(
    onProgress,
    'writing',
    either('The setting couldn’t be written', 'Le réglage n’a pas pu être écrit'),
    async () => {
      const result = await write();
      if (result.ok) return onProgress({ phase: 'done', result });
      onProgress({ phase: 'error', result, error: result.error ?? NOT_KEPT });
    },
  );

/** `fields`, `writeDevice` and `serial` come from a read. */
export const writeAmbitSetting = (
  key: string,
  value: number,
  fields: readonly SettingField[],
  writeDevice: WriteDevice,
  onProgress: OnWrite,
  serial = shownWatch(),
): Promise<void> => reportedWrite(onProgress, () => writeChecked(key, value, fields, writeDevice, serial));

/** Writes only to the watch on the screen, because each family stores the same setting in a different place. */
async function writeChecked(
  key: string,
  value: number,
  fields: readonly SettingField[],
  writeDevice: WriteDevice,
  serial: string,
): Promise<SettingWriteResult> {
  await expectWatch((format) => format.writeDevice === writeDevice, serial);
  return writeSetting(key, value, fields, writeDevice);
}

/** For a first-generation watch. */
export const writeLegacyPersonalSetting = (
  key: string,
  value: number,
  onProgress: OnWrite,
  serial = shownWatch(),
): Promise<void> =>
  reportedWrite(onProgress, async () => {
    await expectWatch((format) => format.fields === null, serial);
    const confirmedValue = await writePersonalField(key, value);
    return { ok: true, key, previousValue: null, requestedValue: value, confirmedValue };
  });

async function expectWatch(fits: (format: SettingsFormat) => boolean, serial: string): Promise<void> {
  const watch = await getDeviceInfo();
  if (!isKnownWatch(watch)) {
    throw new Error(
      either(
        'The watch’s model can’t be read, so nothing was written.',
        'La montre n’indique pas son modèle. Rien n’a été écrit.',
      ),
    );
  }
  const isShown = fits(settingsFormat(watch)) && (!serial || serial === watch.serial);
  if (!isShown) throw otherWatchError(watch);
}

export interface WatchMaxRestHr {
  /** Beats per minute. */
  maxHr: number | null;
  restHr: number | null;
}

/** Never rejects. Ignores a watch that doesn't identify itself. Nothing in the app calls this yet. */
export async function readWatchMaxRestHr(): Promise<WatchMaxRestHr> {
  const read = await linkedJob(readSettings).catch(() => null);
  const settings = read?.deviceName ? read.settings : [];
  const positive = (key: string) => {
    const value = settingOf(settings, key)?.value ?? 0;
    return value > 0 ? value : null;
  };
  return { maxHr: positive('max_hr'), restHr: positive('rest_hr') };
}

export type ActivityClassRefresh = 'skipped' | 'unsupported' | 'unchanged' | 'written' | 'error';

/** Tells the watch how much its owner has trained lately. Never rejects. */
export async function refreshActivityClassOnWatch(): Promise<ActivityClassRefresh> {
  try {
    const activityClass = await computeActivityClass();
    return activityClass === null ? 'skipped' : await linkedJob(() => bringActivityClass(activityClass));
  } catch {
    return 'error';
  }
}

async function bringActivityClass(activityClass: number): Promise<ActivityClassRefresh> {
  const { settings, fields, writeDevice, deviceName, serial } = await readSettings();
  if (!fields || !writeDevice || writeDevice === 'dedozev' || !deviceName) return 'unsupported';
  const held = settingOf(settings, 'activity_level');
  if (held && Math.abs(held.value - activityClass) < 1e-6) return 'unchanged';
  const { ok } = await writeChecked('activity_level', activityClass, fields, writeDevice, serial);
  return ok ? 'written' : 'error';
}
