export interface Links {
  /** The link that launched the app, or null. `onLink` doesn't report it again. */
  launchLink(): Promise<string | null>;
  /** Reports links that arrive while the app runs. The returned function ends the subscription. */
  onLink(listener: (link: string) => void): () => void;
  /**
   * The address to which an outside sign-in page sends the user back. The return then arrives here as the link
   * "brennvik://oauth/<name>?…".
   */
  signInReturn(name: string): string;
  /** Opens an outside address in the phone's browser. */
  open(address: string): Promise<void>;
}
