/** The few parts of the protocol-buffers format that the C406's files use. */

const [VARINT, BYTES] = [0, 2];

/** Seven bits per byte, the lowest first. */
export function varint(value: number): number[] {
  if (value < 0) throw new Error('negative int32 varints are not used by the C406 formats');
  const bytes: number[] = [];
  let rest = value;
  // Lengths may exceed 32 bits, which bit operators would cut off.
  for (; rest >= 128; rest = Math.floor(rest / 128)) bytes.push((rest % 128) + 128);
  bytes.push(rest);
  return bytes;
}

export const pbInt32 = (field: number, value: number): number[] => [
  ...varint(field * 8 + VARINT),
  ...varint(Math.trunc(value)),
];

export function pbSint32(field: number, value: number): number[] {
  const whole = Math.trunc(value) | 0;
  return [...varint(field * 8 + VARINT), ...varint(((whole << 1) ^ (whole >> 31)) >>> 0)];
}

export const pbMsg = (field: number, content: readonly number[]): number[] => [
  ...varint(field * 8 + BYTES),
  ...varint(content.length),
  ...content,
];
