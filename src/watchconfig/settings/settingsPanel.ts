import { showError } from '../../app/errors.ts';
import { asTyped, typedMinutes, typedNumber, wholeNumber } from '../../base/figures.ts';
import type { Place } from '../../base/geodesy.ts';
import { either } from '../../base/language.ts';
import { createStore } from '../../base/store.ts';
import { typedDegrees } from '../../base/typedPlace.ts';
import {
  detectAttachedDeviceType,
  isBleTransportActive,
  lastSeenWatch,
} from '../../devices/watch/connector.ts';
import { getGlonassStatus, gpsOnly } from '../../devices/watch/glonass.ts';
import { withWatch } from '../../devices/watch/watchJobs.ts';
import { isWritablePersonalField } from './personalSettings.ts';
import { settingLabel } from './settingLabels.ts';
import { settingOf, type WatchSetting } from './watchSetting.ts';
import {
  type ReadSettings,
  readAmbitSettings,
  type SettingWriteProgress,
  type WatchSettingsProgress,
  writeAmbitSetting,
  writeLegacyPersonalSetting,
} from './watchSettings.ts';
import { DEGREES_LIMIT, outOfRange } from './writeSetting.ts';

export interface PanelState {
  hasGarmin: boolean;
  /** No watch is connected that could be read. */
  isMissing: boolean;
  phase: 'idle' | WatchSettingsProgress['phase'];
  /** Why the last read failed. */
  error: string;
  /** The result of the last successful read, with later changes. */
  read: ReadSettings | null;
  /** Settings that are being written. */
  busyKeys: readonly string[];
  /** A write is waiting for another job that is using the watch. */
  isWaiting: boolean;
  /** Texts in the fields that aren't saved yet. */
  typed: Readonly<Record<string, string>>;
  hasGlonass: boolean;
  gpsOnly: boolean;
}

const initial: PanelState = {
  hasGarmin: false,
  isMissing: false,
  phase: 'idle',
  error: '',
  read: null,
  busyKeys: [],
  isWaiting: false,
  typed: {},
  hasGlonass: false,
  gpsOnly: false,
};

const HOME = { lat: 'home_latitude', lon: 'home_longitude' } as const;

/** The state and the actions of the watch settings screen. */
export function createSettingsPanel() {
  const store = createStore(initial);

  /** Called when the screen comes to the front. The watch may have changed since, or be another one. */
  async function show(): Promise<void> {
    gpsOnly.get().then((on) => store.set({ gpsOnly: on }));
    const attached = isBleTransportActive() ? 'ambit' : await detectAttachedDeviceType().catch(() => 'ambit');
    const isMissing = attached !== 'ambit';
    store.set({ hasGarmin: attached === 'garmin', isMissing });
    if (!isMissing) await read();
  }

  const read = () =>
    readAmbitSettings((progress) => {
      const { phase } = progress;
      store.set({ phase, error: phase === 'error' ? progress.error : '' });
      if (phase === 'done') keepRead(progress);
    });

  function keepRead(next: ReadSettings): void {
    const { read: before } = store.get();
    store.set({ read: next });
    if (before && before.serial === next.serial) {
      // A write may have arrived even though the connection was lost.
      const arrived = next.settings.filter((setting) => !isUnsaved(store.get(), setting));
      store.set({ typed: without(store.get().typed, ...arrived.map(({ key }) => key)) });
      return;
    }
    // Texts that were typed for another watch are discarded.
    store.set({ typed: {}, hasGlonass: false });
    withWatch(getGlonassStatus).then(({ supported }) => store.set({ hasGlonass: supported }));
  }

  async function write(key: string, value: number): Promise<void> {
    const { read: shown, busyKeys } = store.get();
    if (!shown || !canChange(store.get(), key)) return;
    const { fields, writeDevice, serial } = shown;
    store.set({ busyKeys: [...busyKeys, key] });
    let isHeldKnown = true;
    const onProgress = (progress: SettingWriteProgress) => {
      store.set({ isWaiting: progress.phase === 'waiting' });
      if (progress.phase === 'writing') isHeldKnown = false;
      if (progress.phase !== 'done' && progress.phase !== 'error') return;
      const held = progress.result?.confirmedValue ?? null;
      if (held !== null) {
        keepValue(key, held);
        isHeldKnown = true;
      }
      if (progress.phase === 'error') showError(progress.error);
    };
    if (fields && writeDevice) {
      await writeAmbitSetting(key, value, fields, writeDevice, onProgress, serial);
    } else await writeLegacyPersonalSetting(key, value, onProgress, serial);
    store.set({ busyKeys: store.get().busyKeys.filter((one) => one !== key) });
    const isAnotherWatch = lastSeenWatch()?.serial !== serial;
    // When the units mode changes, the watch also changes single units, and locks or unlocks them.
    if (!isHeldKnown || isAnotherWatch || key === 'units_mode') await show();
  }

  /** Stores the value that the watch has now, whether or not it is the requested one. */
  function keepValue(key: string, value: number): void {
    const { read, typed } = store.get();
    if (!read) return;
    const settings = read.settings.map((setting) =>
      setting.key === key ? { ...setting, value, isUnset: undefined } : setting,
    );
    store.set({ read: { ...read, settings }, typed: without(typed, key) });
  }

  /** Writes the content of the setting's field to the watch. */
  async function save(setting: WatchSetting): Promise<void> {
    const { key } = setting;
    const label = settingLabel(setting);
    const value = typedValue(store.get(), setting);
    if (Number.isNaN(value)) {
      return showError(either('This is not a number.', 'Ce n’est pas un nombre.'), label);
    }
    const limit = DEGREES_LIMIT[key] ?? Number.POSITIVE_INFINITY;
    const { min = -limit, max = limit } = setting;
    if (value < min || value > max) {
      return showError(outOfRange(value, min, max), label);
    }
    // Most settings hold only whole numbers.
    const isWhole = store.get().read?.fields?.some((field) => field.key === key && !field.scale);
    await write(key, isWhole ? wholeNumber(value) : value);
  }

  return {
    ...store,
    show,
    read,
    write,
    save,
    type: (key: string, text: string) => store.set({ typed: { ...store.get().typed, [key]: text } }),
    /** Puts a point from the map into the fields. The watch gets it when each field is saved. */
    typeHome: ({ lat, lon }: Place) =>
      store.set({
        typed: {
          ...store.get().typed,
          [HOME.lat]: lat.toFixed(6),
          [HOME.lon]: lon.toFixed(6),
        },
      }),
    setGpsOnly(on: boolean) {
      store.set({ gpsOnly: on });
      gpsOnly.keep(on);
    },
  };
}

