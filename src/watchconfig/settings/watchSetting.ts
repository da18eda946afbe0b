/** What both kinds of settings formats have in common: one setting, as it is stored and as it is shown. */

export interface SettingChoice {
  value: number;
  label: string;
}

interface SettingLook {
  /** Snake case; a model has each only once. */
  key: string;
  /** "coord" is a position in degrees, "year" a calendar year stored as text. */
  kind: 'enum' | 'number' | 'bool' | 'coord' | 'year';
  choices?: readonly SettingChoice[];
  label?: string;
  control?: 'dropdown' | 'radio' | 'slider' | 'checkbox' | 'number' | 'declination' | 'year';
  /** The group in which it stands. */
  screen?: 'general' | 'units' | 'personal';
  min?: number;
  max?: number;
  step?: number;
  unit?: string;
  /** It is shown only while the setting `field` has another value. */
  showWhen?: { field: string; notValue: number };
}

/** Where a settings object holds a setting, and how. */
export interface SettingField extends SettingLook {
  entryId: number;
  /** Within the entry; 0 when not given. */
  byteOffset?: number;
  byteWidth: 1 | 2 | 4;
  float?: boolean;
  signed?: boolean;
  /** Stored value = shown value × scale. */
  scale?: number;
}

/** A setting as a watch has it. */
export interface WatchSetting extends SettingLook {
  path: string;
  /** In the unit that is shown. */
  value: number;
  /** The units mode decides on it. */
  locked?: true;
  /** Nobody has told the watch yet; `value` is then 0. */
  isUnset?: true | undefined;
}

/** The first setting with one of the keys. */
export const settingOf = <Setting extends { key: string }>(
  settings: readonly Setting[],
  ...keys: string[]
): Setting | undefined => settings.find(({ key }) => keys.includes(key));
