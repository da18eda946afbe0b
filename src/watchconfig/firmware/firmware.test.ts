/*
 * Runs the firmware screen's tool and the save-a-copy lookup against a virtual phone with virtual
 * watches, from the first check to the closing dialog. Each test starts with a fresh phone, a
 * served maker address and canned answers for the Emu model, then plugs in the watches that it
 * needs. Time is the phone's own clock, so a flash moves on only when a test advances it. Many
 * tests check both the dialog's text and the state of the virtual watch, since the two could
 * disagree.
 */
import { beforeEach, expect, test } from 'vitest';
import { installPhone } from '../../phone/phone.ts';
import { applyServedSettings } from '../../phone/serviceAddresses.ts';
import { settled } from '../../phone/test/testClock.ts';
import { type PhoneWithWatch, phoneWithWatch } from '../../virtual/test/phoneWithWatch.ts';
import { firmwareImage } from '../../virtual/watch/bootloader.ts';
import { downloadFirmware, type FirmwareCheckProgress, runFirmwareCheck } from './archiveLookup.ts';
import { createFirmwareTool, type FirmwareTool } from './firmwareTool.ts';
import { downloadFirmware as downloadToFlash } from './flashLookup.ts';

const SERVICE = 'https://maker.test';
const IMAGE = `${SERVICE}/files/Emu-3.0.1.sfi`;

/**
 * The empty object only satisfies the type; beforeEach fills all three before a test uses them.
 */
let { phone, port, plugIn }: PhoneWithWatch = {} as PhoneWithWatch;
beforeEach(() => {
  ({ phone, port, plugIn } = phoneWithWatch());
  applyServedSettings({ addresses: { watchMaker: SERVICE } });
  // Model and hardware version are part of the address, so only a lookup with exactly these two
  // gets this answer. It has no upload date, which the last test expects to see as null.
  phone.http.answer(`${SERVICE}/devices/Emu/70.2.1?appkey={{DEVICE_SERVICE_APPKEY}}`, {
    json: { LatestFirmwareVersion: '3.0.1', LatestFirmwareURI: IMAGE, ReleaseType: 'Release' },
  });
  phone.http.answer(IMAGE, { bytes: firmwareImage('Emu', '3.0.1', 5000) });
});

/**
 * Opening comes before the check, so that the tool already follows the flasher's messages when a
 * flash starts.
 */
async function open(): Promise<FirmwareTool> {
  const tool = createFirmwareTool();
  tool.open();
  await tool.check();
  await settled();
  return tool;
}

/** Runs a flash until the dialog with its outcome opens, and closes that. */
async function outcome(button: string): Promise<string> {
  // Counted while the question is still open, so that only a dialog that opens after the button is
  // pressed ends the loop below.
  const before = phone.dialogs.alerts.length;
  await phone.dialogs.press(button);
  while (phone.dialogs.alerts.length === before) await phone.clock.advance(500);
  const { title, message } = phone.dialogs.open!;
  await phone.dialogs.press('OK');
  return `${title}: ${message}`;
}

test('a watch gets the firmware that was looked up, after a test that leaves it in its bootloader', async () => {
  const watch = plugIn('Emu');
  const tool = await open();
  expect(tool.get().status).toMatchObject({ currentFw: '2.4.1', latestVersion: '3.0.1', battery: 76 });
  tool.confirmStreamOnly();
  expect(await outcome('Try')).toMatch(/^The transfer works/);
  // The transfer alone leaves the old version number in place, and the watch stays in its
  // bootloader.
  expect(watch).toMatchObject({ inBootloader: true, fwVersion: '2.4.1' });
  await tool.check();
  expect(tool.get()).toMatchObject({ error: '', status: { model: 'Emu' } });
  tool.confirmCommit();
  expect(await outcome('Install')).toMatch(/^Firmware installed/);
  expect(watch).toMatchObject({ inBootloader: false, fwVersion: '3.0.1' });
  // The tool shows the success dialog before it looks up the new status, so that lookup has to
  // finish first.
  await settled();
  expect(tool.get().status?.currentFw).toBe('3.0.1');
  // Three checks and two flashes make five connections: the first check, the test, the second
  // check, the installation and the check that follows it by itself. Equal numbers of both
  // operations show that no connection is left open.
  expect(port.control.operations().filter((name) => name === 'connect')).toHaveLength(5);
  expect(port.control.operations().filter((name) => name === 'disconnect')).toHaveLength(5);
});

