/** What every planner operation returns: its result, or why there is none. */
export type Outcome<Result> = ({ ok: true } & Result) | Refusal;

export interface Refusal {
  ok: false;
  error: string;
}

export const refusal = (error: string): Refusal => ({ ok: false, error });

/** Turns an error into a refusal with its message. */
export const refusalOf = (error: unknown): Refusal =>
  refusal(error instanceof Error ? error.message : String(error));

/** Turns whatever `work` throws into a refusal. */
export function attempt<Result>(work: () => Outcome<Result>): Outcome<Result> {
  try {
    return work();
  } catch (error) {
    return refusalOf(error);
  }
}
