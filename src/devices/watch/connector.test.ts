/*
 * Runs the connector against a virtual watch, with a clock and files that the tests control.
 * Before each test, phoneWithWatch supplies a phone and a port. The tests plug watches into that
 * port, then look at the job count, the error codes, the saved copies and what the watch holds.
 */
import { beforeEach, expect, test } from 'vitest';
import { base64ToBytes, bytesToBase64 } from '../../base/bytes.ts';
import type { TestPhone } from '../../phone/test/testPhone.ts';
import { phoneWithWatch } from '../../virtual/test/phoneWithWatch.ts';
import { createVirtualWatch } from '../../virtual/watch/virtualWatch.ts';
import type { WatchPort } from '../../virtual/watch/watchPort.ts';
import * as watch from './connector.ts';

let phone: TestPhone;
let port: WatchPort;

beforeEach(() => {
  ({ phone, port } = phoneWithWatch());
});

test('a watch counts as busy until every job is closed, or for five minutes', async () => {
  port.plugIn(createVirtualWatch('Emu'));
  await watch.connect();
  await watch.connect();
  await watch.disconnect();
  expect(watch.isWatchJobRunning()).toBe(true);
  // Exactly 300,000 ms is already too long, since the age has to stay below the limit. One job is
  // still open here, and the next connect drops it from the count.
  await phone.clock.advance(300_000);
  expect(watch.isWatchJobRunning()).toBe(false);
  await watch.connect();
  await watch.disconnect();
  // One disconnect too many leaves the count at 0, not -1, so the connect after it still shows as
  // a running job.
  await watch.disconnect();
  expect(watch.isWatchJobRunning()).toBe(false);
  await watch.connect();
  expect(watch.isWatchJobRunning()).toBe(true);
});

test('a watch that ended its Bluetooth link gives another error than no watch at all', async () => {
  const peak = createVirtualWatch('Emu');
  port.plugIn(peak);
  await watch.connect();
  await watch.disconnect();
  port.unplug(peak);
  await expect(watch.connect()).rejects.toMatchObject({ code: 'AMBIT_NOT_FOUND' });

  watch.setBleTransportActive(true);
  // The watch is unplugged, so its details can't be read and the fallback name comes back. 5267 is
  // 0x1493.
  expect(await watch.connect()).toEqual({ name: 'Suunto Ambit', vendorId: 5267, productId: 0 });
  await watch.disconnect();
  watch.setBleTransportActive(false);
  await expect(watch.connect()).rejects.toMatchObject({ code: 'BLE_CLOSED' });
  // The failed connect threw before its job was counted.
  expect(watch.isWatchJobRunning()).toBe(false);
});

test('sport modes are written only once the phone has a copy of the old ones', async () => {
  phone.clock.set(Date.UTC(2026, 5, 15, 12));
  const peak = createVirtualWatch('Emu', { serial: 'A 1/2' });
  port.plugIn(peak);
  await watch.connect();
  const first = await watch.readCustomModesRaw();
  const changed = base64ToBytes(first);
  changed[changed.length - 1] = 0;
  const second = bytesToBase64(changed);
  expect(await watch.writeCustomModesRaw(second)).toBe(true);
  const folder = `${watch.BACKUPS_DIR}/CustomModes/A_1_2`;
  const [copy] = await phone.files.list(folder);
  expect(copy?.name).toBe('CustomModes_pre_20260615T120000000Z.bin');
  expect(await phone.files.readBase64(copy!.path)).toBe(first);

  // No copy can be made now, and reading the watch again shows that it still holds the second
  // image.
  phone.files.fail = (operation) => operation.startsWith('write');
  await expect(watch.writeCustomModesRaw(first)).rejects.toThrow(/^Could not save a copy .* \(.+\)$/);
  expect(await watch.readCustomModesRaw()).toBe(second);
});

test('the oldest copies are deleted, but never the one just made', async () => {
  const base = Date.UTC(2026, 0, 1);
  for (let day = 1; day <= 31; day++) {
    await watch.saveWatchBackup('POIs', 'AAAA', '', new Date(base + day * 86_400_000));
  }
  // The phone's clock was set back.
  const path = await watch.saveWatchBackup('POIs', 'BBBB', '', new Date(base));
  const names = (await phone.files.list(`${watch.BACKUPS_DIR}/POIs/unknown`)).map(({ name }) => name).sort();
  // Of 32 copies 30 remain: the new one of 1 January and the 29 from 4 January to 1 February.
  expect(names).toHaveLength(30);
  expect(path).toContain(names[0]);
  expect(names[1]).toContain('20260104');
});
