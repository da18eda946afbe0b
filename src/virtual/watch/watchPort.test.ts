/*
 * Checks the virtual port through its cable and Bluetooth calls: reading logs, writing memory,
 * places and settings, losing a link and reconnecting. A fresh phone and port precede each test,
 * so no link, pairing or delay carries over. A watch has to be plugged in or offered first, and
 * then `connect` or a scan opens the link that the other calls use.
 */
import { beforeEach, expect, test } from 'vitest';
import { base64ToBytes, bytesToBase64 } from '../../base/bytes.ts';
import { installTestPhone, type TestPhone } from '../../phone/test/testPhone.ts';
import { type Codename, watchModels } from './models.ts';
import { createVirtualWatch, recordActivity, watchFromText, watchToText } from './virtualWatch.ts';
import { createWatchPort, type WatchPort } from './watchPort.ts';

let phone: TestPhone;
let port: WatchPort;
const on = (codename: Codename) => {
  const watch = createVirtualWatch(codename, { logs: [] });
  port.plugIn(watch);
  return watch;
};

beforeEach(() => {
  phone = installTestPhone();
  port = createWatchPort();
});

test('new logs arrive in the same order as GPX, FIT and SML, without the known ones', async () => {
  const watch = on('Emu');
  await recordActivity(watch, 'run');
  await recordActivity(watch, 'poolSwim');
  await port.usb.connect();

  const all = await port.usb.getLogs([]);
  const ids = all.map((gpx) => /<time>([^.]+)/.exec(gpx)![1]!.replace(/[-:]/g, ''));
  expect(new Set(ids).size).toBe(2);

  // One id belongs to the run and the other to no log on this watch, so just the pool swim is left
  // and the unknown id does no harm.
  const [text, ...others] = await port.usb.getLogs([ids[0]!, 'garmin_etrex_1']);
  expect(others).toEqual([]);
  expect(text).toContain('<pool_lengths>');
  const [fit] = await port.usb.getLogFits();
  expect(new TextDecoder().decode(base64ToBytes(fit!).subarray(8, 12))).toBe('.FIT');
  const modes = await port.usb.readCustomModesRaw();
  expect(base64ToBytes(modes)).toHaveLength(12288);
  const [sml] = await port.usb.getLogSmlFiles!(`${phone.files.caches}/sml_tmp`, '{"4":"Lanes & coffee"}');
  expect(await phone.files.readText(sml!)).toContain('<Activity>Lanes &amp; coffee</Activity>');
  expect(await port.usb.markReadLogsSynced()).toBe(1);
});

test.each(Object.keys(watchModels) as Codename[])(
  '%s returns what was written, even after a restart',
  async (codename) => {
    const watch = on(codename);
    await port.usb.connect();
    // 7 is odd, so the pattern runs through all 256 byte values before it repeats: byte 37 is 259
    // & 255 = 3. A read that is off by a few bytes can't match.
    const bytes = Uint8Array.from({ length: 5000 }, (_, i) => (i * 7) & 255);
    const first = watch.model.generation === 'first';
    const written = first
      ? await port.usb.writeLegacyRegion(8192 + 100, bytesToBase64(bytes), 0xffffffff)
      : await port.usb.writeRegion(20480 + 100, bytesToBase64(bytes), bytes.length);
    expect(written).toBe(true);
    await port.usb.addPoi('Café du port', 47.5, -3.1, 5);

    // The new object knows just what the text holds. It needs its own `connect`, as unplugging
    // ended the link.
    port.unplug(watch);
    const again = watchFromText(watchToText(watch));
    port.plugIn(again);
    await port.usb.connect();
    const read = first
      ? await port.usb.readLegacyRegion(8192 + 100, bytes.length)
      : await port.usb.readRegion(20480 + 100, bytes.length);
    expect(base64ToBytes(read)).toEqual(bytes);
    // `atob` gives one character for each byte, so an accented letter may not come back as one.
    // The check uses the plain part of the name.
    const places = first ? await port.usb.readLegacyNav() : atob(await port.usb.readPoiListRaw());
    expect(places).toContain('du port');
  },
);

test('writing settings changes only the given entries', async () => {
  on('Emu');
  await port.usb.connect();
  const before = base64ToBytes(await port.usb.readSettingsRaw());
  const magic = before.subarray(6, 14);
  // Entry 26 is the highest heart rate.
  await port.usb.writeSettingsRaw(bytesToBase64(new Uint8Array([0, 0, 0, 0, 0, 1, ...magic, 26, 1, 175])));
  const after = base64ToBytes(await port.usb.readSettingsRaw());
  const changed = [...before.keys()].filter((i) => before[i] !== after[i]);
  expect(after).toHaveLength(before.length);
  // An entry's value comes two bytes after its number, so the one changed byte must follow a 26
  // and hold 175.
  expect(changed.map((i) => [before[i - 2], after[i]])).toEqual([[26, 175]]);
});

test('pulling the cable or closing the link makes every call under way fail', async () => {
  const watch = on('Emu');
  port.control.delay(1000);
  // The call ends when the phone's clock has moved on, so it is started first and awaited after
  // the advance. Awaiting it straight away would hang.
  const connected = port.usb.connect();
  await phone.clock.advance(1000);
  await connected;

  const pulled = [port.usb.getLogs([]), port.usb.readRegion(0, 4)];
  port.unplug(watch);
  for (const call of pulled) await expect(call).rejects.toThrow('The cable was pulled out');

  port.plugIn(watch);
  const back = port.usb.connect();
  await phone.clock.advance(1000);
  await back;
  const write = port.usb.writeRegion(20480, bytesToBase64(new Uint8Array(4)), 4);
  // Just `disconnect` loses its delay, so it overtakes the write that still waits.
  port.control.delay(0, 'disconnect');
  await port.usb.disconnect();
  await expect(write).rejects.toThrow('The link to the watch was closed');
  // Gives the rejected write time to run late, and shows that its zeros never reached the watch.
  await phone.clock.advance(2000);
  expect(watch.memory.read(20480, 2)).not.toEqual(new Uint8Array(2));
});

test('a cable link stays with its watch while another one connects by Bluetooth', async () => {
  const [first, second] = [on('Emu'), createVirtualWatch('Finch')];
  await port.usb.connect();
  port.offerBluetooth(second);
  expect(await port.ble.scanAndConnect()).toBe(second.address);
  expect((await port.usb.getDeviceInfo()).serial).toBe(first.serial);
  port.unplug(first);
  await expect(port.usb.getDeviceInfo()).rejects.toThrow('The cable was pulled out');
  // The ended cable link still takes the calls until `disconnect` clears it. Then they go over
  // Bluetooth.
  await port.usb.disconnect();
  expect((await port.usb.getDeviceInfo()).serial).toBe(second.serial);
});

test('a paired watch reconnects by itself', async () => {
  const watch = createVirtualWatch('Jabiru');
  const heard: string[] = [];
  port.ble.on('AmbitBleReconnected', ({ address }) => heard.push(address));
  port.ble.on('AmbitBleSyncRequested', () => heard.push('sync'));
  port.ble.on('AmbitBleDisconnected', ({ reason }) => heard.push(reason));
  port.offerBluetooth(watch);
  await port.ble.armAutoReconnect!(await port.ble.scanAndConnect());
  // Sends the sync event because the watch is linked. After the loss, the same request offers the
  // watch again, and as it is armed the phone links it and reports its address.
  port.requestSync(watch);
  port.loseBluetooth(watch, 'adapter_off');
  port.requestSync(watch);
  expect(heard).toEqual(['sync', 'adapter_off', watch.address]);
});
