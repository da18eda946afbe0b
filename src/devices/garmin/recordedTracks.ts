import { HOUR_MS } from '../../base/calendarDays.ts';
import { haversineM } from '../../base/geodesy.ts';
import { plainXml, pointSpan, visitPoints } from '../../library/formats/gpxPoints.ts';

/** Distinguishes what a Garmin handheld recorded from what was planned. Both are in the same folders on its drive. */

/** A part of a track that was recorded without a break. The times are those of its first and last points. */
export interface Stretch {
  startMs: number;
  endMs: number;
  distanceM: number;
}

/** After a gap this long, the device is assumed to have been switched off. */
const OFF_MS = HOUR_MS / 4;

export interface WrittenStretch extends Stretch {
  times: number[];
  /** Where the text of each point begins and ends. */
  from: number[];
  to: number[];
}

/** The device or program that made a GPX file, by the letters and digits of its name. */
export const makerOf = (gpx: string): string =>
  foldedName(/<(?:[\w.-]+:)?gpx\b[^>]*?\screator\s*=\s*["']([^"']*)/.exec(gpx)?.[1] ?? '');

/** Stored ids contain the result, so it must never change. */
export const foldedName = (name: string): string => name.toLowerCase().replace(/[^a-z0-9]+/g, '');

/** Yields the text and stretches of each segment that one of the makers recorded. Other tracks may have times too. */
export function* recordedStretches(
  xml: string,
  makers: readonly string[],
): Generator<[text: string, stretches: WrittenStretch[]]> {
  const maker = makerOf(xml);
  if (!maker || !makers.includes(maker)) return;
  for (let at = xml.indexOf('<trkseg'); at >= 0; ) {
    const next = xml.indexOf('<trkseg', at + 1);
    const text = xml.slice(at, next < 0 ? undefined : next);
    const stretches = stretchesOf(text);
    if (stretches.length) yield [text, stretches];
    at = next;
  }
}

function stretchesOf(segment: string): WrittenStretch[] {
  const stretches: WrittenStretch[] = [];
  let places = 0;
  let timed = 0;
  let last = { time: Number.NEGATIVE_INFINITY, lat: 0, lon: 0 };
  visitPoints(segment, (lat, lon, _, time, from, to) => {
    places++;
    if (Number.isNaN(time)) return;
    timed++;
    const sinceLast = time - last.time;
    let stretch = stretches.at(-1);
    if (stretch && Math.abs(sinceLast) <= OFF_MS) {
      // The same point again, or a clock that was set back.
      if (sinceLast <= 0) return;
      stretch.distanceM += haversineM(last.lat, last.lon, lat, lon);
    } else {
      stretch = { startMs: time, endMs: time, distanceM: 0, times: [], from: [], to: [] };
      stretches.push(stretch);
    }
    stretch.endMs = time;
    stretch.times.push(time);
    const [start, end] = pointSpan(segment, from, to);
    stretch.from.push(start);
    stretch.to.push(end);
    last = { time, lat, lon };
  });
  // A track that was only planned has no times, even if the device saved it.
  return timed * 2 > places ? stretches : [];
}

/** Whether a file is a recording by the device. `makers`: the device's own names, as `makerOf` returns them. */
export function isRecording(gpx: string, makers: readonly string[]): boolean {
  const xml = plainXml(gpx);
  return !/<rtept[\s>]/.test(xml) && !recordedStretches(xml, makers).next().done;
}
