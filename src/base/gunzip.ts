const isGzip = (bytes: Uint8Array): boolean => bytes[0] === 0x1f && bytes[1] === 0x8b;

/**
 * Unpacks files that services send as gzip without a header that says so. Returns all others unchanged, and damaged
 * ones too.
 */
export async function unpacked(bytes: Uint8Array): Promise<Uint8Array> {
  if (!isGzip(bytes)) return bytes;
  const stream = new Response(new Uint8Array(bytes)).body!.pipeThrough(new DecompressionStream('gzip'));
  return new Response(stream).arrayBuffer().then(
    (buffer) => new Uint8Array(buffer),
    () => bytes,
  );
}
