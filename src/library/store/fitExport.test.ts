/*
 * Checks the FIT export by placing generated recordings on a simulated phone and reading the
 * result of `getFitFile` with the Garmin SDK's decoder. An independent reader shows errors that
 * the app's own writer and parser could share. The GPX, SML and FIT files of an activity differ
 * only in their extension, and which of them exist, and in what state, decides the source of the
 * export. The last test covers the step from a watch log to GPX on its own.
 */
import { Decoder, Stream } from '@garmin/fitsdk';
import { beforeEach, expect, test } from 'vitest';
import { installTestPhone, type TestPhone } from '../../phone/test/testPhone.ts';
import { generateActivity } from '../../virtual/generator/activities.ts';
import { toFit } from '../../virtual/generator/encodeFit.ts';
import { toPlainGpx } from '../../virtual/generator/encodeGpx.ts';
import { toSml } from '../../virtual/generator/encodeSml.ts';
import { smlPathForGpx } from '../files/activityFiles.ts';
import { extractGpxMetadata } from '../formats/activityGpx.ts';
import { parseFit } from '../formats/fitActivity.ts';
import { readFitFile } from '../formats/fitFile.ts';
import { smlToGpx } from '../formats/smlToGpx.ts';
import { getFitFile } from './fitExport.ts';

let phone: TestPhone;
beforeEach(() => {
  phone = installTestPhone();
});

const GPX = '/Documents/activities/20260901.gpx';
const ride = generateActivity('ride', 4, { minutes: 20 });
/**
 * The zeros make sure that totals in the exported file can only come from the recording, not from
 * the stored row.
 */
const row = { id: '20260901', duration_s: 0, distance_m: 0, d_plus: 0, activity_type: 'Mountain biking' };

test('another reader accepts a FIT file made from a GPX, which isn’t stored with the activity', async () => {
  await phone.files.writeText(GPX, toPlainGpx(ride, { everyS: 1 }));
  const bytes = await phone.files.readBytes(await getFitFile(GPX, row));
  const decoder = new Decoder(Stream.fromByteArray(bytes));
  expect(decoder.checkIntegrity()).toBe(true);
  const { messages, errors } = decoder.read();
  // The expected totals are computed from the same GPX text, because the row has none.
  const summary = extractGpxMetadata(toPlainGpx(ride, { everyS: 1 }));
  expect(errors).toEqual([]);
  expect(messages.sessionMesgs?.[0]).toMatchObject({
    sport: 'cycling',
    totalElapsedTime: summary.durationS,
    totalDistance: summary.distanceM,
    totalAscent: summary.dPlus,
  });
  expect(messages.recordMesgs).toHaveLength(ride.samples.length);
  // The path comes back unchanged as long as no log lies beside the GPX, so the export must have
  // been written elsewhere.
  expect(await smlPathForGpx(GPX)).toBe(GPX);
});

test('all values of a GPX point are exported, even across the date line', async () => {
  // The first point has its values nested and with a namespace prefix, the second has them as
  // plain elements. Both forms must be read.
  const sensors = [
    '<ns3:TrackPointExtension><ns3:atemp>-3</ns3:atemp><ns3:hr>140</ns3:hr><ns3:cad>81</ns3:cad></ns3:TrackPointExtension>',
    '<power>210</power><speed>5.5</speed><hr>150</hr>',
  ];
  // The two longitudes are 0.001° apart across the date line. At 17° south that is about 106.34 m;
  // a plain difference of the numbers would go almost around the globe.
  const points = sensors.map(
    (inner, at) =>
      `<trkpt lat="-17" lon="${at ? -179.9995 : 179.9995}"><time>2026-05-01T10:00:${at}0Z</time><extensions>${inner}</extensions></trkpt>`,
  );
  await phone.files.writeText(GPX, `<gpx><trk><trkseg>${points.join('')}</trkseg></trk></gpx>`);
  const bytes = await phone.files.readBytes(await getFitFile(GPX, row));
  const { messages } = new Decoder(Stream.fromByteArray(bytes)).read();
  expect(messages.recordMesgs).toMatchObject([
    { heartRate: 140, cadence: 81, temperature: -3, distance: 0 },
    { heartRate: 150, power: 210, enhancedSpeed: 5.5, distance: 106.34 },
  ]);
  // The points have no elevation. It must be absent from the record instead of being exported as
  // 0.
  expect(messages.recordMesgs![0]).not.toHaveProperty('altitude');
  // The average of 140 and 150 is 145, and the total distance is rounded to whole metres.
  expect(messages.sessionMesgs![0]).toMatchObject({
    avgHeartRate: 145,
    maxHeartRate: 150,
    totalDistance: 106,
  });
});

test("the FIT file is made from the watch's own log if there is one", async () => {
  // The GPX has only every fifth sample, so the number of records tells which file was used.
  await phone.files.writeText(GPX, toPlainGpx(ride, { everyS: 5 }));
  await phone.files.writeText(GPX.replace('.gpx', '.sml'), toSml(ride));
  const { records } = parseFit(await phone.files.readBytes(await getFitFile(GPX, row)));
  expect(records).toHaveLength(ride.samples.length);

  // A log without samples is passed over in favour of the GPX. The count is rounded up because the
  // first sample is always included: 11 samples would give those at 0, 5 and 10.
  await phone.files.writeText(GPX.replace('.gpx', '.sml'), '<sml></sml>');
  const other = parseFit(await phone.files.readBytes(await getFitFile(GPX, row)));
  expect(other.records).toHaveLength(Math.ceil(ride.samples.length / 5));
});

