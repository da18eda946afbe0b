import { concat, le16, le32 } from '../../base/bytes.ts';
import { latinField } from './byteParts.ts';

const POINTS_AT = 2432;
const METRES_PER_DEGREE = (6367000 * Math.PI) / 180;

interface Place {
  latitude: number;
  longitude: number;
}

/**
 * The route memory of a first-generation watch with one route. Its points are in metres from the middle of the route.
 */
export function encodeLegacyRoute(name: string, points: readonly Place[], lengthM: number): Uint8Array {
  const middle = (key: keyof Place) => {
    const values = points.map((point) => Math.round(point[key] * 1e7));
    const [low, high] = [Math.min(...values), Math.max(...values)];
    return high - Math.floor((high - low) / 2);
  };
  const [latitude, longitude] = [middle('latitude'), middle('longitude')];
  const east = METRES_PER_DEGREE * Math.cos((latitude / 1e7 / 180) * Math.PI);
  const offsets = points.map((point) => ({
    x: Math.trunc((point.longitude - longitude / 1e7) * east),
    y: Math.trunc((point.latitude - latitude / 1e7) * METRES_PER_DEGREE),
  }));
  const record = concat(
    latinField(name, 16, 15),
    le32(0),
    le16(points.length),
    le32(lengthM),
    le32(latitude),
    le32(longitude),
    le32(Math.max(0, ...offsets.map(({ x }) => x))),
    le32(Math.max(0, ...offsets.map(({ y }) => y))),
    le16(65535),
    le16(65535),
    le16(0),
  );
  const packed = concat(...offsets.map(({ x, y }) => [...le32(x), ...le32(y)]));
  const image = new Uint8Array(POINTS_AT + packed.length);
  image.set([
    ...le16(12296),
    0,
    1,
    ...le16(1),
    0,
    0,
    ...le32(points.length),
    ...le16(checksum(concat(record, packed))),
  ]);
  image.set(record, 32);
  image.set(packed, POINTS_AT);
  return image;
}

/** CRC-16 with the polynomial 0x1021 and the initial value 0xFFFF, highest bit first. */
function checksum(bytes: Uint8Array): number {
  let crc = 0xffff;
  for (const byte of bytes) {
    crc ^= byte << 8;
    for (let bit = 0; bit < 8; bit++) crc = (crc & 0x8000 ? (crc << 1) ^ 0x1021 : crc << 1) & 0xffff;
  }
  return crc;
}
