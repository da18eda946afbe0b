/*
 * Encodes the journeys and outings of a watch in three forms: a history, the positions of the last
 * outing, and track records for the watch's memory. The first two are containers of entries that
 * begin with the watch's name and serial number, while the track records are bare bytes that the
 * caller places. Positions and totals come from activityOf, so an outing that is still being
 * recorded counts only as far as it has got. Units and the order of coordinates differ between the
 * forms and can't be exchanged.
 */
import { concat, le16, le32 } from '../../base/bytes.ts';
import { seeded } from '../generator/random.ts';
import { totalsOf } from '../generator/totals.ts';
import { e7, f32, textBytes, textZ, utcBytes } from './byteParts.ts';
import { encodeSbem, entry } from './sbem.ts';
import { activityOf, type WatchLog } from './watchLogs.ts';

interface Journey {
  country: string;
  places: readonly (readonly [latitude: number, longitude: number])[];
}

const journeys: readonly Journey[] = [
  {
    country: 'France',
    places: [
      [45.899, 6.129],
      [43.696, 7.271],
      [47.484, -3.12],
    ],
  },
  {
    country: 'Italy',
    places: [
      [45.464, 9.19],
      [44.405, 8.946],
    ],
  },
  { country: 'Portugal', places: [[38.722, -9.139]] },
  {
    country: 'Norway',
    places: [
      [60.392, 5.324],
      [69.649, 18.956],
    ],
  },
  { country: 'Greece', places: [[37.984, 23.728]] },
  { country: 'Iceland', places: [[64.147, -21.943]] },
];

const radians = (degrees: number) => f32((degrees * Math.PI) / 180);

/** The history's clock is two hours ahead of the track's. */
const AHEAD_MS = 2 * 3600000;
/**
 * Cuts off the milliseconds and the Z, which leaves 19 characters without a time zone.
 */
const historyTime = (ms: number) => new Date(ms + AHEAD_MS).toISOString().slice(0, 19);

/** Encodes where the watch has been, and the outings that it recorded. */
export function encodeTravelHistory(name: string, serial: string, logs: readonly WatchLog[]): Uint8Array {
  // The serial number is the seed, so the same watch gets the same journeys at each reading. Later
  // draws depend on earlier ones: another draw before the distance below would change it.
  const random = seeded(`travels ${serial}`);
  // The first journey is included whatever is drawn.
  const been = [journeys[0]!, ...journeys.slice(1).filter(() => random.next() < 0.6)];
  const places = been.flatMap((journey) =>
    journey.places.map((place) => ({ place, country: journey.country })),
  );
  const outings = logs.map((log) => {
    const { elapsedS, distanceM, maxSpeedMs } = totalsOf(activityOf(log));
    return concat(
      textZ(historyTime(log.startMs)),
      le32(Math.round(elapsedS * 10)),
      le32(Math.round(distanceM)),
      le16(Math.min(65535, Math.round(maxSpeedMs * 360))),
    );
  });
  const travelledM = Math.round(random.between(2.2e6, 9.8e6));
  return encodeSbem([
    entry(84, textBytes(name)),
    entry(85, textBytes(serial)),
    entry(86, le16(places.length)),
    entry(87, le16(been.length)),
    ...places.flatMap(({ place: [latitude, longitude], country }) => [
      entry(91, radians(longitude), radians(latitude)),
      entry(92, textZ(country)),
    ]),
    entry(93, textBytes(historyTime(logs.at(-1)?.startMs ?? 0))),
    entry(94, le16(been.length * 4 + 3)),
    entry(95, le32(travelledM)),
    entry(96, le32(Math.round(travelledM * 1.4))),
    entry(97, le32(Math.round(travelledM * 0.42))),
    entry(102, ...outings),
  ]);
}

/** Encodes the positions of the last outing, one for each minute. */
export function encodeDeviceLog(name: string, serial: string, log: WatchLog | undefined): Uint8Array {
  // Without a log there are no samples, so log is present wherever the map below uses it. The
  // container then still has its entry 82, with no records.
  const samples = (log ? activityOf(log).samples : [])
    .filter((sample, i) => i % 60 === 0 && sample.latitude !== null)
    .map(({ timeMs, latitude, longitude }) =>
      concat(
        le32(0),
        e7(longitude!),
        e7(latitude!),
        le32(timeMs - log!.startMs),
        textZ(new Date(timeMs).toISOString().replace('.000', '')),
      ),
    );
  return encodeSbem([entry(75, textBytes(name)), entry(76, textBytes(serial)), entry(82, ...samples)]);
}

/** Every third outing starts where satellites are hard to receive. */
const firstFixMs = ({ seed, startMs }: WatchLog) => startMs + (seed % 3 === 0 ? 190_000 : 0);

/** The records of one outing in the track region, one for each minute. */
export function trackRecords(log: WatchLog): Uint8Array {
  const records = activityOf(log)
    .samples.filter(
      (sample, i) => i % 60 === 0 && sample.latitude !== null && sample.timeMs >= firstFixMs(log),
    )
    .map(({ timeMs, latitude, longitude, altitudeM }) =>
      concat(e7(latitude!), e7(longitude!), le32(1000 + Math.round(altitudeM ?? 0)), utcBytes(timeMs), [0]),
    );
  return concat(...records);
}
