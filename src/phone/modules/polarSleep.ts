/** A Polar band that records a night on its own. Error messages contain "NO_RECORDING", "NOT_READY" or "CONNECT". */
export interface PolarSleepModule {
  /** Finds the bands in range. */
  search(): Promise<FoundBand[]>;
  /** Starts the recording, and returns the kinds of measurement that are running. */
  arm(deviceId: string): Promise<{ types: string[] }>;
  status(deviceId: string): Promise<{ recording: boolean; types: string[] }>;
  /** Returns the latest recording. With `stop`, the band then stops recording. */
  fetchLatest(deviceId: string, stop: boolean): Promise<PpgRecording>;
  stop(deviceId: string): Promise<void>;
}

export interface FoundBand {
  deviceId: string;
  /** May be empty. */
  name: string;
  /** dBm */
  rssi: number;
}

/** Samples in order of time, each a list of numbers. */
export type SampleRows = readonly (readonly number[])[];

/** The same samples in one block. A night has 1.6 million, too many for separate lists. */
export interface PackedSamples {
  values: Int32Array | Float64Array;
  /** The count of numbers in each sample. */
  width: number;
}

/** A night's pulse signal as the band recorded it, with movements. */
export interface PpgRecording {
  /** One number for each of the sensor's lights. */
  ppg?: SampleRows | PackedSamples;
  ppg_hz?: number;
  /** x, y and z in thousandths of g. */
  acc?: SampleRows | PackedSamples;
  acc_hz?: number;
  start_time?: string;
}
