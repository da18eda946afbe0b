/** The result of a search for the belt. */
export interface SmartSensorInfo {
  found: boolean;
  /** Percent; below 0 if it wasn't read. */
  batteryPercent?: number | null;
  /** Beats per minute; below 0 without a reading. */
  heartRateBpm?: number | null;
  manufacturer?: string | null;
  model?: string | null;
  serial?: string | null;
  fwRevision?: string | null;
  hwRevision?: string | null;
  swRevision?: string | null;
}

/** The watch maker's heart-rate belt over Bluetooth. */
export interface AmbitSmartSensorModule {
  scan(): Promise<SmartSensorInfo>;
  /** Makes the phone forget the belt. */
  forget(): Promise<void>;
}
