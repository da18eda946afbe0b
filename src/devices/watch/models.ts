import type { DeviceInfo } from '../../phone/modules/ambitUsb.ts';

/** What each watch is and can do, by the codename that it reports as its model. */

export type WatchFamily = 'first-generation' | 'ambit3' | 'traverse' | 'dedozev';

export interface WatchModel {
  name: string;
  family: WatchFamily;
  /** The folder of its user guide on the maker's site. */
  guide: string;
  /** Its USB product number. It alone identifies a watch that is waiting for firmware. */
  cableId?: number;
  /** The number of entries in its sport-mode menu, and how many of them may hold several sports. */
  sportModes: { most: number; multisport: number };
  /** Suggests the Ambit2's menu entries for an activity where they differ from the Ambit3's. */
  proposesLikeAmbit2?: boolean;
  /** Its settings object has its own layout, which the app can only read. */
  hasOwnSettings?: boolean;
  /** The first firmware that lets the app mark logs as read. */
  marksLogsFrom?: readonly number[];
  /** The identity of the made-up watch in demo mode. */
  demo?: { serial: string; fwVersion: string; hwVersion: string; battery: number };
}

const TEN = { most: 10, multisport: 0 };
const TEN_AND_MULTISPORT = { most: 10, multisport: 2 };
const FIVE = { most: 5, multisport: 0 };
const MARKS_LOGS = [2, 4, 1];

const MODELS: Readonly<Record<string, WatchModel>> = {
  Bluebird: { name: 'Suunto Ambit', family: 'first-generation', guide: 'Ambit', sportModes: TEN },
  Duck: {
    name: 'Suunto Ambit 2',
    family: 'first-generation',
    guide: 'Ambit2',
    sportModes: TEN_AND_MULTISPORT,
  },
  Colibri: {
    name: 'Suunto Ambit 2 S',
    family: 'first-generation',
    guide: 'Ambit2_S',
    sportModes: TEN_AND_MULTISPORT,
    proposesLikeAmbit2: true,
  },
  Greentit: {
    name: 'Suunto Ambit 2 R',
    family: 'first-generation',
    guide: 'Ambit2_R',
    sportModes: TEN,
    proposesLikeAmbit2: true,
  },
  Emu: {
    name: 'Suunto Ambit3 Peak',
    family: 'ambit3',
    guide: 'Ambit3_Peak',
    cableId: 27,
    sportModes: TEN_AND_MULTISPORT,
    marksLogsFrom: MARKS_LOGS,
    demo: { serial: 'A30E115119001200', fwVersion: '2.5.11', hwVersion: '71.2.0', battery: 87 },
  },
  Finch: {
    name: 'Suunto Ambit3 Sport',
    family: 'ambit3',
    guide: 'Ambit3_Sport',
    cableId: 28,
    sportModes: TEN_AND_MULTISPORT,
    marksLogsFrom: MARKS_LOGS,
    demo: { serial: 'A30F215220002100', fwVersion: '2.5.11', hwVersion: '71.2.0', battery: 64 },
  },
  Ibisbill: {
    name: 'Suunto Ambit3 Run',
    family: 'ambit3',
    guide: 'Ambit3_Run',
    cableId: 30,
    sportModes: TEN,
    marksLogsFrom: MARKS_LOGS,
    demo: { serial: 'A30R315321003200', fwVersion: '2.5.11', hwVersion: '71.2.0', battery: 72 },
  },
  Kaka: {
    name: 'Suunto Ambit3 Vertical',
    family: 'ambit3',
    guide: 'Ambit3_Vertical',
    cableId: 44,
    sportModes: TEN_AND_MULTISPORT,
    hasOwnSettings: true,
    demo: { serial: 'A30V415422004300', fwVersion: '2.5.11', hwVersion: '72.1.0', battery: 55 },
  },
  Jabiru: {
    name: 'Suunto Traverse',
    family: 'traverse',
    guide: 'Traverse',
    cableId: 43,
    sportModes: FIVE,
    demo: { serial: 'A50J515523005400', fwVersion: '2.0.22', hwVersion: '73.1.0', battery: 91 },
  },
  Loon: {
    name: 'Suunto Traverse Alpha',
    family: 'traverse',
    guide: 'Traverse_Alpha',
    cableId: 45,
    sportModes: FIVE,
    demo: { serial: 'A50L615624006500', fwVersion: '2.0.22', hwVersion: '73.2.0', battery: 40 },
  },
  Hoopoe: {
    name: 'Dedozev',
    family: 'dedozev',
    guide: 'Dedozev',
    cableId: 42,
    sportModes: TEN,
    demo: { serial: 'A70H715725007600', fwVersion: '1.6.30', hwVersion: '80.1.0', battery: 78 },
  },
};

/** Used for a watch whose model is unknown. */
export const USUAL_MODEL = 'Emu';

/** By codename, in the order in which people see them. */
export const watchModels = Object.entries(MODELS);

/** The model that a watch reports while it waits for firmware. */
export const BOOTLOADER_MODEL = 'BSL';

/** In its bootloader, a watch waits for firmware and can do nothing else. */
export const isInBootloader = (watch: Pick<DeviceInfo, 'model'> | null): boolean =>
  watch?.model === BOOTLOADER_MODEL;

export const watchModel = (codename?: string | null): WatchModel | null =>
  codename && Object.hasOwn(MODELS, codename) ? MODELS[codename]! : null;

/** The codename of a watch that is waiting for firmware. */
export const modelByCableId = (id: number): string | null =>
  watchModels.find(([, { cableId }]) => cableId === id)?.[0] ?? OTHER_CABLE_IDS.get(id) ?? null;

/** Watches that the maker's service has firmware for, but about which the app knows nothing else. */
const OTHER_CABLE_IDS: ReadonlyMap<number, string> = new Map([[25, 'Greyhound']]);

/** Null for a codename that the app doesn't know. */
export const watchFamily = (codename?: string | null): WatchFamily | null =>
  watchModel(codename)?.family ?? null;

/** Whether the watch stores routes and places. */
export const takesRoutes = (watch: DeviceInfo | null): boolean =>
  watch !== null && watchFamily(watch.model) !== 'dedozev';

/**
 * Whether it is an Ambit or Ambit2, which keep settings, modes and routes in their own formats. The product name
 * decides when the codename doesn't.
 */
export const isAmbit12 = (watch: Partial<DeviceInfo> | null): boolean =>
  watchFamily(watch?.model) === 'first-generation' || /^Suunto Ambit( 2.*)?$/.test(watch?.name ?? '');

/** Also goes by the product name when the codename doesn't decide. */
export const isAmbit3 = (watch: Partial<DeviceInfo>): boolean =>
  watchFamily(watch.model) === 'ambit3' || /ambit3/i.test(watch.name ?? '');

/** The model whose codename or product name appears in the text. */
export function modelNamedIn(text: string): WatchModel | null {
  const plain = (name: string) => name.toLowerCase().replaceAll(' ', '');
  const words = text.split(/\s+/);
  const named = watchModels.filter(
    ([codename, { name }]) => words.includes(codename) || plain(text).includes(plain(name)),
  );
  // Every longer name contains "Suunto Ambit".
  return named.map(([, model]) => model).sort((a, b) => b.name.length - a.name.length)[0] ?? null;
}
