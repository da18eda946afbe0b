import { concat, le32 } from '../../base/bytes.ts';
import { textZ } from './byteParts.ts';
import type { WatchModel } from './models.ts';

/** The watch's own list of its regions: name, checksum text, base and size. */
export function encodeMemoryMap({ regions }: WatchModel): Uint8Array {
  return concat(
    ...Object.entries(regions).map(([name, { base, size }], i) =>
      concat(textZ(name), textZ(`#${(i + 1) * 7919}`), le32(base), le32(size)),
    ),
  );
}

/** The name of the region that contains the whole range. */
export const regionAround = (model: WatchModel, address: number, length: number): string | undefined =>
  Object.entries(model.regions).find(
    ([, { base, size }]) => address >= base && address + length <= base + size,
  )?.[0];
