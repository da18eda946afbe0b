export type ColorScheme = 'light' | 'dark';

/** What the phone tells about itself. */
export interface Surroundings {
  /** The two sources of the device's language, in order; either may be missing. */
  locales(): (string | null | undefined)[];
  colorScheme(): ColorScheme | null;
  onColorScheme(listener: (scheme: ColorScheme | null) => void): () => void;
  /** Hears each time when a network has come back. */
  onOnline(listener: () => void): () => void;
}
