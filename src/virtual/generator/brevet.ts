/*
 * Builds a long ride from a fixed round of towns. Each leg is drawn as a winding, hilly line of
 * points whose distance keeps counting from leg to leg, and the distance at a leg's end gives the
 * control there its opening and closing time. The finished road then becomes a GPX text with
 * places strewn along it. Chance enters only through a generator seeded with the ride's name, so
 * the same length gives the same ride.
 */
import { twoDigits } from '../../base/figures.ts';
import { escapeXml } from './encodeGpx.ts';
import { seeded } from './random.ts';

/** A long ride with time limits: its road, its controls with their opening hours, and places along the road. */
export interface Brevet {
  name: string;
  /**
   * Measured along the generated points, so it can differ slightly from the length that was asked
   * for.
   */
  lengthKm: number;
  /** The last one is the finish. */
  controls: BrevetControl[];
  /** A track with a point every twenty metres, and the places as waypoints. */
  gpx: string;
}

export interface BrevetControl {
  town: string;
  km: number;
  /** "HH:MM", for a start at six in the morning. */
  opens: string;
  /**
   * The day is dropped: a control that closes 20 hours after the start shows "02:00".
   */
  closes: string;
}

type Town = readonly [name: string, lat: number, lon: number, altitudeM: number];

const rennes: Town = ['Rennes', 48.117, -1.678, 30];
/**
 * A route starts and ends in the same town, and the start is no control: the nine entries for 600
 * give eight controls.
 */
const TOWNS: Readonly<Record<600 | 1200, readonly Town[]>> = {
  600: [
    rennes,
    ['Fougères', 48.352, -1.2, 120],
    ['Alençon', 48.432, 0.091, 140],
    ['Le Mans', 48.007, 0.199, 50],
    ['Tours', 47.394, 0.685, 50],
    ['Saumur', 47.26, -0.077, 30],
    ['Cholet', 47.06, -0.879, 100],
    ['Redon', 47.651, -2.085, 10],
    rennes,
  ],
  1200: [
    rennes,
    ['Fougères', 48.352, -1.2, 120],
    ['Alençon', 48.432, 0.091, 140],
    ['Nogent-le-Rotrou', 48.322, 0.822, 110],
    ['Vendôme', 47.793, 1.066, 85],
    ['Vierzon', 47.222, 2.069, 100],
    ['Montluçon', 46.341, 2.603, 210],
    ['Guéret', 46.171, 1.871, 440],
    ['Limoges', 45.834, 1.262, 300],
    ['Angoulême', 45.649, 0.156, 100],
    ['Niort', 46.323, -0.464, 30],
    ['Cholet', 47.06, -0.879, 100],
    ['Angers', 47.474, -0.554, 40],
    ['Laval', 48.07, -0.77, 70],
    rennes,
  ],
};

/**
 * The length of one degree of latitude. Degrees of longitude are first shrunk by the cosine of the
 * latitude to use the same figure.
 */
const KM_PER_DEGREE = 111.195;
const POINT_KM = 0.02;
const PLACE_EVERY_KM = 7;
const START_H = 6;

/** The speeds from which opening and closing times follow, up to each distance, in km/h. */
const LIMITS = [
  { upToKm: 200, fastest: 34, slowest: 15 },
  { upToKm: 400, fastest: 32, slowest: 15 },
  { upToKm: 600, fastest: 30, slowest: 15 },
  { upToKm: 1000, fastest: 28, slowest: 11.428 },
  { upToKm: 1300, fastest: 26, slowest: 13.333 },
];

interface RoadPoint {
  lat: number;
  lon: number;
  altitudeM: number;
  km: number;
}

