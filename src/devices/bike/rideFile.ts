import { wholeNumber } from '../../base/figures.ts';
import { FIT_EPOCH_S } from '../../library/formats/fitBytes.ts';
import { FitFault, isFit, walkFit } from '../../library/formats/fitRecords.ts';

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
  points: RidePoint[];
}

const [SESSION, RECORD] = [18, 20];
const DEGREES = 180 / 2 ** 31;
/** Smaller times count from the moment the device was switched on. */
const FIRST_ABSOLUTE_S = 0x10000000;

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

/** The session's fields, by what they tell. */
const SESSION_FIELDS = {
  sport: 5,
  subSport: 6,
  start: 2,
  elapsedMs: 7,
  timerMs: 8,
  distanceCm: 9,
  energyKcal: 11,
  ascentMeters: 22,
  descentMeters: 23,
  avgHr: 16,
  maxHr: 17,
  avgCadence: 18,
  maxCadence: 19,
};
type Session = Record<keyof typeof SESSION_FIELDS, number>;

/** Time, latitude, longitude, and the altitude in its finer and its older form. */
const RECORD_FIELDS = [253, 0, 1, 78, 2];

/** Of a file that was cut or damaged, what stands before that place. */
export function decodeFit(bytes: Uint8Array): DecodedRide {
  if (bytes.length < 14 || !isFit(bytes)) throw new Error('not a FIT file');
  const points: RidePoint[] = [];
  const session: Partial<Session> = {};
  const names = Object.keys(SESSION_FIELDS) as (keyof Session)[];
  try {
    walkFit(bytes, {
      [RECORD]: {
        fields: RECORD_FIELDS,
        read([time = 0, lat = 0, lon = 0, fineAltitude = 0, altitude = 0]) {
          if (Number.isNaN(lat + lon)) return;
          const ele = (Number.isNaN(fineAltitude) ? altitude : fineAltitude) / 5 - 500;
          points.push({
            t: time >= FIRST_ABSOLUTE_S ? time : 0,
            lat: lat * DEGREES,
            lon: lon * DEGREES,
            ...(Number.isNaN(ele) ? {} : { ele }),
          });
        },
      },
      [SESSION]: {
        fields: Object.values(SESSION_FIELDS),
        read(values) {
          names.forEach((name, i) => {
            if (!Number.isNaN(values[i])) session[name] = values[i];
          });
        },
      },
    });
  } catch (error) {
    if (!(error instanceof FitFault)) throw error;
  }
  return { ...summaryOf(session, points[0]?.t), points };
}

function summaryOf(session: Partial<Session>, firstTime = 0): Omit<DecodedRide, 'points'> {
  const { sport = 0, subSport, elapsedMs = 0, timerMs = 0, distanceCm = 0, energyKcal = 0 } = session;
  const start = session.start || firstTime;
  return {
    sport: kindsOfSport[`${sport}/${subSport}`] ?? sports[sport] ?? 'Activity',
    startTime: start ? isoSeconds(start) : null,
    durationSeconds: Math.trunc(elapsedMs / 1000),
    movingSeconds: Math.trunc(timerMs / 1000),
    distanceMeters: distanceCm / 100,
    ascentMeters: session.ascentMeters ?? 0,
    descentMeters: session.descentMeters ?? 0,
    energyKcal: Math.trunc(energyKcal),
    avgHr: session.avgHr ?? 0,
    maxHr: session.maxHr ?? 0,
    avgCadence: session.avgCadence ?? 0,
    maxCadence: session.maxCadence ?? 0,
  };
}

const isoSeconds = (fitSeconds: number) =>
  `${new Date((fitSeconds + FIT_EPOCH_S) * 1000).toISOString().slice(0, 19)}Z`;

/** The ride as an activity file of the library, with the device's own summary. */
export function rideToGpx(ride: DecodedRide, creator = 'dravik (Magene C406)'): string {
  const summary = Object.entries({
    duration: ride.durationSeconds,
    distance: wholeNumber(ride.distanceMeters),
    energy: ride.energyKcal,
    avg_hr: ride.avgHr,
    max_hr: ride.maxHr,
    avg_cadence: ride.avgCadence,
    max_cadence: ride.maxCadence,
    descent: ride.descentMeters,
  })
    .filter(([, value]) => value > 0)
    .map(([tag, value]) => `<${tag}>${value}</${tag}>`)
    .join('');
  return [
    '<?xml version="1.0" encoding="UTF-8"?>',
    `<gpx version="1.1" creator="${creator}" xmlns="http://www.topografix.com/GPX/1/1">`,
    ...(ride.startTime ? [`<metadata><time>${ride.startTime}</time></metadata>`] : []),
    '<trk>',
    `<name>${ride.sport}</name>`,
    ...(summary ? [`<extensions>${summary}</extensions>`] : []),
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
