declare global {
  /** Undefined until it is set. Pages in frames and workers can't find out the language, so the app sets it there. */
  var speaksFrench: boolean | undefined;
}

export let isFrench: boolean;
/** For the platform's names of weekdays and months, and its number format. */
export let dateLocale: 'fr-FR' | 'en-GB';

settle(globalThis.speaksFrench ?? false);

/** Sets the language of all texts; the app does so before it shows any. */
export function speakFrench(french: boolean): void {
  globalThis.speaksFrench = french;
  settle(french);
}

/** Sets the language to the first locale that is given, and returns that locale. */
export function speakFor([resolved, reported]: readonly (string | null | undefined)[]): string {
  const locale = resolved || (reported ?? 'en');
  speakFrench(locale.toLowerCase().startsWith('fr'));
  return locale;
}

function settle(french: boolean) {
  isFrench = french;
  dateLocale = french ? 'fr-FR' : 'en-GB';
}

/**
 * French has spaces before some punctuation marks, where no line may break. Every French text passes through here
 * before it is shown.
 */
export const unbroken = (french: string): string => french.replace(/ (?=[:;!?»%])|(?<=«) /g, '\u00a0');

/** Chooses the text in the reader's language. For texts that only one place shows. */
export const either = (english: string, french: string): string => (isFrench ? unbroken(french) : english);

/** "Label: text", with the space that French has before a colon. */
export const labelled = (label: string, text: string): string =>
  either(`${label}: ${text}`, `${label} : ${text}`);
