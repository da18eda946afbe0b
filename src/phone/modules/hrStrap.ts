export interface StrapMeasurement {
  /** From beat to beat, in their order; missing for a strap that tells a heart rate alone. */
  rrMs?: number[];
  /** The strap's Bluetooth address. */
  mac: string;
  name: string;
}

/** A heart-rate strap over Bluetooth. */
export interface HrStrapModule {
  /** Resolves when the time is over. Without a device, it takes a strap that it finds. */
  measure(seconds: number, device: string | null): Promise<StrapMeasurement>;
}
