import { HOUR_MS } from '../../base/calendarDays.ts';
import { parsedFitToGpx, parseFit } from '../../library/formats/fitActivity.ts';
import { readFitFile } from '../../library/formats/fitFile.ts';
import { latitudesOf } from '../../library/formats/fitMessages.ts';
import { isFit } from '../../library/formats/fitRecords.ts';
import { plainXml } from '../../library/formats/gpxPoints.ts';
import { escapeXml } from '../../library/formats/gpxWriter.ts';
import { UNSPECIFIED } from '../../library/sports/sportNames.ts';
import { recordedStretches, type Stretch } from '../garmin/recordedTracks.ts';

/**
 * Finds the outings in the files on a Garmin handheld's drive. The device keeps one log, in which one outing follows
 * another. It moves parts of the log to its archive, and saves copies of it, often as a single track over many days. So
 * only the times show where an outing begins and ends.
 */

/** After a gap this long, a new outing begins: the owner was probably home in between. */
const HOME_MS = 2 * HOUR_MS;
/** One stretch may be split between two files. Its parts are then at most this far apart. */
const NEXT_PLACE_MS = 60_000;

/** `makers`: the names that the device has for itself, as `makerOf` returns them. */
const stretchesIn = (gpx: string, makers: readonly string[]): Stretch[] =>
  [...recordedStretches(plainXml(gpx), makers)].flatMap(([, stretches]) =>
    stretches.map(({ startMs, endMs, distanceM }) => ({ startMs, endMs, distanceM })),
  );

/** A stretch, or the part of it that other files lack. */
export interface Part {
  fileName: string;
  startMs: number;
  endMs: number;
}

export interface LoggedOuting extends Stretch {
  /** In order of time. Together they have each position once. */
  parts: Part[];
}

/** Joins the stretches into outings. Each outing comes once, however many files contain it. */
export function outingsOf(stretches: readonly (Stretch & { fileName: string })[]): LoggedOuting[] {
  const outings: LoggedOuting[] = [];
  const inOrder = [...stretches].sort((a, b) => a.startMs - b.startMs || b.endMs - a.endMs);
  for (const { fileName, startMs, endMs, distanceM } of inOrder) {
    let outing = outings.at(-1);
    if (!outing || startMs - outing.endMs >= HOME_MS) {
      outing = { startMs, endMs: startMs - 1, distanceM: 0, parts: [] };
      outings.push(outing);
    }
    if (endMs <= outing.endMs) continue;
    const fromMs = Math.max(startMs, outing.endMs + 1);
    outing.parts.push({ fileName, startMs: fromMs, endMs });
    outing.distanceM += endMs > startMs ? (distanceM * (endMs - fromMs)) / (endMs - startMs) : 0;
    outing.endMs = endMs;
  }
  return outings;
}

/** The text of a part's track points, and the XML namespaces that it uses. */
export interface CutPart {
  startMs: number;
  endMs: number;
  places: string;
  namespaces: string[];
}

function cutOut(gpx: string, makers: readonly string[], parts: readonly Part[]): CutPart[] {
  const xml = plainXml(gpx);
  const namespaces = /<gpx\b[^>]*>/.exec(xml)?.[0].match(/\sxmlns:[\w.-]+\s*=\s*(?:"[^"]*"|'[^']*')/g) ?? [];
  const cut: CutPart[] = [];
  const missing = new Set(parts);
  for (const [text, stretches] of recordedStretches(xml, makers)) {
    for (const { times, from, to, ...stretch } of stretches) {
      for (const part of missing) {
        const { startMs, endMs } = part;
        if (endMs !== stretch.endMs || startMs < stretch.startMs) continue;
        const first = times.findIndex((time) => time >= startMs);
        cut.push({ startMs, endMs, places: text.slice(from[first], to.at(-1)), namespaces });
        missing.delete(part);
      }
    }
  }
  return cut;
}

/** The outing as a track of its own, with a new segment after each break. */
export function outingGpx(model: string, sport: string, parts: readonly CutPart[]): string {
  const inOrder = [...parts].sort((a, b) => a.startMs - b.startMs);
  const places = inOrder.map((part, at) => {
    const before = inOrder[at - 1];
    const isNext = !before || part.startMs - before.endMs <= NEXT_PLACE_MS;
    return isNext ? part.places : `</trkseg>\n<trkseg>${part.places}`;
  });
  const namespaces = new Set(inOrder.flatMap((part) => part.namespaces));
  return [
    '<?xml version="1.0" encoding="UTF-8"?>',
    `<gpx version="1.1" creator="${escapeXml(model)}" xmlns="http://www.topografix.com/GPX/1/1"${[...namespaces].join('')}>`,
    `<trk><name>${escapeXml(sport)}</name>`,
    `<trkseg>${places.join('\n')}</trkseg>`,
    '</trk>',
    '</gpx>',
    '',
  ].join('\n');
}

export interface FitTrack extends Stretch {
  /** In the library's format. */
  gpx: string;
}

/** Null for a recording without positions, as from a pool. */
function fitTrack(fit: Uint8Array, model = ''): FitTrack | null {
  try {
    const file = parseFit(fit);
    const gpx = parsedFitToGpx(file, file.sport ?? UNSPECIFIED, model && escapeXml(model));
    const { time, dist } = file.records.at(-1)!;
    return { gpx, startMs: file.startMs, endMs: time, distanceM: dist ?? 0 };
  } catch (error) {
    if (!isFit(fit)) throw error;
    const { isWhole, records } = readFitFile(fit);
    if (isWhole && latitudesOf(records).every(Number.isNaN)) return null;
    throw error;
  }
}

/** The functions that read whole files, which may take a while. */
export const garminLogFunctions = { stretchesIn, cutOut, fitTrack };
