/** A watch app as the compiler site gives it. */
export interface CompiledApp {
  binary: Uint8Array;
  /** The watch's id of the sport that it is made for. */
  activityId: number;
  name: string;
}
