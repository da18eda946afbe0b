export type ColorScheme = 'light' | 'dark';

/** What the phone knows about its settings and its network. */
export interface Surroundings {
  /** The two sources of the device's language, in order of preference. Either may be missing. */
  locales(): (string | null | undefined)[];
  colorScheme(): ColorScheme | null;
  onColorScheme(listener: (scheme: ColorScheme | null) => void): () => void;
  /** Calls the listener each time the network comes back. */
  onOnline(listener: () => void): () => void;
}
