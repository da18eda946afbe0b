/*
 * Checks the encoders against independent parsers: one generated activity per sport is written in
 * three formats, read back and compared with its source and across formats. A second test checks
 * that generation is repeatable down to the bytes of the FIT file.
 */
import { Decoder, Stream } from '@garmin/fitsdk';
import { XMLParser } from 'fast-xml-parser';
import { expect, test } from 'vitest';
import { generateActivity, sportKinds } from './activities.ts';
import { toFit } from './encodeFit.ts';
import { toGpx } from './encodeGpx.ts';
import { toSml } from './encodeSml.ts';

const minutesBetween = (a: Date, b: Date) => (b.getTime() - a.getTime()) / 60000;
const xml = new XMLParser({ ignoreAttributes: false, attributeNamePrefix: '', parseAttributeValue: true });

test.each(sportKinds)('other readers find the same %s in GPX, FIT and SML', (sport) => {
  const activity = generateActivity(sport, 3, { minutes: 22 });
  const { samples, laps, lengths } = activity;

  const decoder = new Decoder(Stream.fromByteArray(toFit(activity)));
  expect(decoder.checkIntegrity()).toBe(true);
  const { messages, errors } = decoder.read();
  expect(errors).toEqual([]);
  const [session] = messages.sessionMesgs!;
  expect(messages.recordMesgs).toHaveLength(samples.length);
  expect(messages.lapMesgs).toHaveLength(laps.length);
  // Sports without pool lengths may have no such message list at all, hence the empty default.
  expect(messages.lengthMesgs ?? []).toHaveLength(lengths.length);
  // One decimal of a minute allows a difference of just under 3 seconds.
  expect(minutesBetween(session!.startTime as Date, session!.timestamp as Date)).toBeCloseTo(
    (activity.endMs - activity.startMs) / 60000,
    1,
  );

  const gpx = xml.parse(toGpx(activity)).gpx;
  expect(gpx.trk.name).toBe(activity.codes.name);
  // A precision of -1 accepts differences below 5 metres.
  expect(gpx.trk.extensions.distance).toBeCloseTo(session!.totalDistance as number, -1);
  // Without positions the track segment is empty and has no points to read.
  const points = gpx.trk.trkseg?.trkpt ?? [];
  const placed = samples.filter(({ latitude }) => latitude !== null);
  expect(points).toHaveLength(placed.length);

  // The ampersand in the name shows that escaping survives the round trip.
  const sml = xml.parse(toSml(activity, 'Evening & home')).sml.DeviceLog;
  expect(sml.Header.Activity).toBe('Evening & home');
  const fixes = sml.Samples.Sample.filter((sample: { Latitude?: number }) => sample.Latitude !== undefined);
  expect(fixes).toHaveLength(placed.length);

  // One index fits all three lists because, in an activity with positions, each sample is expected
  // to have one.
  if (placed.length) {
    const half = Math.floor(samples.length / 2);
    const record = messages.recordMesgs![half]!;
    // FIT stores angles in units where 2 ** 31 stands for 180 degrees.
    expect(points[half].lat).toBeCloseTo(((record.positionLat as number) * 180) / 2 ** 31, 6);
    expect((fixes[half].Longitude * 180) / Math.PI).toBeCloseTo(points[half].lon, 6);
    expect(points[half].time).toBe((record.timestamp as Date).toISOString());
    expect(record.heartRate).toBe(points[half].extensions['gpxtpx:TrackPointExtension']['gpxtpx:hr']);
  }
});

test('the same seed gives the same bytes, and another seed gives another activity', () => {
  const ride = (seed: number) => toFit(generateActivity('ride', seed, { minutes: 5 }));
  expect(ride(1)).toEqual(ride(1));
  expect(ride(1)).not.toEqual(ride(2));
});
