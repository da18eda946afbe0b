/** Browsers pack and unpack gzip and verify its checksum. A ZIP archive has the same data without its head and tail. */

type Bytes = Uint8Array<ArrayBuffer>;

/** The head that browsers write, without a name or a time. */
const HEAD = Uint8Array.of(0x1f, 0x8b, 8, 0, 0, 0, 0, 0, 0, 255);
/** Checksum and size. */
const TAIL_LENGTH = 8;

export interface Packed {
  deflated: Bytes;
  crc: number;
  /** Unpacked. */
  size: number;
}

export async function deflate(bytes: Bytes): Promise<Packed> {
  const packed = through(bytes, new CompressionStream('gzip'));
  const gzip = new Uint8Array(await new Response(packed).arrayBuffer());
  const tail = new DataView(gzip.buffer, gzip.length - TAIL_LENGTH);
  return {
    deflated: gzip.subarray(HEAD.length, -TAIL_LENGTH),
    crc: tail.getUint32(0, true),
    size: tail.getUint32(4, true),
  };
}

/** Rejects if the bytes are damaged or unpack to more than `size`. */
export async function inflate({ deflated, crc, size }: Packed): Promise<Bytes> {
  const gzip = new Uint8Array(HEAD.length + deflated.length + TAIL_LENGTH);
  gzip.set(HEAD);
  gzip.set(deflated, HEAD.length);
  const tail = new DataView(gzip.buffer, gzip.length - TAIL_LENGTH);
  tail.setUint32(0, crc, true);
  tail.setUint32(4, size, true);
  const reader = through(gzip, new DecompressionStream('gzip')).getReader();
  const bytes = new Uint8Array(size);
  for (let at = 0; ; ) {
    const { value } = await reader.read();
    if (!value) return bytes;
    bytes.set(value, at);
    at += value.length;
  }
}

/** Faster than through a Blob, which lives in another process. */
const through = (bytes: Bytes, transform: CompressionStream | DecompressionStream) =>
  new Response(bytes).body!.pipeThrough(transform);
