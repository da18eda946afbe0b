/** The outcome of something that the user started. A failure is shown in a different tone. */
export interface Outcome {
  text: string;
  isFailure?: boolean;
}
