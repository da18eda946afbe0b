import { joined, latinField, u16, u32 } from './byteParts.ts';

const POINTS_AT = 2432;
const METRES_PER_DEGREE = (6367000 * Math.PI) / 180;

interface Place {
  latitude: number;
  longitude: number;
}

/** First generation: the route memory with one route, its points as metres from the route's middle. */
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
  const record = joined(
    latinField(name, 16, 15),
    u32(0),
    u16(points.length),
    u32(lengthM),
    u32(latitude),
    u32(longitude),
    u32(Math.max(0, ...offsets.map(({ x }) => x))),
    u32(Math.max(0, ...offsets.map(({ y }) => y))),
    u16(65535),
    u16(65535),
    u16(0),
  );
  const packed = joined(...offsets.map(({ x, y }) => [...u32(x), ...u32(y)]));
  const image = new Uint8Array(POINTS_AT + packed.length);
  image.set([
    ...u16(12296),
    0,
    1,
    ...u16(1),
    0,
    0,
    ...u32(points.length),
    ...u16(checksum(joined(record, packed))),
  ]);
  image.set(record, 32);
  image.set(packed, POINTS_AT);
  return image;
}

/** CRC-16 with the polynomial 0x1021, from 0xFFFF on, highest bit first. */
function checksum(bytes: Uint8Array): number {
  let crc = 0xffff;
  for (const byte of bytes) {
    crc ^= byte << 8;
    for (let bit = 0; bit < 8; bit++) crc = (crc & 0x8000 ? (crc << 1) ^ 0x1021 : crc << 1) & 0xffff;
  }
  return crc;
}
