const FIRST_PAUSE_MS = 50;
const LONGEST_PAUSE_MS = 500;
const REPORT_AFTER_MS = 3000;
/** An attempt that hasn't answered may still be working. */
export const NO_ANSWER_MS = 10_000;

/**
 * Repeats an attempt until it works. If that takes long, `report` is called with the last failure, and with null once
 * the attempt works. With `answerMs`, an attempt that neither works nor fails within that time is reported too.
 */
export async function untilItWorks<T>(
  attempt: () => Promise<T>,
  report: (failure: unknown) => void,
  answerMs?: number,
): Promise<T> {
  const began = Date.now();
  let isReported = false;
  const reportOnce = (failure: unknown) => {
    if (!isReported) report(failure);
    isReported = true;
  };
  const answerLimit = answerMs && setTimeout(() => reportOnce(new Error('No answer')), answerMs);
  for (let pause = FIRST_PAUSE_MS; ; pause = Math.min(pause * 2, LONGEST_PAUSE_MS)) {
    try {
      const result = await attempt();
      clearTimeout(answerLimit);
      if (isReported) report(null);
      return result;
    } catch (failure) {
      if (Date.now() - began > REPORT_AFTER_MS) reportOnce(failure);
    }
    await new Promise((resolve) => setTimeout(resolve, pause));
  }
}
