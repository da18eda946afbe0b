/** The browser's own text size, unless somebody has changed it. */
export const USUAL_PX = 16;

/** How much larger than usual the reader's text is. */
export const textScale = (): number =>
  (Number.parseFloat(getComputedStyle(document.documentElement).fontSize) || USUAL_PX) / USUAL_PX;
