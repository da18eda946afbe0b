import type { Page } from '@playwright/test';

interface Drawn {
  /** The time from the tap to the frame that shows the element. */
  drawnMs: number;
  /** The longest freeze of the screen during that time. */
  stillMs: number;
}

/**
 * Measures inside the page, from its next tap until `drawn` matches an element. Call it before the tap. If `whole` is
 * given, the screen is watched for freezes until that selector matches too.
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
