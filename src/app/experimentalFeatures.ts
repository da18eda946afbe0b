import { createStore, type Store } from '../base/store.ts';
import { phone } from '../phone/phone.ts';

export const EXP_FEATURES = [
  'intervals',
  'appZone',
  'smartSensor',
  'coach',
  'workoutCalendar',
  'magene',
] as const;

export type ExpFeature = (typeof EXP_FEATURES)[number];
export type ExpFeatures = Record<ExpFeature, boolean>;

interface ExperimentalFeatures extends Store<ExpFeatures> {
  load(): Promise<void>;
  setFeature(feature: ExpFeature, on: boolean): void;
}

/** One switch for all features, from before each had its own. */
const OLD_SWITCH = 'corvell:experimental';
const keyOf = (feature: ExpFeature) => `corvell:experimental:${feature}`;

const DEFAULTS: ExpFeatures = {
  intervals: true,
  appZone: true,
  smartSensor: true,
  coach: true,
  workoutCalendar: true,
  magene: false,
};

export function createExperimentalFeatures(): ExperimentalFeatures {
  const store = createStore(DEFAULTS);
  /** What the user switched since the start wins over everything that is read later. */
  const switched: Partial<ExpFeatures> = {};

  return {
    ...store,
    async load() {
      const features = { ...DEFAULTS };
      for (const feature of EXP_FEATURES) {
        features[feature] = await readFeature(feature).catch(() => DEFAULTS[feature]);
      }
      await takeOverOldSwitch(features, switched).catch(() => {});
      store.set({ ...features, ...switched });
    },
    setFeature(feature, on) {
      switched[feature] = on;
      store.set({ [feature]: on });
      write(feature, on).catch(() => {});
    },
  };
}

const write = (feature: ExpFeature, on: boolean) =>
  phone().preferences.setItem(keyOf(feature), on ? '1' : '0');

async function readFeature(feature: ExpFeature): Promise<boolean> {
  const stored = await phone().preferences.getItem(keyOf(feature));
  if (stored === '1' || stored === '0') return stored === '1';
  // Who has the bike computer already, sees it without asking.
  return feature === 'magene' ? !!(await phone().preferences.getItem('mageneDevice')) : DEFAULTS[feature];
}

async function takeOverOldSwitch(features: ExpFeatures, switched: Partial<ExpFeatures>): Promise<void> {
  const { preferences } = phone();
  if ((await preferences.getItem(OLD_SWITCH)) !== '1') return;
  for (const feature of EXP_FEATURES) features[feature] = true;
  await preferences.removeItem(OLD_SWITCH);
  for (const feature of EXP_FEATURES) await write(feature, switched[feature] ?? true);
}
