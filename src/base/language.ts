declare global {
  /** Set for the pages in frames, which can't ask for the language. */
  var speaksFrench: boolean | undefined;
}

/** The language of all texts; the app settles it before it shows any. */
export function speakFrench(isFrench: boolean): void {
  globalThis.speaksFrench = isFrench;
}

/** For a text that only one place shows. */
export const either = (english: string, french: string): string =>
  globalThis.speaksFrench ? french : english;
