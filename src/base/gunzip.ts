const isGzip = (bytes: Uint8Array): boolean => bytes[0] === 0x1f && bytes[1] === 0x8b;

/** Services pack files without a header that says so. What isn't packed, or can't be unpacked, stays as it is. */
export async function unpacked(bytes: Uint8Array): Promise<Uint8Array> {
  if (!isGzip(bytes)) return bytes;
  const stream = new Response(new Uint8Array(bytes)).body!.pipeThrough(new DecompressionStream('gzip'));
  return new Response(stream).arrayBuffer().then(
    (buffer) => new Uint8Array(buffer),
    () => bytes,
  );
}
