/** Temperature bands. Each ends just below its limit. */
export const TEMP_BUCKETS = [
  { key: 'freezing', label: '< 0 °C', below: 0, color: '#4575b4' },
  { key: 'cold', label: '0–5 °C', below: 5, color: '#74add1' },
  { key: 'cool', label: '5–10 °C', below: 10, color: '#abd9e9' },
  { key: 'mild', label: '10–15 °C', below: 15, color: '#fee090' },
  { key: 'warm', label: '15–20 °C', below: 20, color: '#fdae61' },
  { key: 'hot', label: '20–25 °C', below: 25, color: '#f46d43' },
  { key: 'scorching', label: '≥ 25 °C', below: Number.POSITIVE_INFINITY, color: '#d73027' },
] as const;

/**
 * The rows are `as const`, so this is a union of the seven literal rows and not a general shape.
 */
export type TempBucket = (typeof TEMP_BUCKETS)[number];

/**
 * Takes the first row whose limit lies above the value, so the rows must stay in ascending order:
 * 5 °C is 'cool', not 'cold'. NaN and positive infinity are below no limit and get the last row.
 */
export const tempBucket = (celsius: number): TempBucket =>
  TEMP_BUCKETS.find(({ below }) => celsius < below) ?? TEMP_BUCKETS[6];
