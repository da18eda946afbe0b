/** How each kind of picture that map services send begins; any byte may stand at a "?". */
const HEADS = ['\x89PNG', '\xff\xd8\xff', 'GIF8', 'RIFF????WEBP'];

/** How many bytes tell it. */
export const PICTURE_HEAD = 12;

export function isPicture(bytes: Uint8Array): boolean {
  const begins = String.fromCharCode(...bytes.subarray(0, PICTURE_HEAD));
  return HEADS.some((head) => [...head].every((letter, at) => letter === '?' || letter === begins[at]));
}