test('an interrupted installation can be repeated', async () => {
  const watch = plugIn('Emu');
  const tool = await open();
  tool.confirmCommit();
  await phone.dialogs.press('Install');
  await phone.clock.advance(3000);
  // The flasher reports a bare percentage here, and the tool puts the words in front of it.
  expect(tool.get().phase).toMatch(/^Sending the firmware: \d+ %$/);
  expect(phone.dialogs.asksBeforeLeaving).toBe(true);
  port.unplug(watch);
  await phone.clock.advance(500);
  // The transfer had begun, so the advice follows the error after an empty line.
  expect(phone.dialogs.open!.message).toMatch(/^The cable was pulled out\n\nIf your watch doesn’t start/);
  await phone.dialogs.press('OK');
  expect(phone.dialogs.asksBeforeLeaving).toBe(false);
  expect(watch).toMatchObject({ inBootloader: true, fwVersion: '2.4.1' });
  port.plugIn(watch);
  // No new check is needed: the status from before the interruption is still in the store, and in
  // the bootloader the watch is matched by model and hardware instead of its serial number.
  tool.confirmCommit();
  expect(await outcome('Install')).toMatch(/^Firmware installed/);
  expect(watch.fwVersion).toBe('3.0.1');
});

test.each([
  ['a test', 'Try', /^The transfer works/],
  ['a pulled cable', 'Install', /^Not installed: The cable was pulled out/],
] as const)(
  'a watch whose bootloader doesn’t report its model gets its firmware after %s and a restart of the app',
  async (_, confirm, message) => {
    const image = `${SERVICE}/files/Duck-2.1.0.sfi`;
    phone.http.answer(`${SERVICE}/devices/Duck/1.5.0?appkey={{DEVICE_SERVICE_APPKEY}}`, {
      json: { LatestFirmwareVersion: '2.1.0', LatestFirmwareURI: image },
    });
    phone.http.answer(image, { bytes: firmwareImage('Duck', '2.1.0', 5000) });
    const watch = plugIn('Duck');
    const tool = await open();
    if (confirm === 'Try') tool.confirmStreamOnly();
    else tool.confirmCommit();
    // Not awaited yet, because the cable has to be pulled while the flash is running.
    const first = outcome(confirm);
    await phone.clock.advance(3000);
    if (confirm !== 'Try') port.unplug(watch);
    expect(await first).toMatch(message);
    expect(watch.inBootloader).toBe(true);
    port.plugIn(watch);

    // The copy is a new phone object that shares the old one's parts, which plays the restart. The
    // new tool has no status, so the model and hardware must come from what was remembered at the
    // first check.
    installPhone({ ...phone });
    const again = await open();
    expect(again.get()).toMatchObject({ error: '', status: { model: 'Duck', hwVersion: '1.5.0' } });
    again.confirmCommit();
    expect(await outcome('Install')).toMatch(/^Firmware installed/);
    expect(watch).toMatchObject({ inBootloader: false, fwVersion: '2.1.0' });
  },
);

test('firmware is downloaded only over https or from this computer', async () => {
  plugIn('Emu');
  // One address for each way to fail: plain http to another host, a different protocol, and a text
  // that can't be parsed as an address at all.
  for (const address of ['http://maker.test/Emu.sfi', 'ftp://maker.test/Emu.sfi', 'Emu.sfi']) {
    await expect(downloadToFlash(address)).rejects.toThrow('doesn’t come over a secure connection');
    await expect(downloadFirmware(address, 'Emu', '3')).rejects.toThrow(
      'doesn’t come over a secure connection',
    );
  }
  // The port doesn't matter, since only the host name is compared with the computer's own names.
  phone.http.answer('http://127.0.0.1:5182/Emu.sfi', { bytes: firmwareImage('Emu', '3.0.1', 5000) });
  expect(await downloadToFlash('http://127.0.0.1:5182/Emu.sfi')).toContain('Emu.sfi');
});

