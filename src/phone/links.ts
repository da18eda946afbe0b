export interface Links {
  /** The link that launched the app, or none. It is not delivered again to `onLink`. */
  launchLink(): Promise<string | null>;
  /** Links that arrive while the app runs; the answer ends the subscription. */
  onLink(listener: (link: string) => void): () => void;
  /** Where an outside sign-in page sends the user back, to arrive here as "brennvik://oauth/<name>?…". */
  signInReturn(name: string): string;
  /** Opens an outside address in the phone's browser. */
  open(address: string): Promise<void>;
}
