/*
 * Runs whole writes against a virtual watch whose link can be cut after a chosen number of chunks,
 * and checks what its memory holds afterwards. A write that loses its link leaves a note on the
 * phone. The next `linkedJob` with that watch repairs it through `mendWatch` before doing its own
 * work, so even an empty job is enough to trigger a repair. `held` reads the virtual memory
 * directly and therefore works with the cable out as well.
 */
import { beforeEach, expect, test } from 'vitest';
import { base64ToBytes, bytesToBase64 } from '../../base/bytes.ts';
import { type PhoneWithWatch, phoneWithWatch } from '../../virtual/test/phoneWithWatch.ts';
import { withPoi } from '../../virtual/watch/poiList.ts';
import { createVirtualWatch, type VirtualWatch } from '../../virtual/watch/virtualWatch.ts';
import { addPoi, setBleTransportActive } from './connector.ts';
import { resolveRegion } from './memoryMap.ts';
import { BACKUPS_DIR } from './watchBackups.ts';
import { linkedJob } from './watchJobs.ts';
import { allOrNothing, inRegion, writeWhole } from './wholeWrites.ts';

let setting: PhoneWithWatch;
let watch: VirtualWatch;
beforeEach(() => {
  setting = phoneWithWatch();
  watch = setting.plugIn('Emu', { logs: [] });
});

const APPS = 1048576;
const held = (length: number) => watch.memory.read(APPS, length);
/**
 * Goes through `linkedJob`, so a pending repair runs before the new write reads the old content.
 */
const writeApps = (image: Uint8Array) =>
  linkedJob(async () => writeWhole([inRegion('Apps', (await resolveRegion('Apps'))!, image)]));
const filled = (length: number, byte: number) => new Uint8Array(length).fill(byte);

test('a region is written after the old bytes are copied to the phone, and failures are reported', async () => {
  const { phone, port } = setting;
  const image = filled(5, 1);
  const before = held(5);
  const [copy] = await writeApps(image);
  expect(copy).toContain(`${BACKUPS_DIR}/Apps/${watch.serial}/`);
  expect(base64ToBytes(await phone.files.readBase64(copy!))).toEqual(before);

  port.control.answerNext('writeRegion', false);
  await expect(writeApps(filled(5, 2))).rejects.toThrow('refused this change');
  port.control.answerNext('writeRegion', true);
  await expect(writeApps(filled(5, 2))).rejects.toThrow('didn’t keep this change');
  await expect(writeApps(filled(40_000, 2))).rejects.toThrow('no room for this');
  // The copy on the phone comes before the write to the watch, so a phone that can't store it
  // leaves the watch as it was.
  phone.files.fail = (operation) => operation.startsWith('write');
  await expect(writeApps(filled(5, 2))).rejects.toThrow();
  expect(held(5)).toEqual(image);
});

test('a watch is repaired by its own next job, even if the cable comes out again in between', async () => {
  const { port, plugIn } = setting;
  await writeApps(filled(3000, 1));
  port.unplugAfter(3);
  await expect(writeApps(filled(3000, 2))).rejects.toThrow(/^The link to the watch broke off/);
  // The note belongs to the serial number of the first watch, so a job with another one must not
  // write the old bytes there.
  const other = plugIn('Emu', { logs: [] });
  await linkedJob(async () => {});
  expect(other.memory.read(APPS, 1)).toEqual(filled(1, 0xff));
  port.unplug(other);

  port.plugIn(watch);
  port.unplugAfter(2);
  await expect(linkedJob(async () => {})).rejects.toThrow('The cable was pulled out');
  // A chunk is 512 bytes here. The broken write had put 3 × 512 = 1536 bytes of 2 in place, and
  // the repair got 2 × 512 = 1024 of them back before the cable came out, which leaves 512 wrong
  // bytes.
  expect(held(3000)).toEqual(Uint8Array.from([...filled(1024, 1), ...filled(512, 2), ...filled(1464, 1)]));
  port.plugIn(watch);
  await linkedJob(async () => expect(held(3000)).toEqual(filled(3000, 1)));
});

