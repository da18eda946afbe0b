/** The company ID under which the scale advertises itself over Bluetooth. Nothing in the app calls this yet. */
export const SCALE_COMPANY_ID = 0x06d0;

export interface ScaleReading {
  /** "A4:C1:38:0F:2E:9B" */
  address: string;
  weightKg: number;
  /** Only final readings have it, and only when the person stood on the scale barefoot. */
  impedanceOhm: number | null;
  /** Whether the display has locked the weight. */
  final: boolean;
}

/** Reads one advertisement. Returns null when it isn't from a scale. */
export function decodeScale(hex: string): ScaleReading | null {
  if (!/^01[\da-f]{38}$/i.test(hex)) return null;
  const bytes = Array.from({ length: 20 }, (_, i) => hex.slice(2 * i, 2 * i + 2).toUpperCase());
  const number = (from: number, to: number) => Number.parseInt(bytes.slice(from, to).reverse().join(''), 16);
  const final = number(15, 16) === 1;
  return {
    address: bytes.slice(1, 7).reverse().join(':'),
    weightKg: number(10, 13) / 1000,
    impedanceOhm: (final && number(13, 15)) || null,
    final,
  };
}
