export interface BrytonUsbState {
  plugged: boolean;
  /** Whether the user lets the app use it. */
  granted: boolean;
}

/**
 * The files of a Bryton Aero 60. Paths start at its root and are separated by "/". File contents are passed as base64.
 */
export interface BrytonUsbModule {
  detect(): Promise<BrytonUsbState>;
  connect(): Promise<{ name: string }>;
  disconnect(): Promise<void>;
  /** Names of files and folders. */
  listDir(path: string): Promise<string[]>;
  readFile(path: string): Promise<string>;
  writeFile(path: string, base64: string): Promise<void>;
  removeFile(path: string): Promise<void>;
}
