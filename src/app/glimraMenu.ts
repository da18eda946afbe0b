import { flag, preference } from '../phone/preferences.ts';

const glimraInMenu = preference('glimra.unlocked', flag, false);

/** Whether the home menu shows Glimra. */
export const isGlimraUnlocked = (): Promise<boolean> => glimraInMenu.get();

/** Rejects when the choice can't be stored. */
export const setGlimraUnlocked = (shown: boolean): Promise<void> => glimraInMenu.set(shown);