test('only complete firmware is installed, and only on the watch that it was looked up for', async () => {
  const checked = plugIn('Emu');
  const tool = await open();
  const flash = () => {
    tool.confirmCommit();
    return outcome('Install');
  };
  port.unplug(checked);
  expect(await flash()).toMatch(/^Not installed: No watch is connected/);
  // Same model, but another watch. Outside the bootloader the serial numbers decide, so an equal
  // model isn't enough.
  const twin = plugIn('Emu');
  // The advice for a watch that doesn't start would only cause worry here.
  expect(await flash()).toMatch(
    /^Not installed: Another watch is connected now .*Nothing was written to it\.$/,
  );
  port.unplug(twin);
  port.plugIn(checked);
  await tool.check();
  tool.confirmCommit();
  port.unplug(checked);
  port.plugIn(twin);
  // Deliberately not awaited. This check may replace the stored status with the twin's while the
  // question is open, yet the installation must stay tied to the watch that the question was
  // about.
  tool.check();
  expect(await outcome('Install')).toMatch(/^Not installed: Another watch is connected now/);
  port.unplug(twin);
  port.plugIn(checked);
  await tool.check();
  // The right first six characters, but only 30 bytes in all, which is below the minimum of 33.
  phone.http.answer(IMAGE, { text: 'SFI2ST and too little after it' });
  expect(await flash()).toMatch(/^Not installed: What was downloaded isn’t firmware/);
  // Holds for every refusal so far: each came before the flasher was called.
  expect(port.control.operations()).not.toContain('firmwareFlash');
  // A complete image for another model passes the check of the download, so here it is the watch
  // that refuses it.
  phone.http.answer(IMAGE, { bytes: firmwareImage('Finch', '3.0.1', 5000) });
  expect(await flash()).toMatch(/^Not installed: The watch refused this firmware/);
  expect(checked.fwVersion).toBe('2.4.1');
});

test('a watch in its bootloader is recognised by its USB product id, or not at all', async () => {
  // Put into its bootloader before this phone has ever checked it, so nothing is remembered that
  // could name its model.
  plugIn('Duck').inBootloader = true;
  const tool = await open();
  expect(tool.get()).toMatchObject({
    status: null,
    error: expect.stringMatching(
      /^This watch is waiting for firmware, and until then its model can’t be read/,
    ),
  });
});

test('the newest firmware can be saved as a file with a safe name', async () => {
  plugIn('Emu');
  const reports: FirmwareCheckProgress[] = [];
  await runFirmwareCheck((progress) => reports.push(progress));
  expect(reports.map(({ phase }) => phase)).toEqual(['connecting', 'reading', 'checking', 'done']);
  expect(reports.at(-1)).toMatchObject({
    firmwareInfo: {
      latestFirmwareVersion: '3.0.1',
      uploadDate: null,
      releaseType: 'Release',
      downloadUri: IMAGE,
    },
  });
  const parts: number[] = [];
  // The slashes turn into underscores and the dots stay: "/../../3" becomes "_.._.._3", which can
  // no longer climb out of a folder.
  await downloadFirmware(IMAGE, 'Emu', '/../../3', (received, total) => parts.push(received / total));
  expect(phone.fileDialogs.savedAs[0]?.fileName).toBe('Emu__.._.._3_firmware.bin');
  expect(parts.at(-1)).toBe(1);
  phone.http.answer(IMAGE, { status: 206 });
  await expect(downloadFirmware(IMAGE, 'Emu', '3')).rejects.toThrow('couldn’t be downloaded (HTTP 206)');
});
