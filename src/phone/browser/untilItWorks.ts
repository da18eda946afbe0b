const FIRST_PAUSE_MS = 50;
const LONGEST_PAUSE_MS = 500;
const TELL_AFTER_MS = 3000;
/** What gives no answer at all may still be at work. */
export const NO_ANSWER_MS = 10_000;

/**
 * Tries again and again, and tells the last failure when that takes long; null once it is over. `answerMs`: after that
 * time an attempt that neither works nor fails is told too.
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
