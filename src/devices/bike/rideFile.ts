import { wholeNumber } from '../../base/figures.ts';
import { FIT_EPOCH_S } from '../../library/formats/fitBytes.ts';
import { readFitFile } from '../../library/formats/fitFile.ts';
import {
  altitudesOf,
  column,
  latitudesOf,
  longitudesOf,
  type Records,
} from '../../library/formats/fitMessages.ts';
import { isFit } from '../../library/formats/fitRecords.ts';
import { summaryElement } from '../../library/formats/gpxWriter.ts';
import { canonicalSportName } from '../../library/sports/sportNames.ts';

export interface RidePoint {
  /** Seconds of the FIT epoch; 0 when the file tells none. */
  t: number;
  lat: number;
  lon: number;
  /** Metres. */
  ele?: number;
}

/** A ride as a bike computer recorded it. What its file doesn't tell is 0. */
export interface DecodedRide {
  sport: string;
  /** UTC without milliseconds. */
  startTime: string | null;
  durationSeconds: number;
  movingSeconds: number;
  distanceMeters: number;
  ascentMeters: number;
  descentMeters: number;
  energyKcal: number;
  avgHr: number;
  maxHr: number;
  avgCadence: number;
  maxCadence: number;
  /** Metres per hour. */
  maxSpeed: number;
  points: RidePoint[];
}

const sports: Readonly<Record<number, string>> = {
  1: 'Running',
  2: 'Cycling',
  5: 'Swimming',
  11: 'Walking',
  17: 'Hiking',
  18: 'Multisport',
  25: 'Indoor cycling',
};
/** By sport and sub-sport. */
const kindsOfSport: Readonly<Record<string, string>> = {
  '1/1': 'Treadmill',
  '2/5': 'Indoor cycling',
  '2/6': 'Indoor cycling',
  '2/8': 'Mountain biking',
  '2/58': 'Indoor cycling',
};

/** Smaller times count from the moment the device was switched on. */
const FIRST_ABSOLUTE_S = 0x10000000;

/** Of a file that was cut or damaged, what stands before that place. */
export function decodeFit(bytes: Uint8Array): DecodedRide {
  if (bytes.length < 14 || !isFit(bytes)) throw new Error('not a FIT file');
  const { records, session, start, ownSport } = readFitFile(bytes);
  const { sport = 0, subSport } = session;
  return {
    sport:
      kindsOfSport[`${sport}/${subSport}`] ??
      sports[sport ?? 0] ??
      (canonicalSportName(ownSport) || 'Activity'),
    startTime: start >= FIRST_ABSOLUTE_S ? isoSeconds(start) : null,
    durationSeconds: Math.trunc((session.elapsed ?? 0) / 1000),
    movingSeconds: Math.trunc((session.timer ?? 0) / 1000),
    distanceMeters: (session.distance ?? 0) / 100,
    ascentMeters: session.ascent ?? 0,
    descentMeters: session.descent ?? 0,
    energyKcal: session.calories ?? 0,
    avgHr: session.hr ?? 0,
    maxHr: session.topHr ?? 0,
    avgCadence: session.cadence ?? 0,
    maxCadence: session.topCadence ?? 0,
    maxSpeed: Math.round((session.fineTopSpeed ?? session.topSpeed ?? 0) * 3.6),
    points: pointsOf(records),
  };
}

function pointsOf(records: Records): RidePoint[] {
  const [times, latitudes, longitudes] = [
    column(records, 'time'),
    latitudesOf(records),
    longitudesOf(records),
  ];
  const altitudes = altitudesOf(records);
  return Array.from(latitudes, (lat, i): RidePoint => {
    const [t, ele] = [times[i]!, altitudes[i]!];
    const place = { t: t >= FIRST_ABSOLUTE_S ? t : 0, lat, lon: longitudes[i]! };
    return Number.isNaN(ele) ? place : { ...place, ele };
  }).filter(({ lat }) => !Number.isNaN(lat));
}

const isoSeconds = (fitSeconds: number) =>
  `${new Date((fitSeconds + FIT_EPOCH_S) * 1000).toISOString().slice(0, 19)}Z`;

/** The ride as an activity file of the library, with the device's own summary. */
export function rideToGpx(ride: DecodedRide, creator = 'dravik (Magene C406)'): string {
  const told = Object.entries({
    duration: ride.durationSeconds,
    moving_time: ride.movingSeconds,
    distance: wholeNumber(ride.distanceMeters),
    energy: ride.energyKcal,
    avg_hr: ride.avgHr,
    max_hr: ride.maxHr,
    avg_cadence: ride.avgCadence,
    max_cadence: ride.maxCadence,
    max_speed: ride.maxSpeed,
    ascent: ride.ascentMeters,
    descent: ride.descentMeters,
  }).filter(([, value]) => value > 0);
  const summary = summaryElement(Object.fromEntries(told));
  return [
    '<?xml version="1.0" encoding="UTF-8"?>',
    `<gpx version="1.1" creator="${creator}" xmlns="http://www.topografix.com/GPX/1/1">`,
    ...(ride.startTime ? [`<metadata><time>${ride.startTime}</time></metadata>`] : []),
    '<trk>',
    `<name>${ride.sport}</name>`,
    ...(summary ? [summary] : []),
    '<trkseg>',
    ...ride.points.map(pointLine),
    '</trkseg>',
    '</trk>',
    '</gpx>',
  ].join('\n');
}

function pointLine({ t, lat, lon, ele }: RidePoint): string {
  const height = ele === undefined ? '' : `<ele>${ele.toFixed(1)}</ele>`;
  const time = t ? `<time>${isoSeconds(t)}</time>` : '';
  return `<trkpt lat="${lat.toFixed(7)}" lon="${lon.toFixed(7)}">${height}${time}</trkpt>`;
}
