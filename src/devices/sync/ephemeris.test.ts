/*
 * Runs the update of the satellite orbit data against a virtual watch and prepared web replies.
 * The tests choose the replies for the GPS and GLONASS files, plug in a watch and compare the
 * reported phases with the operations that reached it. A failed GPS download ends the update,
 * while trouble with GLONASS only leaves that part out.
 */
import { beforeEach, expect, test } from 'vitest';
import { base64ToBytes } from '../../base/bytes.ts';
import { applyServedSettings } from '../../phone/serviceAddresses.ts';
import type { TestPhone } from '../../phone/test/testPhone.ts';
import { phoneWithWatch } from '../../virtual/test/phoneWithWatch.ts';
import type { Codename } from '../../virtual/watch/models.ts';
import { createVirtualWatch } from '../../virtual/watch/virtualWatch.ts';
import type { WatchPort } from '../../virtual/watch/watchPort.ts';
import { connect, readRegion } from '../watch/connector.ts';
import { getGlonassStatus, gpsOnly } from '../watch/glonass.ts';
import { resolveRegion } from '../watch/memoryMap.ts';
import { openWatchJobs } from '../watch/watchJobs.ts';
import { type OrbitProgress, updateOrbitalData } from './ephemeris.ts';

const GPS = 'https://maker.test/devices/gpsorbit/binary';
const GLONASS = 'https://maker.test/devices/glonassorbit/binary';

let phone: TestPhone;
let port: WatchPort;

beforeEach(() => {
  // The parentheses are needed, because a statement that begins with a brace would be a block.
  // Months count from 0, so 5 is June.
  ({ phone, port } = phoneWithWatch({ now: Date.UTC(2026, 5, 15, 23, 30) }));
  applyServedSettings({ addresses: { watchMaker: 'https://maker.test' } });
  phone.http.answer(GPS, { bytes: new Uint8Array(900).fill(7) });
  phone.http.answer(GLONASS, { bytes: glonassOf(15) });
});

function glonassOf(day: number, size = 600): Uint8Array {
  const bytes = new Uint8Array(size);
  // The file's date, with the high byte of the year first: 0x07ea is 2026.
  bytes.set([0x07, 0xea, 6, day], 6);
  return bytes;
}

async function update(codename: Codename = 'Emu'): Promise<OrbitProgress[]> {
  port.plugIn(createVirtualWatch(codename));
  const reports: OrbitProgress[] = [];
  await updateOrbitalData((progress) => reports.push(progress));
  // This must hold after failed updates too, so each test that uses this helper also checks that
  // the watch is let go.
  expect(port.control.operations().at(-1)).toBe('disconnect');
  return reports;
}
const phases = (reports: OrbitProgress[]) => reports.map(({ phase }) => phase).join(' ');
const asked = (url: string) => phone.http.requests.filter((request) => request.url === url).length;

test('both files are written to the watch, which then reports their date', async () => {
  expect(phases(await update())).toBe('connecting downloading writing done');
  expect(phone.http.requests[0]?.headers['user-agent']).toBe('dravik/1.0');
  expect(await getGlonassStatus()).toEqual({ supported: true, valid: true, date: '2026-06-15' });
  await connect();
  const { base } = (await resolveRegion('GlonassSGEE'))!;
  // The region starts with the file's length, low byte first: 88 + 2 * 256 = 600.
  expect([...base64ToBytes(await readRegion(base, 4))]).toEqual([88, 2, 0, 0]);
});

test('if the cable is pulled while GLONASS data is written, the data has no date, and is written again later', async () => {
  const watch = createVirtualWatch('Emu');
  const { base } = watch.model.regions.GlonassSGEE!;
  const size = 3000;
  const held = () => watch.memory.read(base + 4, size);
  const updateTo = async (day: number) => {
    // From byte 20 on, each file is filled with the number of its day, so a mix of two files would
    // show. The date before that stays intact.
    const file = glonassOf(day, size).fill(day, 20);
    phone.http.answer(GLONASS, { bytes: file });
    await phone.clock.advance(Date.UTC(2026, 5, day, 12) - phone.clock.now());
    port.plugIn(watch);
    await updateOrbitalData(({ phase }) => {
      lastPhase = phase;
    });
    return file;
  };
  // Has to be declared before the first update runs, because the callback assigns it.
  let lastPhase = '';
  let before = await updateTo(16);
  // Each round lets one more piece through before the cable goes. The loop ends once an update
  // finishes with the watch still plugged in, since the limit is then no longer reached.
  for (let pieces = 0, day = 17; ; pieces++, day++) {
    port.unplugAfter(pieces, pieces % 2 === 1);
    const next = await updateTo(day);
    if (port.isPlugged(watch)) break;
    expect(lastPhase, `after ${pieces} pieces`).toBe('error');
    port.plugIn(watch);
    port.unplugAfter(-1);
    const { valid } = { valid: false, ...(await getGlonassStatus()) };
    // Data that counts as valid must be wholly the old file or wholly the new one.
    if (valid) expect([before, next], `after ${pieces} pieces`).toContainEqual(held());
    // The same day's update must now go through whole, and its file is the old one of the next
    // round.
    before = await updateTo(day);
    expect(held()).toEqual(before);
  }
});

test.each([
  ['a refused GPS file', { status: 404 }, 'The GPS data can’t be downloaded (HTTP 404). Try again later.'],
  [
    'the page of a public network',
    { text: '<!doctype html><html lang="fr"><title>Accès à Internet</title>' },
    'The GPS data can’t be downloaded (a web page arrived instead). Try again later.',
  ],
  ['an empty GPS file', {}, 'The GPS data can’t be downloaded (the file is empty). Try again later.'],
])('%s isn’t written to the watch', async (_, reply, error) => {
  phone.http.answer(GPS, reply);
  expect((await update()).at(-1)).toEqual({ phase: 'error', error });
  expect(port.control.operations()).not.toContain('updateSgee');
  // GPS comes first, so after its failure GLONASS isn't even requested.
  expect(asked(GLONASS)).toBe(0);
});

test.each([
  ['the download fails', 'Emu', () => phone.http.answer(GLONASS, { status: 500 })],
  ['the file is too long', 'Emu', () => phone.http.answer(GLONASS, { bytes: glonassOf(15, 200_000) })],
  ['the watch has no room for it', 'Finch', () => {}],
  ['the user wants only GPS', 'Emu', () => gpsOnly.set(true)],
] as const)('GPS data is updated without GLONASS if %s', async (_, codename, prepare) => {
  // Storing the setting is asynchronous, and it must be in place before the update starts.
  await prepare();
  expect(phases(await update(codename))).toBe('connecting downloading writing done');
  expect(port.control.operations()).not.toContain('writeRegion');
});

test('other jobs can use the watch during a download that never ends', async () => {
  phone.http.answer(GPS, () => new Promise(() => {}));
  // Not awaited yet, because the update can only end once the clock is moved on.
  const updated = update();
  await phone.clock.advance(1000);
  expect(openWatchJobs()).toBe(0);
  // 61 s have now passed in all, more than the 60 s that the download may take.
  await phone.clock.advance(60_000);
  expect((await updated).at(-1)).toEqual({
    phase: 'error',
    error: 'SGEE download: no answer within 60 s',
  });
});
