export interface MtpFile {
  handle: number;
  name: string;
}

/** A Garmin watch over MTP. */
export interface GarminMtpModule {
  /** Up to `limit` activity files, newest first. Fails with the code "MTP_NOT_FOUND" without a watch. */
  list(limit: number): Promise<MtpFile[]>;
  /** Answers the path of a copy in the caches folder. */
  copy(handle: number, name: string): Promise<string>;
  close(): Promise<void>;
}
