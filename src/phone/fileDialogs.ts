/** The phone's own file dialogs. Paths are plain texts of `Files`. */
export interface FileDialogs {
  /**
   * Lets the user pick a file and answers the path of a private copy in the caches folder.
   * A cancel rejects with the code and message "GPX_PICK_CANCELLED".
   */
  pickFile(): Promise<string>;
  /** The picked file where it lies, of whatever size. A cancel rejects as with `pickFile`. */
  openFile(): Promise<Blob>;
  /**
   * Puts a copy into the phone's Downloads, replacing one of that name. Where the user has a say in it, a cancel rejects
   * with the code "SAVE_AS_CANCELLED".
   */
  saveToDownloads(path: string, fileName: string, mimeType: string): Promise<void>;
  /** True when a copy was saved; a cancel rejects with the code "SAVE_AS_CANCELLED". */
  saveFileAs(path: string, suggestedName: string, mimeType: string): Promise<boolean>;
  /**
   * Asks where to, and then takes the content piece by piece: it may be larger than the memory. The file appears whole
   * or not at all. A cancel rejects as with `saveFileAs`.
   */
  saveInPieces(suggestedName: string, pieces: AsyncIterable<Uint8Array<ArrayBuffer>>): Promise<void>;
  /** Opens the share sheet. Where there is none it saves a copy, unless the user has one by now. */
  shareFile(path: string, mimeType: string, isSaved?: boolean): Promise<void>;
  /** Opens the share sheet with a text. Where there is none it saves the text as a file named after the title. */
  shareText(title: string, text: string): Promise<void>;
}
