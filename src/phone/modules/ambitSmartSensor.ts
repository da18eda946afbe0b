/** What a search for the belt gives. */
export interface SmartSensorInfo {
  found: boolean;
  /** Percent; below 0 when not read. */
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
  /** The phone no longer knows the belt. */
  forget(): Promise<void>;
}
