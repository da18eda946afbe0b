import { createStore, type Store } from '../base/store.ts';
import { phone } from '../phone/phone.ts';
import { type Form, preference } from '../phone/preferences.ts';

/** "1" or "0"; any other text counts as not stored. */
const onOrOff: Form<boolean | null> = {
  read: (text) => (text === '1' ? true : text === '0' ? false : undefined),
  write: (on) => (on ? '1' : '0'),
};
const feature = (key: string, initial: boolean) => ({ stored: preference(key, onOrOff, null), initial });

/**
 * The features that the user can show or hide in the home screen's menu. Each has the place where the choice is stored,
 * and its initial state.
 */
const FEATURES = {
  intervals: feature('corvell:experimental:intervals', true),
  appZone: feature('corvell:experimental:appZone', true),
  smartSensor: feature('corvell:experimental:smartSensor', true),
  coach: feature('corvell:experimental:coach', true),
  workoutCalendar: feature('corvell:experimental:workoutCalendar', true),
  magene: feature('corvell:experimental:magene', false),
  glimra: feature('glimra.unlocked', false),
  racePlan: feature('race:enabled', false),
};

export type MenuFeature = keyof typeof FEATURES;
export type MenuFeatures = Record<MenuFeature, boolean>;

const ALL = Object.keys(FEATURES) as MenuFeature[];
const each = (isOn: (feature: MenuFeature) => boolean) =>
  Object.fromEntries(ALL.map((feature) => [feature, isOn(feature)])) as MenuFeatures;
const INITIAL = each((feature) => FEATURES[feature].initial);
export const NO_FEATURES = each(() => false);

/** A single switch for several features, from before each had its own. */
const OLD_SWITCH = 'corvell:experimental';
export const EXP_FEATURES = ALL.filter((feature) => FEATURES[feature].stored.key.startsWith(OLD_SWITCH));

interface MenuFeatureStore extends Store<MenuFeatures> {
  load(): Promise<void>;
  setFeature(feature: MenuFeature, on: boolean): void;
}

export function createMenuFeatures(): MenuFeatureStore {
  const store = createStore(INITIAL);
  /** What the user has changed since the start takes precedence over everything that is read later. */
  const switched: Partial<MenuFeatures> = {};

  return {
    ...store,
    async load() {
      const features = { ...INITIAL };
      await Promise.all(
        ALL.map(async (feature) => {
          features[feature] = await readFeature(feature).catch(() => INITIAL[feature]);
        }),
      );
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

const write = (feature: MenuFeature, on: boolean) => FEATURES[feature].stored.set(on);

/** Works outside the app's views too. Nothing in the app calls this yet. */
export const isGlimraUnlocked = (): Promise<boolean> => readFeature('glimra').catch(() => false);
/** Nothing in the app calls this yet. */
export const setGlimraUnlocked = (shown: boolean): Promise<void> => write('glimra', shown);
/** Nothing in the app calls this yet. */
export const isRacePlanEnabled = (): Promise<boolean> => readFeature('racePlan').catch(() => false);
/** Nothing in the app calls this yet. */
export const setRacePlanEnabled = (shown: boolean): Promise<void> => write('racePlan', shown).catch(() => {});

async function readFeature(feature: MenuFeature): Promise<boolean> {
  const stored = await FEATURES[feature].stored.get();
  if (stored !== null) return stored;
  // People who already have the bike computer see it without asking for it.
  return feature === 'magene' ? !!(await phone().preferences.getItem('mageneDevice')) : INITIAL[feature];
}

async function takeOverOldSwitch(features: MenuFeatures, switched: Partial<MenuFeatures>): Promise<void> {
  const { preferences } = phone();
  if ((await preferences.getItem(OLD_SWITCH)) !== '1') return;
  for (const feature of EXP_FEATURES) features[feature] = true;
  await preferences.removeItem(OLD_SWITCH);
  for (const feature of EXP_FEATURES) await write(feature, switched[feature] ?? true);
}
