const FIRST_PAUSE_MS = 50;
const LONGEST_PAUSE_MS = 500;
const TELL_AFTER_MS = 3000;
/** An attempt that hasn't answered may still be working. */
export const NO_ANSWER_MS = 10_000;

/**
 * Repeats an attempt until it works. If that takes long, `tell` gets the last failure, and null when it is over. With
 * `answerMs`, an attempt that neither works nor fails within that time is reported too.
 */
export async function untilItWorks<T>(
  attempt: () => Promise<T>,
  tell: (failure: unknown) => void,
  answerMs?: number,
): Promise<T> {
  const began = Date.now();
  let isTold = false;
  const tellOnce = (failure: unknown) => {
    if (!isTold) tell(failure);
    isTold = true;
  };
  const answerLimit = answerMs && setTimeout(() => tellOnce(new Error('No answer')), answerMs);
  for (let pause = FIRST_PAUSE_MS; ; pause = Math.min(pause * 2, LONGEST_PAUSE_MS)) {
    try {
      const result = await attempt();
      clearTimeout(answerLimit);
      if (isTold) tell(null);
      return result;
    } catch (failure) {
      if (Date.now() - began > TELL_AFTER_MS) tellOnce(failure);
    }
    await new Promise((resolve) => setTimeout(resolve, pause));
  }
}