export function generateBrevet(lengthKm: 600 | 1200): Brevet {
  const towns = TOWNS[lengthKm];
  // `slice(1)` shifts the index by one, so `towns[i]` is the town before `town`.
  const directKm = towns.slice(1).reduce((sum, town, i) => sum + apartKm(towns[i]!, town), 0);
  const road: RoadPoint[] = [];
  const controls: BrevetControl[] = [];
  towns.slice(1).forEach((town, i) => {
    // All legs get the same winding, which brings their sum to the wanted length. The direct
    // distance has to stay below that length, because a ratio under 1 would put a negative number
    // under the root in `addLeg`.
    addLeg(road, towns[i]!, town, lengthKm / directKm);
    const { km } = road.at(-1)!;
    const [opens, closes] = [clockAt(km, 'fastest'), clockAt(km, 'slowest')];
    // The times come from the exact distance; the rounding to 0.1 km affects just the figure
    // shown.
    controls.push({ town: town[0], km: Math.round(km * 10) / 10, opens, closes });
  });
  const name = `Brevet ${lengthKm} Rennes`;
  return { name, lengthKm: road.at(-1)!.km, controls, gpx: gpxOf(name, road) };
}

/**
 * Treats the earth as flat between the two towns, at their mean latitude. Rennes to Fougères is
 * 0.235° north and 0.478° × 0.666 = 0.318° east, together 0.396° or about 44 km.
 */
function apartKm([, lat1, lon1]: Town, [, lat2, lon2]: Town): number {
  const east = (lon2 - lon1) * Math.cos((((lat1 + lat2) / 2) * Math.PI) / 180);
  return Math.hypot(lat2 - lat1, east) * KM_PER_DEGREE;
}

/** Adds a road over rolling hills that winds just enough to be `winding` times as long as the straight line. */
function addLeg(road: RoadPoint[], from: Town, to: Town, winding: number): void {
  const straightKm = apartKm(from, to);
  // About one full wave for every 4 km, 11 for a leg of 44 km. The number must be whole so that
  // the sine is back at zero in the next town, and a leg under 2 km would give 0 and a division by
  // zero below.
  const bends = Math.round(straightKm / 4);
  // A sine wave of this height is that much longer than its axis.
  const sideKm = (Math.sqrt(4.6 * (winding - 1)) * straightKm) / (2 * Math.PI * bends);
  const shrink = Math.cos((((from[1] + to[1]) / 2) * Math.PI) / 180);
  // Both are in degrees of latitude, so that turning the direction by a right angle for the bends
  // keeps its true shape.
  const [north, east] = [to[1] - from[1], (to[2] - from[2]) * shrink];
  const count = Math.round((straightKm * winding) / POINT_KM);
  // Later legs skip point 0, which would repeat the last point of the leg before.
  for (let i = road.length ? 1 : 0; i <= count; i++) {
    const part = i / count;
    // A fraction of the leg's length, because it is multiplied by `north` and `east`, which span
    // the whole leg.
    const side = (sideKm * Math.sin(2 * Math.PI * bends * part)) / straightKm;
    const lat = from[1] + north * part - east * side;
    const lon = from[2] + (east * part + north * side) / shrink;
    const last = road.at(-1);
    const km = last
      ? last.km +
        Math.hypot(lat - last.lat, (lon - last.lon) * Math.cos((lat * Math.PI) / 180)) * KM_PER_DEGREE
      : 0;
    // Small hills, larger hills, and an occasional pass.
    const pass = 190 * Math.exp(-((((km % 210) - 120) / 2.4) ** 2));
    // The small hills swing 14 m up and down about every 2.7 km, the larger ones add up to 38 m
    // about every 7 km, and the pass adds 190 m at km 120, 330, 540 and so on.
    const hills = 14 * Math.sin(km * 2.3) + 38 * Math.sin(km * 0.45) ** 2 + pass;
    road.push({ lat, lon, km, altitudeM: from[3] + (to[3] - from[3]) * part + hills });
  }
}

/**
 * Adds up the time spent in each band of distance at that band's speed. For 300 km at the fastest,
 * 200 / 34 + 100 / 32 = 9.007 hours after six o'clock gives "15:00"; at the slowest, 20 hours give
 * "02:00".
 */