export type SettingsPanel = ReturnType<typeof createSettingsPanel>;

const without = (typed: PanelState['typed'], ...keys: string[]): PanelState['typed'] =>
  Object.fromEntries(Object.entries(typed).filter(([key]) => !keys.includes(key)));

/** The text in the field of a setting. */
export const fieldText = ({ typed }: PanelState, setting: WatchSetting): string =>
  typed[setting.key] ?? valueText(setting);

/** Rounded, because angles come back from the watch with a tiny error. */
export function valueText({ kind, value, isUnset }: WatchSetting): string {
  if (isUnset) return '';
  return kind === 'coord' ? asTyped(value.toFixed(6)) : asTyped(Number(value.toFixed(4)));
}

/** NaN for a text that isn't a number. */
function numberIn(text: string, { key, unit }: WatchSetting): number {
  if (unit === 'min') return typedMinutes(text);
  if (key === HOME.lat) return typedDegrees(text, 'latitude');
  return key === HOME.lon ? typedDegrees(text, 'longitude') : typedNumber(text);
}

const typedValue = (state: PanelState, setting: WatchSetting): number =>
  numberIn(fieldText(state, setting), setting);

/** Whether the field differs from what the watch reported. */
export const isUnsaved = (state: PanelState, setting: WatchSetting): boolean =>
  !Object.is(typedValue(state, setting), numberIn(valueText(setting), setting));

/** The point at which the map starts. */
export function homeOf(state: PanelState): Place {
  const degrees = (key: string) => {
    const setting = settingOf(state.read?.settings ?? [], key);
    return (setting && typedValue(state, setting)) || 0;
  };
  return { lat: degrees(HOME.lat), lon: degrees(HOME.lon) };
}

/** Whether the setting can be changed now. After a failed read, nobody knows which watch would get the change. */
export const canChange = ({ read, phase, isMissing, busyKeys }: PanelState, key: string): boolean =>
  read !== null && phase === 'done' && !isMissing && !busyKeys.includes(key);

/** Whether the app can change the setting at all. */
export const isEditable = ({ readOnly, isFirstGeneration }: ReadSettings, { key }: WatchSetting): boolean =>
  isFirstGeneration ? isWritablePersonalField(key) : !readOnly;
