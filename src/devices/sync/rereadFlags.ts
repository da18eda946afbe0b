import { perPhone } from '../../phone/phone.ts';
import { flag, preference, wholeNumber } from '../../phone/preferences.ts';

/** Two requests to read every log again. One survives a restart, the other lasts only while the app runs. */

const GENERATION = 1;
const pending = preference('fit_reimport_pending', flag, false);
const generationDone = preference('fit_reimport_generation_done', wholeNumber, 0);

/** Logs stored by earlier versions have no FIT copies: the next sync fetches them once. */
export async function initFitReimport(): Promise<void> {
  if ((await generationDone.get()) < GENERATION) await pending.keep(true);
}

export const isFitReimportPending = pending.get;

export async function markFitReimportDone(): Promise<void> {
  await generationDone.keep(GENERATION);
  await pending.clear().catch(() => {});
}

const requests = perPhone(() => ({ isSmlWanted: false }));
/** Nothing in the app calls this yet. */
export const requestSmlRegen = (): void => {
  requests().isSmlWanted = true;
};
export const smlRegenPending = (): boolean => requests().isSmlWanted;
export const clearSmlRegen = (): void => {
  requests().isSmlWanted = false;
};
