export interface StrapMeasurement {
  /** The times between beats, in order. Missing for a strap that reports only a heart rate. */
  rrMs?: number[];
  /** The strap's Bluetooth address. */
  mac: string;
  name: string;
}

/** A heart-rate strap over Bluetooth. */
export interface HrStrapModule {
  /** Resolves when the time is up. If `device` is null, it uses any strap that it finds. */
  measure(seconds: number, device: string | null): Promise<StrapMeasurement>;
}
