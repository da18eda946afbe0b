/** What every planner operation answers with: its result, or why there is none. */
export type Outcome<Result> = ({ ok: true } & Result) | Refusal;

export interface Refusal {
  ok: false;
  error: string;
}

export const refusal = (error: string): Refusal => ({ ok: false, error });

/** The answer to a failure: its own message. */
export const refusalOf = (error: unknown): Refusal =>
  refusal(error instanceof Error ? error.message : String(error));

/** Whatever is thrown on the way becomes the answer's error. */
export function attempt<Result>(work: () => Outcome<Result>): Outcome<Result> {
  try {
    return work();
  } catch (error) {
    return refusalOf(error);
  }
}
