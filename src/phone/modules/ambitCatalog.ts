/**
 * The phone's part in the watch-app catalogue: importing it, picking the user's own files, and the clipboard.
 * Cancelling rejects with the code and message "CANCELLED".
 */
export interface AmbitCatalogModule {
  hasCatalog(): Promise<boolean>;
  /** Lets the user pick the catalogue, and returns the number of apps in it. */
  importIndex(): Promise<{ count: number }>;
  /** The path of the imported list of apps: JSON with `entries`. */
  catalogPath(): Promise<string>;
  /** The path of the file with their programs, one after the other. */
  binPath(): Promise<string>;
  /** Lets the user pick a file, and returns it as base64. */
  pickFile(): Promise<{ base64: string }>;
  /** Returns false if the text did not reach the clipboard. */
  copyText(text: string): Promise<boolean>;
}
