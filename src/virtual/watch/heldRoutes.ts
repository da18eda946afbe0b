import { u16 } from '../../base/bytes.ts';
import type { DeskRoute } from '../deskContents.ts';
import { LEGACY_ROUTES, ROUTES } from './models.ts';
import { countPois } from './poiList.ts';
import type { VirtualWatch } from './virtualWatch.ts';

/** How a generation stores its routes: a table, followed by all points in metres from a place on the route. */
interface Layout {
  magic: number;
  recordSize: number;
  pointsAt: number;
  pointSize: number;
}

const LATER: Layout = { magic: 13324, recordSize: 52, pointsAt: 2632, pointSize: 12 };
const FIRST: Layout = { magic: 12296, recordSize: 48, pointsAt: 2432, pointSize: 8 };
const DEGREE_M = 111_200;

/** Reads the routes in the watch's memory as the watch itself does. */
export function heldRoutes({ model, memory }: VirtualWatch): DeskRoute[] {
  const isFirst = model.generation === 'first';
  const region = isFirst ? LEGACY_ROUTES : ROUTES;
  const { magic, recordSize, pointsAt, pointSize } = isFirst ? FIRST : LATER;
  const bytes = memory.read(region.base, region.size);
  if (u16(bytes, 0) !== magic) return [];
  const view = new DataView(bytes.buffer);
  return Array.from({ length: u16(bytes, 4) }, (_, index) => {
    const at = 32 + recordSize * index;
    const [lat, lon] = [view.getInt32(at + 26, true) / 1e7, view.getInt32(at + 30, true) / 1e7];
    const eastM = DEGREE_M * Math.cos((lat * Math.PI) / 180);
    const line = Array.from({ length: u16(bytes, at + 20) }, (_, point) => {
      const pointAt = pointsAt + pointSize * (view.getUint32(at + 16, true) + point);
      return {
        lat: lat + view.getInt32(pointAt + 4, true) / DEGREE_M,
        lon: lon + view.getInt32(pointAt, true) / eastM,
      };
    });
    const name = bytes.subarray(at, at + 16);
    return {
      kind: 'route',
      title: new TextDecoder(isFirst ? 'latin1' : 'utf-8').decode(name).replace(/\0.*$/s, ''),
      line,
    };
  });
}

export const placeCount = ({ model, pois, waypoints }: VirtualWatch): number =>
  model.generation === 'first' ? waypoints.length / 48 : (countPois(pois) ?? 0);
