/** The first bytes of each image format that map services send. "?" stands for any byte. */
const HEADS = ['\x89PNG', '\xff\xd8\xff', 'GIF8', 'RIFF????WEBP'];

/** The number of bytes needed to recognise a picture. */
export const PICTURE_HEAD = 12;

export function isPicture(bytes: Uint8Array): boolean {
  const begins = String.fromCharCode(...bytes.subarray(0, PICTURE_HEAD));
  return HEADS.some((head) => [...head].every((letter, at) => letter === '?' || letter === begins[at]));
}
