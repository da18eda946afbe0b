declare global {
  /** Nothing until somebody has told: pages in frames and workers can't ask, so the app tells them. */
  var speaksFrench: boolean | undefined;
}

export let isFrench: boolean;
/** For the platform's own names of weekdays and months, and its way to write figures. */
export let dateLocale: 'fr-FR' | 'en-GB';

settle(globalThis.speaksFrench ?? false);

/** Sets the language of all texts; the app does so before it shows any. */
export function speakFrench(french: boolean): void {
  globalThis.speaksFrench = french;
  settle(french);
}

/** Speaks as the first locale that a source gives, and answers it. */
export function speakFor([resolved, reported]: readonly (string | null | undefined)[]): string {
  const locale = resolved || (reported ?? 'en');
  speakFrench(locale.toLowerCase().startsWith('fr'));
  return locale;
}

function settle(french: boolean) {
  isFrench = french;
  dateLocale = french ? 'fr-FR' : 'en-GB';
}

/** French has blanks before some marks; no line may end there. Every French text goes through this on its way out. */
export const unbroken = (french: string): string => french.replace(/ (?=[:;!?»%])|(?<=«) /g, '\u00a0');

/** For a text that only one place shows. */
export const either = (english: string, french: string): string => (isFrench ? unbroken(french) : english);

/** "Label: text", with the blank that French has before a colon. */
export const labelled = (label: string, text: string): string =>
  either(`${label}: ${text}`, `${label} : ${text}`);