test('a truncated FIT file is exported with an end, and with all its data', async () => {
  const fit = toFit(ride);
  const own = GPX.replace('.gpx', '.fit');
  await phone.files.writeBytes(own, fit);
  // A whole FIT file is handed out under its own path, without a copy. No GPX is written in this
  // test, so the FIT file alone is enough.
  expect(await getFitFile(GPX, row)).toBe(own);
  // Cutting at 70 % loses the end of the file with its checksum, so the export has to write a new
  // one.
  const half = fit.slice(0, fit.length * 0.7);
  await phone.files.writeBytes(own, half);
  const bytes = await phone.files.readBytes(await getFitFile(GPX, row));
  const decoder = new Decoder(Stream.fromByteArray(bytes));
  expect(decoder.checkIntegrity()).toBe(true);
  const { messages, errors } = decoder.read();
  const { records, laps } = readFitFile(half);
  expect(errors).toEqual([]);
  // What the app's tolerant reader finds in the truncated file is the measure: no record may be
  // lost, and fields such as power must survive.
  expect(messages.recordMesgs).toHaveLength(records.count);
  expect(messages.recordMesgs![9]).toHaveProperty('power');
  // One more than the laps in the truncated file, since the stretch after the last complete lap
  // gets a lap too.
  expect(messages.lapMesgs).toHaveLength(laps.length + 1);
  expect(messages.sessionMesgs).toMatchObject([{ sport: 'cycling', subSport: 'mountain' }]);
  // The sport survives the way into FIT's pair of sport and sub-sport and back to the app's name.
  expect(readFitFile(bytes)).toMatchObject({ isWhole: true, sport: 'Mountain biking' });
});

test('the filling of a damaged stretch in a FIT file isn’t exported', async () => {
  // Overwrites 300 bytes amid the data with one repeated value. Several values are tried, because
  // a reader may take each for a different kind of message.
  for (const filling of [0x00, 0x83, 0xa3, 0xc3, 0xff]) {
    const fit = toFit(ride).fill(filling, 20_000, 20_300);
    // Without its last 100 bytes the file isn't whole, so it is rewritten instead of being handed
    // out as it is.
    await phone.files.writeBytes(GPX.replace('.gpx', '.fit'), fit.slice(0, -100));
    const bytes = await phone.files.readBytes(await getFitFile(GPX, row));
    const { messages, errors } = new Decoder(Stream.fromByteArray(bytes)).read();
    // The filling is part of the comparison only so that a failure shows which value caused it.
    expect([filling, errors]).toEqual([filling, []]);
    // Fewer than 20 records may be missing, counting both the damaged stretch and the cut end.
    expect(messages.recordMesgs!.length).toBeGreaterThan(ride.samples.length - 20);
  }
});

test('a track without points or times can’t be exported as FIT', async () => {
  await phone.files.writeText(GPX, '<gpx></gpx>');
  await expect(getFitFile(GPX, row)).rejects.toThrow('No GPS points in this GPX');
  await phone.files.writeText(GPX, toPlainGpx(ride, { times: false }));
  // Given a text, `toThrow` accepts any message that contains it.
  await expect(getFitFile(GPX, row)).rejects.toThrow('no times');
});

test('positions in a watch log get the values last measured', () => {
  const sample = (type: string, content: string) =>
    `<Sample><SampleType>${type}</SampleType>${content}</Sample>`;
  // The log has its angles in radians: 0.8 is 45.8366236°. Its UTC time has no zone, so the GPX
  // adds the "Z".
  const fix = '<Latitude>0.8</Latitude><Longitude>0</Longitude><UTC>2026-05-01T07:30:00</UTC>';
  const { gpx, points } = smlToGpx(
    [
      '<Activity> Up & down </Activity>',
      sample('gps-tiny', fix),
      sample('periodic', '<HR>2.5</HR><Cadence>1.4</Cadence><Speed>3</Speed>'),
      sample('gps-base', `${fix}<GPSAltitude>120</GPSAltitude><GPSSpeed>4</GPSSpeed>`),
      sample('gps-small', '<Latitude>0</Latitude><Longitude>0</Longitude><UTC>2026-05-01T07:30:01</UTC>'),
      sample('periodic', '<HR>x</HR><Speed>5</Speed>'),
      sample('gps-small', fix),
    ].join(''),
  );
  // Four positions are given, but the one at latitude and longitude 0 is dropped.
  expect(points).toBe(3);
  expect(gpx).toContain('<name>Up &amp; down</name>');
  const lines = gpx.split('\n').filter((line) => line.includes('<trkpt'));
  const place = '    <trkpt lat="45.8366236" lon="0.0000000">';
  const time = '<time>2026-05-01T07:30:00Z</time>';
  // The log counts per second, the GPX per minute: 2.5 · 60 = 150 and 1.4 · 60 = 84.
  const heart =
    '<gpxtpx:TrackPointExtension><gpxtpx:hr>150</gpxtpx:hr><gpxtpx:cad>84</gpxtpx:cad></gpxtpx:TrackPointExtension>';
  // The first position precedes all measurements and gets none. The second takes its own GPS speed
  // of 4 over the earlier 3. The third takes the newer 5, but keeps the altitude and the heart
  // rate, because the unreadable "x" doesn't replace 150.
  expect(lines).toEqual([
    `${place}${time}</trkpt>`,
    `${place}<ele>120.0</ele>${time}<extensions><speed>4.00</speed>${heart}</extensions></trkpt>`,
    `${place}<ele>120.0</ele>${time}<extensions><speed>5.00</speed>${heart}</extensions></trkpt>`,
  ]);
});
