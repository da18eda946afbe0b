/*
 * Stores which Magene device was paired and, for each bike computer, how its profile is synced.
 * Every value goes through a preference that has a check for what was stored and a default: null
 * for the device, "" for a sync mode.
 */
import { isRecord } from '../../phone/answers.ts';
import type { MageneDevice } from '../../phone/modules/mageneBle.ts';
import { json, oneOf, preference } from '../../phone/preferences.ts';

/** The C406 that was paired. */
export type KnownMagene = MageneDevice;

/**
 * Stored JSON can have any shape, so both texts are checked before it counts as a device. Further
 * properties aren't looked at.
 */
const isMagene = (value: unknown): value is KnownMagene =>
  isRecord(value) && typeof value.address === 'string' && typeof value.name === 'string';

const knownMagene = preference<KnownMagene | null>('mageneDevice', json(isMagene), null);

export const getKnownMagene = (): Promise<KnownMagene | null> => knownMagene.get();

/** Null deletes the stored device. */
export const setKnownMagene = (magene: KnownMagene | null): Promise<void> =>
  magene ? knownMagene.keep(magene) : knownMagene.clear().catch(() => {});

export type BikeComputer = 'magene' | 'bryton';

/** Whether the device gets the profile from intervals.icu at each connection; "" until the user has been asked. */
export type ProfileSyncMode = '' | 'auto' | 'manual';

const syncMode = (key: string) => preference<ProfileSyncMode>(key, oneOf('', 'auto', 'manual'), '');
/**
 * The modes are stored under these names, so renaming one would lose the choice that users have
 * made. The Record type demands an entry for each new BikeComputer.
 */
const syncModes: Record<BikeComputer, ReturnType<typeof syncMode>> = {
  magene: syncMode('mageneProfileSync'),
  bryton: syncMode('brytonProfileSync'),
};

export const getProfileSyncMode = (device: BikeComputer = 'magene'): Promise<ProfileSyncMode> =>
  syncModes[device].get();

export const setProfileSyncMode = (mode: ProfileSyncMode, device: BikeComputer = 'magene'): Promise<void> =>
  syncModes[device].keep(mode);
