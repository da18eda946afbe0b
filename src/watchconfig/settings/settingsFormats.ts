import type { DeviceInfo } from '../../devices/watch/connector.ts';
import { isAmbit12, watchFamily, watchModel } from '../../devices/watch/models.ts';
import {
  AMBIT3_SETTINGS_FIELDS,
  DEDOZEV_SETTINGS_FIELDS,
  TRAVERSE_SETTINGS_FIELDS,
  VERTICAL_SETTINGS_FIELDS,
} from './fieldTables.ts';
import type { SettingField } from './watchSetting.ts';
import type { WriteDevice } from './writeSetting.ts';

/** How a model stores its settings. */
export interface SettingsFormat {
  /** The content of its settings object. Null for the first generation, which has named numbers instead. */
  fields: readonly SettingField[] | null;
  /** How to write a changed object; null if the app can't change it. */
  writeDevice: WriteDevice | null;
}

/** An unknown watch is treated as an Ambit3, which is good enough for reading. */
export function settingsFormat(watch: DeviceInfo | null): SettingsFormat {
  const family = watchFamily(watch?.model);
  if (isAmbit12(watch)) return { fields: null, writeDevice: null };
  if (watchModel(watch?.model)?.hasOwnSettings)
    return { fields: VERTICAL_SETTINGS_FIELDS, writeDevice: null };
  if (family === 'dedozev') return { fields: DEDOZEV_SETTINGS_FIELDS, writeDevice: 'dedozev' };
  if (watch?.name?.startsWith('Suunto Traverse') || family === 'traverse') {
    return { fields: TRAVERSE_SETTINGS_FIELDS, writeDevice: 'traverse' };
  }
  return { fields: AMBIT3_SETTINGS_FIELDS, writeDevice: 'ambit3' };
}

/** Whether the watch has identified itself, so that its format is more than a guess. */
export const isKnownWatch = (watch: DeviceInfo | null): watch is DeviceInfo =>
  watchFamily(watch?.model) !== null || /^Suunto (Ambit|Traverse)/.test(watch?.name ?? '');
