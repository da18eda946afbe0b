const FIRST_PAUSE_MS = 50;
const LONGEST_PAUSE_MS = 500;
const TELL_AFTER_MS = 3000;

/** Tries again and again, and tells the last failure when that takes long; null once it is over. */
export async function untilItWorks<T>(
  attempt: () => Promise<T>,
  tell: (failure: unknown) => void,
): Promise<T> {
  const began = Date.now();
  let isTold = false;
  for (let pause = FIRST_PAUSE_MS; ; pause = Math.min(pause * 2, LONGEST_PAUSE_MS)) {
    try {
      const result = await attempt();
      if (isTold) tell(null);
      return result;
    } catch (failure) {
      if (!isTold && Date.now() - began > TELL_AFTER_MS) {
        isTold = true;
        tell(failure);
      }
    }
    await new Promise((resolve) => setTimeout(resolve, pause));
  }
}