function clockAt(km: number, speed: 'fastest' | 'slowest'): string {
  let hours = START_H;
  let before = 0;
  for (const limit of LIMITS) {
    // A band that starts beyond `km` would come out negative, hence the 0. Distance past the last
    // band adds no time.
    hours += Math.max(0, Math.min(km, limit.upToKm) - before) / limit[speed];
    before = limit.upToKm;
  }
  const minutes = Math.round(hours * 60);
  return `${twoDigits(Math.floor(minutes / 60) % 24)}:${twoDigits(minutes % 60)}`;
}

interface PlaceKind {
  name: string;
  /** The first word of the comment in the export. */
  subtype: string;
  symbol: string;
  kind: string;
  hours?: string;
}

const PLACES: readonly PlaceKind[] = [
  { name: 'Fontaine', subtype: 'Water', symbol: 'Drinking Water', kind: 'Drinking water' },
  {
    name: 'Boulangerie du Pont',
    subtype: 'Food',
    symbol: 'Restaurant',
    kind: 'Bakery',
    hours: 'Tu-Su 07:00-19:30',
  },
  { name: 'POI7', subtype: 'Generic', symbol: 'Flag, Blue', kind: 'POI' },
  {
    name: 'Café de la Gare',
    subtype: 'Coffee',
    symbol: 'Restaurant',
    kind: 'Café',
    hours: 'Mo-Sa 08:00-22:00',
  },
  { name: 'Hôtel des Voyageurs', subtype: 'Lodging', symbol: 'Lodging', kind: 'Hotel', hours: '24/7' },
  {
    name: 'Cycles Morin',
    subtype: 'Bike_shop',
    symbol: 'Car Repair',
    kind: 'Bicycle shop',
    hours: 'Tu-Sa 09:00-18:30',
  },
  {
    name: 'Épicerie',
    subtype: 'Shopping',
    symbol: 'Shopping Center',
    kind: 'Supermarket',
    hours: 'Mo-Sa 08:30-20:00; Su 09:00-12:30',
  },
  { name: 'Toilettes', subtype: 'Restroom', symbol: 'Restroom', kind: 'Toilets' },
];

function gpxOf(name: string, road: readonly RoadPoint[]): string {
  const random = seeded(name);
  const places: string[] = [];
  let nextKm = PLACE_EVERY_KM;
  for (const { lat, lon, km } of road) {
    if (km < nextKm) continue;
    places.push(placeOf(random.pick(PLACES), lat + random.between(-0.001, 0.001), lon, km));
    // The next gap is between 1.4 and 12.6 km and counts from the previous threshold, not from the
    // point that was used.
    nextKm += random.between(0.2, 1.8) * PLACE_EVERY_KM;
  }
  return [
    '<?xml version="1.0" encoding="UTF-8"?>',
    '<gpx version="1.1" creator="Route planner" xmlns="http://www.topografix.com/GPX/1/1">',
    `<metadata><name>${name}</name></metadata>`,
    ...places,
    `<trk><name>${name}</name><trkseg>`,
    ...road.map(
      ({ lat, lon, altitudeM }) =>
        `<trkpt lat="${lat.toFixed(6)}" lon="${lon.toFixed(6)}"><ele>${altitudeM.toFixed(1)}</ele></trkpt>`,
    ),
    '</trkseg></trk></gpx>',
  ].join('\n');
}

/**
 * The name is cut to 12 characters before it is escaped, so that no XML entity is split. The full
 * name goes into the description, except for the kind 'POI', which stands there alone.
 */
const placeOf = ({ name, subtype, symbol, kind, hours }: PlaceKind, lat: number, lon: number, km: number) =>
  [
    `<wpt lat="${lat.toFixed(6)}" lon="${lon.toFixed(6)}"><name>${escapeXml(name.slice(0, 12))}</name>`,
    `<cmt>${subtype}. at ${km.toFixed(1)} km</cmt>`,
    `<desc>${escapeXml(kind === 'POI' ? kind : `Full name: ${name}. ${kind}`)}.${hours ? ` Hours: ${hours}` : ''}</desc>`,
    `<sym>${symbol}</sym></wpt>`,
  ].join('');