test('a place added by the watch’s owner in between stays, and everything else is restored silently', async () => {
  const { port, phone } = setting;
  await writeApps(filled(3000, 1));
  const image = watch.pois;
  const pois = withPoi(image, 'Café', 45, 6, 17);
  watch.pois = pois;
  // The link breaks within the apps, which are written first, so the new list of places never
  // reaches the watch.
  port.unplugAfter(2);
  const apps = { part: 'Apps', address: APPS, image: filled(3000, 2) } as const;
  const writing = linkedJob(() => writeWhole([apps, { part: 'POIs', image, before: pois }]));
  await expect(writing).rejects.toThrow('broke off');
  port.plugIn(watch);
  watch.pois = withPoi(pois, 'Spring', 44, 6, 17);
  await linkedJob(() => addPoi('Hut', 43, 6));
  expect(watch.pois).toEqual(withPoi(withPoi(pois, 'Spring', 44, 6, 17), 'Hut', 43, 6, 17));
  expect(held(3000)).toEqual(filled(3000, 1));
  expect(phone.dialogs.alerts).toEqual([]);
});

test('what somebody else has written since then stays, and people are told once', async () => {
  const { port, phone } = setting;
  port.unplugAfter(3);
  await expect(writeApps(filled(3000, 2))).rejects.toThrow('broke off');
  // These 2000 bytes cover all 1536 that the broken write had reached. The region now matches
  // neither the old nor the new bytes, so restoring it would destroy what somebody else wrote.
  watch.memory.write(APPS, filled(2000, 3));
  port.plugIn(watch);
  for (let i = 0; i < 2; i++) await linkedJob(async () => {});
  expect(held(2000)).toEqual(filled(2000, 3));
  expect(phone.dialogs.alerts.map(({ message }) => message)).toEqual([
    expect.stringMatching(/Check on the watch: apps and workouts\.$/),
  ]);
});

test('a watch without a serial number is repaired, too', async () => {
  const { port, plugIn } = setting;
  port.unplug(watch);
  watch = plugIn('Emu', { logs: [], serial: '' });
  await writeApps(filled(3000, 1));
  port.unplugAfter(3);
  await expect(writeApps(filled(3000, 2))).rejects.toThrow('broke off');
  port.plugIn(watch);
  await linkedJob(async () => expect(held(3000)).toEqual(filled(3000, 1)));
});

test('another watch that replaces a lost one gets none of its memory', async () => {
  const { port } = setting;
  port.unplug(watch);
  port.offerBluetooth(watch);
  await port.ble.scanAndConnect();
  setBleTransportActive(true);
  const other = createVirtualWatch('Emu', { logs: [] });
  const before = other.memory.read(APPS, 3000);
  const writing = linkedJob(() =>
    allOrNothing([{ part: 'Apps', address: APPS, before: filled(3000, 1), images: [] }], async () => {
      port.loseBluetooth(watch);
      port.offerBluetooth(other);
      await port.ble.scanAndConnect();
      throw new Error('The link was lost');
    }),
  );
  await expect(writing).rejects.toThrow('Another watch is connected now');
  expect(other.memory.read(APPS, 3000)).toEqual(before);
});

test('a half-done write is reported when an earlier version didn’t keep the new bytes', async () => {
  const { phone } = setting;
  const [address, before] = [APPS, bytesToBase64(held(3000))];
  // Without the new bytes, a note can't tell a half-done write from somebody else's change. With 0
  // bytes written, the region still equals `before` and nothing is said. With 1000 it differs, so
  // it stays as it is and one alert appears.
  const note = { [watch.serial]: [{ part: 'Routes', address, before, images: [] }] };
  for (const [written, alertCount] of [
    [0, 0],
    [1000, 1],
  ] as const) {
    watch.memory.write(APPS, filled(written, 2));
    await phone.preferences.setItem('ambit.interruptedWrite.v1', JSON.stringify(note));
    await linkedJob(async () => {});
    expect(phone.dialogs.alerts).toHaveLength(alertCount);
    expect(held(written)).toEqual(filled(written, 2));
  }
});

test('a watch that refuses the repair can still run other jobs', async () => {
  const { port } = setting;
  port.unplugAfter(3);
  await expect(writeApps(filled(3000, 2))).rejects.toThrow('broke off');
  port.plugIn(watch);
  // Repair attempts have to use up both refusals, or the write below would itself be refused.
  for (let i = 0; i < 2; i++) port.control.answerNext('writeRegion', false);
  expect(await linkedJob(async () => 'done')).toBe('done');
  await writeApps(filled(3000, 3));
  expect(held(3000)).toEqual(filled(3000, 3));
});
