import type { Page } from '@playwright/test';

interface Drawn {
  /** From the tap to the frame that shows it. */
  drawnMs: number;
  /** The longest that the picture stood still meanwhile. */
  stillMs: number;
}

/**
 * Counted inside the page, from its next tap on. Ask before you tap. With `whole`, the picture is watched until that is there,
 * too. Both are selectors.
 */
export const tapToDrawn = (page: Page, drawn: string, whole = drawn): Promise<Drawn> =>
  page.evaluate(
    ({ drawn, whole }) =>
      new Promise<Drawn>((resolve) => {
        const seen = { drawnMs: 0, stillMs: 0 };
        const watchSince = (tappedAt: number) => {
          let last = tappedAt;
          const look = (now: number) => {
            seen.stillMs = Math.max(seen.stillMs, now - last);
            last = now;
            if (!seen.drawnMs && document.querySelector(drawn)) seen.drawnMs = now - tappedAt;
            if (seen.drawnMs && document.querySelector(whole)) resolve(seen);
            else requestAnimationFrame(look);
          };
          requestAnimationFrame(look);
        };
        addEventListener('pointerdown', ({ timeStamp }) => watchSince(timeStamp), { once: true });
      }),
    { drawn, whole },
  );
