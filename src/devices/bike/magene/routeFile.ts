import { concat, le16, le32 } from '../../../base/bytes.ts';
import { wholeNumber } from '../../../base/figures.ts';
import { lengthM, type Place } from '../../../base/geodesy.ts';
import { fitCrc } from '../../../library/formats/fitBytes.ts';
import { decimate, edgesOf, parseGpxPoints, tooShortText } from '../routePoints.ts';
import { withMagene } from './device.ts';
import { type MageneTransferResult, packets, sendFile, stamp } from './fileTransfer.ts';
import { pbInt32, pbMsg, pbSint32 } from './protobuf.ts';

const POINTS_PER_STEP = 50;
/** The header stores the number of steps in one byte. */
export const MOST_POINTS = 255 * POINTS_PER_STEP + 1;
/** Roughly the smallest number of points in the preview of a long route. */
const PREVIEW_POINTS = 180;

const semicircles = (degrees: number) => Math.trunc((degrees * 2 ** 31) / 180);

const place = ({ lat, lon }: Place) => [...pbSint32(1, semicircles(lat)), ...pbSint32(2, semicircles(lon))];

/** A message with its length in front. */
const entry = (message: readonly number[]) => [...le32(message.length), ...message];

/** A stretch of the route; the next one begins where it ends. */
function roadPlan(points: readonly Place[]): number[] {
  const summary = [
    ...pbInt32(1, wholeNumber(lengthM(points))),
    ...pbInt32(2, 0),
    ...pbMsg(3, place(points[0]!)),
    ...pbMsg(4, place(points.at(-1)!)),
    ...pbMsg(5, [...pbInt32(1, 1), ...pbInt32(2, 0)]),
  ];
  return [
    ...pbMsg(1, summary),
    ...pbInt32(2, points.length),
    ...points.flatMap((point) => pbMsg(3, place(point))),
  ];
}

export interface MageneRouteFile {
  bytes: Uint8Array;
  steps: number;
  previewOffset: number;
  previewCount: number;
}

/** Encodes the route in steps, followed by a preview of the whole with fewer points. */
export function buildRouteFile(
  points: readonly Place[],
  pointsPerStep = POINTS_PER_STEP,
  previewPoints = PREVIEW_POINTS,
): MageneRouteFile {
  const steps: number[][] = [];
  for (let from = 0; from < points.length - 1; from += pointsPerStep) {
    steps.push(entry(roadPlan(points.slice(from, from + pointsPerStep + 1))));
  }
  const every = Math.max(1, Math.floor(points.length / previewPoints));
  const preview = points
    .filter((_, i) => i % every === 0)
    .map((point) => entry([...pbMsg(1, place(point)), ...pbInt32(2, 0)]));
  const plan = concat(...steps, [255, 255, 255, 255]);
  return {
    bytes: concat(plan, ...preview),
    steps: steps.length,
    previewOffset: plan.length,
    previewCount: preview.length,
  };
}

/** The zoom level at which the device's map first shows the whole width of the route. */
export const zoomLevel = (spanDegrees: number): number =>
  Math.trunc(Math.log2(86400 / (Math.max(spanDegrees, 1e-6) * 256)) - 3);

function routeHeader(points: readonly Place[], file: MageneRouteFile, transferLength: number): Uint8Array {
  const { north, south, east, west } = edgesOf(points);
  const corners = [(east + west) / 2, (north + south) / 2, east, north, west, south];
  return concat(
    [0x40, 0x8d],
    stamp(),
    le32(Math.trunc(lengthM(points))),
    [zoomLevel(east - west) & 255],
    le16(fitCrc(file.bytes)),
    [file.steps & 255],
    le32(transferLength),
    corners.flatMap((degrees) => le32(semicircles(degrees))),
    le32(file.previewOffset),
    le32(file.previewCount),
    le32(0),
  );
}

/** Sends the route in a GPX text to the C406, which keeps only one. */
export async function sendRoute(address: string, gpx: string): Promise<MageneTransferResult> {
  const all = parseGpxPoints(gpx);
  if (all.length < 2) return { ok: false, error: tooShortText(), points: all.length };
  // Thinning may leave one point more than requested.
  const points = all.length > MOST_POINTS ? decimate(all, MOST_POINTS - 1) : all;
  const file = buildRouteFile(points);
  const result = await withMagene(address, (mtu) => {
    const pieces = packets(file.bytes, mtu);
    const length = pieces.reduce((sum, piece) => sum + piece.length, 0);
    return sendFile(routeHeader(points, file, length), pieces);
  });
  return { ...result, points: all.length };
}
