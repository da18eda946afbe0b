/** A Polar band that records a night on its own. Texts of failures hold "NO_RECORDING", "NOT_READY" or "CONNECT". */
export interface PolarSleepModule {
  /** The bands in reach. */
  search(): Promise<FoundBand[]>;
  /** Begins the recording; answers the kinds of measurement that run. */
  arm(deviceId: string): Promise<{ types: string[] }>;
  status(deviceId: string): Promise<{ recording: boolean; types: string[] }>;
  /** The latest recording; with `stop`, the band no longer records afterwards. */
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

/** Samples in the order of time, each a list of numbers. */
export type SampleRows = readonly (readonly number[])[];

/** The same one after the other in one block: a night has 1.6 million, too many for as many lists. */
export interface PackedSamples {
  values: Int32Array | Float64Array;
  /** How many numbers make a sample. */
  width: number;
}

/** A night of pulses as the band saw them, with its movements. */
export interface PpgRecording {
  /** One number for each light. */
  ppg?: SampleRows | PackedSamples;
  ppg_hz?: number;
  /** x, y and z in thousandths of g. */
  acc?: SampleRows | PackedSamples;
  acc_hz?: number;
  start_time?: string;
}
