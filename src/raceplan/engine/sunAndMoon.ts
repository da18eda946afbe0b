import { DAY_MS, HOUR_MS } from '../../base/calendarDays.ts';
import { degrees360, RAD } from '../../base/geodesy.ts';

/**
 * The positions of sun and moon by Paul Schlyter's short method. It gives the times at which they rise and set to a
 * minute or two. All angles are in degrees.
 */

const sind = (degrees: number) => Math.sin(degrees * RAD);
const cosd = (degrees: number) => Math.cos(degrees * RAD);
const angle = (y: number, x: number) => Math.atan2(y, x) / RAD;

export interface SunPosition {
  /** Mean longitude. */
  L: number;
  /** True longitude on the ecliptic. */
  lon: number;
  ra: number;
  dec: number;
  /** Angle between the ecliptic and the equator. */
  obl: number;
  /** Mean anomaly. */
  Msun: number;
}

export interface MoonPosition {
  lon: number;
  lat: number;
  ra: number;
  dec: number;
}

/** Days since 2000 January 0.0 UT. */
export const daynum = (ms: number): number => (ms - Date.UTC(1999, 11, 31)) / DAY_MS;

/** The first guess for Kepler's equation. It is close enough for the sun's nearly round orbit. */
const eccentricAnomaly = (M: number, e: number) => M + (e / RAD) * sind(M) * (1 + e * cosd(M));

export function sunPos(day: number): SunPosition {
  const w = 282.9404 + 0.0000470935 * day;
  const e = 0.016709 - 0.000000001151 * day;
  const M = degrees360(356.047 + 0.9856002585 * day);
  const obl = 23.4393 - 0.0000003563 * day;
  const E = eccentricAnomaly(M, e);
  const v = angle(Math.sqrt(1 - e * e) * sind(E), cosd(E) - e);
  const lon = degrees360(v + w);
  const [x, y, z] = [cosd(lon), sind(lon) * cosd(obl), sind(lon) * sind(obl)];
  return {
    L: degrees360(w + M),
    lon,
    ra: degrees360(angle(y, x)),
    dec: angle(z, Math.hypot(x, y)),
    obl,
    Msun: M,
  };
}

/** Needs the sun's position at the same instant. */
export function moonPos(day: number, sun: SunPosition): MoonPosition {
  const N = degrees360(125.1228 - 0.0529538083 * day);
  const i = 5.1454;
  const w = degrees360(318.0634 + 0.1643573223 * day);
  const e = 0.0549;
  const M = degrees360(115.3654 + 13.0649929509 * day);
  let E = eccentricAnomaly(M, e);
  for (let step = 0; step < 6; step++) E -= (E - (e / RAD) * sind(E) - M) / (1 - e * cosd(E));
  const [xv, yv] = [cosd(E) - e, Math.sqrt(1 - e * e) * sind(E)];
  const u = angle(yv, xv) + w;
  const [xh, yh, zh] = [
    cosd(N) * cosd(u) - sind(N) * sind(u) * cosd(i),
    sind(N) * cosd(u) + cosd(N) * sind(u) * cosd(i),
    sind(u) * sind(i),
  ];

  const Ms = sun.Msun;
  const Lm = N + w + M;
  const D = Lm - sun.L;
  const F = Lm - N;
  const lon = degrees360(
    angle(yh, xh) -
      1.274 * sind(M - 2 * D) +
      0.658 * sind(2 * D) -
      0.186 * sind(Ms) -
      0.059 * sind(2 * M - 2 * D) -
      0.057 * sind(M - 2 * D + Ms) +
      0.053 * sind(M + 2 * D) +
      0.046 * sind(2 * D - Ms) +
      0.041 * sind(M - Ms) -
      0.035 * sind(D) -
      0.031 * sind(M + Ms) -
      0.015 * sind(2 * F - 2 * D) +
      0.011 * sind(M - 4 * D),
  );
  const lat =
    angle(zh, Math.hypot(xh, yh)) -
    0.173 * sind(F - 2 * D) -
    0.055 * sind(M - F - 2 * D) -
    0.046 * sind(M + F - 2 * D) +
    0.033 * sind(F + 2 * D) +
    0.017 * sind(2 * M + F);

  const [x, y, z] = [cosd(lon) * cosd(lat), sind(lon) * cosd(lat), sind(lat)];
  const [ye, ze] = [y * cosd(sun.obl) - z * sind(sun.obl), y * sind(sun.obl) + z * cosd(sun.obl)];
  return { lon, lat, ra: degrees360(angle(ye, x)), dec: angle(ze, Math.hypot(x, ye)) };
}

/** Sidereal time in Greenwich, in hours. Needs the sun's position at the same instant. */
export const siderealH = (ms: number, sun: SunPosition): number =>
  degrees360(sun.L + 180) / 15 + (ms % DAY_MS) / HOUR_MS;

/** Degrees above the horizon of a place. */
export function altitude(
  body: { ra: number; dec: number },
  greenwichH: number,
  lat: number,
  lon: number,
): number {
  const hourAngle = 15 * (greenwichH + lon / 15) - body.ra;
  return Math.asin(sind(lat) * sind(body.dec) + cosd(lat) * cosd(body.dec) * cosd(hourAngle)) / RAD;
}
