/** The phone's own file dialogs. Paths are plain texts of `Files`. */
export interface FileDialogs {
  /**
   * Lets the user pick a file, and returns the path of a private copy in the caches folder. If the user cancels, it
   * rejects with the code and message "GPX_PICK_CANCELLED".
   */
  pickFile(): Promise<string>;
  /** Returns the picked file itself, however large, without a copy. Cancelling rejects as with `pickFile`. */
  openFile(): Promise<Blob>;
  /**
   * Saves a copy to the phone's Downloads and replaces a file with the same name. Where the user is asked, cancelling
   * rejects with the code "SAVE_AS_CANCELLED".
   */
  saveToDownloads(path: string, fileName: string, mimeType: string): Promise<void>;
  /** Returns true when a copy was saved. Cancelling rejects with the code "SAVE_AS_CANCELLED". */
  saveFileAs(path: string, suggestedName: string, mimeType: string): Promise<boolean>;
  /**
   * Asks where to save, then takes the content in pieces, because it may be larger than the memory. The file appears
   * complete or not at all. Cancelling rejects as with `saveFileAs`.
   */
  saveInPieces(suggestedName: string, pieces: AsyncIterable<Uint8Array<ArrayBuffer>>): Promise<void>;
  /**
   * Opens the share sheet. Where there is none, it saves a copy, unless `isSaved` says that the user already has one.
   */
  shareFile(path: string, mimeType: string, isSaved?: boolean): Promise<void>;
  /** Opens the share sheet with a text. Where there is none, it saves the text as a file named after the title. */
  shareText(title: string, text: string): Promise<void>;
}
