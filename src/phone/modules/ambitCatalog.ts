/**
 * The phone's side of the watch-app catalogue: its import, the user's own files and the clipboard. What the user cancels
 * rejects with the code and message "CANCELLED".
 */
export interface AmbitCatalogModule {
  hasCatalog(): Promise<boolean>;
  /** Lets the user pick the catalogue, and answers how many apps are in it. */
  importIndex(): Promise<{ count: number }>;
  /** Where the imported list of apps lies: JSON with `entries`. */
  catalogPath(): Promise<string>;
  /** Where their programs lie, one after the other. */
  binPath(): Promise<string>;
  /** A file that the user picks, as base64 text. */
  pickFile(): Promise<{ base64: string }>;
  /** False when the text did not reach the clipboard. */
  copyText(text: string): Promise<boolean>;
}
