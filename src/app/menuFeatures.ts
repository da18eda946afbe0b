import { createStore, type Store } from '../base/store.ts';
import { phone } from '../phone/phone.ts';

/** What the user can show or hide in Home's menu: where the choice is kept, and what holds before there is one. */
const FEATURES = {
  intervals: { key: 'corvell:experimental:intervals', initial: true },
  appZone: { key: 'corvell:experimental:appZone', initial: true },
  smartSensor: { key: 'corvell:experimental:smartSensor', initial: true },
  coach: { key: 'corvell:experimental:coach', initial: true },
  workoutCalendar: { key: 'corvell:experimental:workoutCalendar', initial: true },
  magene: { key: 'corvell:experimental:magene', initial: false },
  glimra: { key: 'glimra.unlocked', initial: false },
  racePlan: { key: 'race:enabled', initial: false },
};

export type MenuFeature = keyof typeof FEATURES;
export type MenuFeatures = Record<MenuFeature, boolean>;

const ALL = Object.keys(FEATURES) as MenuFeature[];
const each = (isOn: (feature: MenuFeature) => boolean) =>
  Object.fromEntries(ALL.map((feature) => [feature, isOn(feature)])) as MenuFeatures;
const INITIAL = each((feature) => FEATURES[feature].initial);
export const NO_FEATURES = each(() => false);

/** One switch for several features, from before each had its own. */
const OLD_SWITCH = 'corvell:experimental';
export const EXP_FEATURES = ALL.filter((feature) => FEATURES[feature].key.startsWith(OLD_SWITCH));

interface MenuFeatureStore extends Store<MenuFeatures> {
  load(): Promise<void>;
  setFeature(feature: MenuFeature, on: boolean): void;
}

export function createMenuFeatures(): MenuFeatureStore {
  const store = createStore(INITIAL);
  /** What the user switched since the start wins over everything that is read later. */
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

const write = (feature: MenuFeature, on: boolean) =>
  phone().preferences.setItem(FEATURES[feature].key, on ? '1' : '0');

/** Also for who isn't in the running app's views. Nothing in the app calls this yet. */
export const isGlimraUnlocked = (): Promise<boolean> => readFeature('glimra').catch(() => false);
/** Nothing in the app calls this yet. */
export const setGlimraUnlocked = (shown: boolean): Promise<void> => write('glimra', shown);
/** Nothing in the app calls this yet. */
export const isRacePlanEnabled = (): Promise<boolean> => readFeature('racePlan').catch(() => false);
/** Nothing in the app calls this yet. */
export const setRacePlanEnabled = (shown: boolean): Promise<void> => write('racePlan', shown).catch(() => {});

async function readFeature(feature: MenuFeature): Promise<boolean> {
  const stored = await phone().preferences.getItem(FEATURES[feature].key);
  if (stored === '1' || stored === '0') return stored === '1';
  // Who has the bike computer already, sees it without asking.
  return feature === 'magene' ? !!(await phone().preferences.getItem('mageneDevice')) : INITIAL[feature];
}

async function takeOverOldSwitch(features: MenuFeatures, switched: Partial<MenuFeatures>): Promise<void> {
  const { preferences } = phone();
  if ((await preferences.getItem(OLD_SWITCH)) !== '1') return;
  for (const feature of EXP_FEATURES) features[feature] = true;
  await preferences.removeItem(OLD_SWITCH);
  for (const feature of EXP_FEATURES) await write(feature, switched[feature] ?? true);
}
