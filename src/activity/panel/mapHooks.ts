import { longitudeUnwrapper } from '../../base/geodesy.ts';
import { reachedInPauses } from '../../library/formats/fitSessions.ts';
import type { Zoom } from '../charts/pointing.ts';
import type { ActivityStreams, Series } from '../streams/activityStreams.ts';

export type Position = [lat: number, lon: number];

/** A section of the track in one colour. */
export interface ColouredSegment {
  color: string;
  coords: Position[];
}

/** The area that a map shows, in degrees. */
export interface MapBounds {
  minLat: number;
  maxLat: number;
  minLon: number;
  maxLon: number;
}

/** What the panel shows on the map above it. */
export interface MapHooks {
  /** Called with the point under the finger on the chart. */
  onHover(position: { lat: number; lon: number } | null): void;
  /**
   * Called with the part of the track that is visible in the chart. Null shows the whole track; an empty list only
   * removes the mark.
   */
  onStretch(coords: Position[] | null): void;
  /** An empty list removes the colours. */
  onColoured(segments: ColouredSegment[]): void;
}

/** One for each stream point, null where it has none. Empty without any positions. */
export type Positions = (Position | null)[];

export function positionsOf(lat: Series | undefined, lon: Series | undefined): Positions {
  if (!lat || !lon) return [];
  const unwrapped = longitudeUnwrapper();
  return lat.map((value, i) => {
    const other = lon[i] ?? null;
    if (value === null || other === null) return null;
    return [value, unwrapped(other)];
  });
}

export function stretchOf(positions: Positions, zoom: Zoom): Position[] | null {
  return zoom && positions.slice(zoom[0], zoom[1] + 1).filter((position) => position !== null);
}

/** The points that were reached during a pause, by car or train. */
export const reachedPoints = (positions: Positions, { pauses, streams }: ActivityStreams): Set<number> =>
  reachedInPauses(pauses, streams.t, (at) => {
    const position = positions[at];
    return position ? { lat: position[0], lon: position[1] } : null;
  });

/**
 * Joins neighbouring points of the same band. Each segment starts where the previous one ends, except after missing
 * positions and at points that were reached during a pause.
 */
export function colouredSegments(
  positions: Positions,
  bands: readonly (number | null)[],
  colourOf: (band: number | null) => string,
  reached: ReadonlySet<number>,
): ColouredSegment[] {
  const segments: ColouredSegment[] = [];
  let open: { band: number | null; coords: Position[] } | null = null;
  positions.forEach((position, i) => {
    if (!position) {
      open = null;
      return;
    }
    if (reached.has(i)) open = null;
    const band = bands[i] ?? null;
    if (open?.band === band) {
      open.coords.push(position);
      return;
    }
    const before = open?.coords.at(-1);
    open = { band, coords: before ? [before, position] : [position] };
    segments.push({ color: colourOf(band), coords: open.coords });
  });
  return segments;
}
