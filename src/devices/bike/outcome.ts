/** What came of something that the user started; a failure is told in another tone. */
export interface Outcome {
  text: string;
  isFailure?: boolean;
}
