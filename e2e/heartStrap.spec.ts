import type { Browser, Page } from '@playwright/test';
import { findBrowser } from '../scripts/browser.js';
import { bytesToBase64 } from '../src/base/bytes.ts';
import { expect, test } from './app.ts';
import { openMorningHrv, openScreen } from './steps.ts';

test.use({
  launchOptions: { executablePath: findBrowser() ?? undefined, args: ['--enable-features=WebBluetooth'] },
});

type Sent = Record<string, unknown>;

/**
 * A simulated heart-rate strap with the public Bluetooth service. Without beats, it is out of reach. With beats of
 * length 0, it sends only a heart rate. `takeOff` removes it, because all tests share the browser that it belongs to.
 */
async function wearStrap(page: Page, browser: Browser, rrMs: number[]) {
  const devTools = (await browser.newBrowserCDPSession()) as unknown as {
    send(name: string, sent?: Sent): Promise<Sent>;
    on(name: string, heard: (event: Sent) => void): void;
  };
  const ownTools = (await page.context().newCDPSession(page)) as unknown as typeof devTools;
  const address = '0A:11:22:33:44:55';
  const uuid = (short: string) => `0000${short}-0000-1000-8000-00805f9b34fb`;
  await devTools.send('BluetoothEmulation.enable', { state: 'powered-on', leSupported: true });
  await devTools.send('BluetoothEmulation.simulatePreconnectedPeripheral', {
    address,
    name: 'HW9 24061',
    manufacturerData: [],
    knownServiceUuids: [uuid('180d')],
  });
  const { serviceId } = await devTools.send('BluetoothEmulation.addService', {
    address,
    serviceUuid: uuid('180d'),
  });
  const { characteristicId } = await devTools.send('BluetoothEmulation.addCharacteristic', {
    serviceId,
    characteristicUuid: uuid('2a37'),
    properties: { notify: true, read: true },
  });
  // Pages use this descriptor to request notifications.
  const { descriptorId } = await devTools.send('BluetoothEmulation.addDescriptor', {
    characteristicId,
    descriptorUuid: uuid('2902'),
  });
  devTools.on('BluetoothEmulation.descriptorOperationReceived', ({ type }) => {
    const answer = { descriptorId, type, code: 0, ...(type === 'read' && { data: 'AAA=' }) };
    void devTools.send('BluetoothEmulation.simulateDescriptorOperationResponse', answer);
  });
  devTools.on('BluetoothEmulation.gattOperationReceived', ({ type }) => {
    if (!rrMs.length) return;
    void devTools.send('BluetoothEmulation.simulateGATTOperationResponse', { address, type, code: 0 });
  });
  let beats = 0;
  devTools.on('BluetoothEmulation.characteristicOperationReceived', ({ type }) => {
    const rr = Math.round((rrMs[beats++ % rrMs.length]! * 1024) / 1000);
    const measured = rr ? [16, 64, rr & 255, rr >> 8] : [0, 64];
    const data = type === 'read' ? { data: bytesToBase64(Uint8Array.from(measured)) } : {};
    const answer = { characteristicId, type, code: 0, ...data };
    // The test may have ended by now.
    devTools.send('BluetoothEmulation.simulateCharacteristicOperationResponse', answer).catch(() => {});
  });
  await ownTools.send('DeviceAccess.enable');
  const prompts = new Set<unknown>();
  let picked = 0;
  ownTools.on('DeviceAccess.deviceRequestPrompted', async ({ id, devices }) => {
    const [device] = devices as { id: string }[];
    if (prompts.has(id) || !device) return;
    prompts.add(id);
    await ownTools.send('DeviceAccess.selectPrompt', { id, deviceId: device.id });
    picked++;
  });
  await page.addInitScript((isAway) => {
    let heard = 0;
    const wait = window.setTimeout;
    // Ends the two minutes of a measurement after 130 heartbeats, and shortens the search for a missing strap to two
    // seconds.
    const hurry = (work: () => void, ms = 0) => {
      const end = heard + 130;
      const look = () => (heard < end ? wait(look, 20) : work());
      return ms === 120_000 ? wait(look) : wait(work, isAway && ms === 20_000 ? 2000 : ms);
    };
    Object.assign(window, { setTimeout: hurry });
    // The simulated strap can't send anything itself. Reading a value notifies the page just as well.
    const kind = (window as unknown as { BluetoothRemoteGATTCharacteristic?: { prototype: Sent } })
      .BluetoothRemoteGATTCharacteristic?.prototype;
    if (!kind) return;
    const start = kind.startNotifications as () => Promise<unknown>;
    kind.startNotifications = async function (this: { readValue(): Promise<unknown> }) {
      await start.call(this);
      const readOn = (): Promise<unknown> => {
        heard++;
        return this.readValue().then(readOn, () => {});
      };
      void readOn();
      return this;
    };
  }, !rrMs.length);
  return { picked: () => picked, takeOff: () => devTools.send('BluetoothEmulation.disable') };
}

for (const [what, rrMs, shown] of [
  ['the beats of a real strap give their variability', [900, 940], /^RMSSD 40 ms/],
  [
    'a strap that sends no intervals is named, and the user can choose another one',
    [0],
    /only reports your heart rate/,
  ],
  ['a real strap out of reach ends the measurement', [], /^Measurement failed: The sensor doesn’t answer/],
] as const) {
  test(what, async ({ page, browser }) => {
    const { picked, takeOff } = await wearStrap(page, browser, [...rrMs]);
    await openMorningHrv(page);
    const measure = page.getByRole('button', { name: 'Measure HRV' });
    await measure.click();
    // A tap next to the browser's own prompt closes it, and answering it after that crashes Chromium.
    await expect.poll(picked).toBe(1);
    // A measurement that was abandoned mustn't get in the way of the next one.
    await page.getByRole('link', { name: 'Go back' }).click();
    await openScreen(page, 'Health');
    await measure.click();
    await expect(page.getByText(shown)).toBeVisible();
    // A strap that sent nothing useful isn't chosen automatically the next time.
    const asked = picked();
    await measure.click();
    await expect.poll(picked).toBe(rrMs.length > 1 ? asked : asked + 1);
    // Chromium sometimes crashes when a page is still reading from a removed device.
    await page.close();
    await takeOff();
  });
}
