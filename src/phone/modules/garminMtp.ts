export interface MtpFile {
  handle: number;
  name: string;
}

/** A Garmin watch over MTP. */
export interface GarminMtpModule {
  /** Up to `limit` activity files, newest first. Without a watch, it fails with the code "MTP_NOT_FOUND". */
  list(limit: number): Promise<MtpFile[]>;
  /** Returns the path of a copy in the caches folder. */
  copy(handle: number, name: string): Promise<string>;
  close(): Promise<void>;
}
