/** A single setting, as it is stored and as it is shown. Both kinds of settings formats use these types. */

export interface SettingChoice {
  value: number;
  label: string;
}

interface SettingLook {
  /** In snake case, and unique within a model. */
  key: string;
  /** "coord" is a position in degrees, "year" a calendar year stored as text. */
  kind: 'enum' | 'number' | 'bool' | 'coord' | 'year';
  choices?: readonly SettingChoice[];
  label?: string;
  control?: 'dropdown' | 'radio' | 'slider' | 'checkbox' | 'number' | 'declination' | 'year';
  /** The group that it is shown in. */
  screen?: 'general' | 'units' | 'personal';
  min?: number;
  max?: number;
  step?: number;
  unit?: string;
  /** The setting is shown only while `field` has a value other than `notValue`. */
  showWhen?: { field: string; notValue: number };
}

/** Where and how a settings object stores a setting. */
export interface SettingField extends SettingLook {
  entryId: number;
  /** Within the entry; 0 if absent. */
  byteOffset?: number;
  byteWidth: 1 | 2 | 4;
  float?: boolean;
  signed?: boolean;
  /** Stored value = shown value × scale. */
  scale?: number;
}

/** A setting with its value on a watch. */
export interface WatchSetting extends SettingLook {
  path: string;
  /** In the unit on the screen. */
  value: number;
  /** The units mode determines the value. */
  locked?: true;
  /** It was never set on the watch; `value` is then 0. */
  isUnset?: true | undefined;
}

/** The first setting with one of the keys. */
export const settingOf = <Setting extends { key: string }>(
  settings: readonly Setting[],
  ...keys: string[]
): Setting | undefined => settings.find(({ key }) => keys.includes(key));
