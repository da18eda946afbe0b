/*
 * Runs the device links against virtual watches on a test phone and checks the resulting Home
 * state. Each test gets its own phone, port, store and links, so no link or running attempt is
 * carried over in them.
 */
import { beforeEach, expect, test } from 'vitest';
import { createStore } from '../base/store.ts';
import { isBleTransportActive } from '../devices/watch/connector.ts';
import { withWatch } from '../devices/watch/watchJobs.ts';
import type { TestPhone } from '../phone/test/testPhone.ts';
import { phoneWithWatch } from '../virtual/test/phoneWithWatch.ts';
import { createVirtualWatch } from '../virtual/watch/virtualWatch.ts';
import type { WatchPort } from '../virtual/watch/watchPort.ts';
import { createDeviceLinks, type DeviceLinks, reconnectAddress } from './deviceLinks.ts';
import { type HomeStore, initialHomeState } from './homeState.ts';

let phone: TestPhone;
let port: WatchPort;
let state: HomeStore;
let links: DeviceLinks;

beforeEach(() => {
  ({ phone, port } = phoneWithWatch());
  state = createStore(initialHomeState);
  links = createDeviceLinks(state, { onWatchLinked() {}, onWatchReturned() {}, onGarminLinked() {} });
});

test('a watch that reconnects and leaves again during a job leaves no trace, and the next one links', async () => {
  const [first, second] = [createVirtualWatch('Emu'), createVirtualWatch('Finch')];
  let end = () => {};
  const ended = new Promise<void>((resolve) => {
    end = resolve;
  });
  // Occupies the watch queue until `end` is called, so the reconnect below has to wait its turn.
  const job = withWatch(() => ended);
  const linking = links.handleReconnected('AA:1');
  // `overBle` is still false here. The disconnect counts only because `handleReconnected` marked
  // the watch as returning before it queued its job. Once that job runs, it finds its attempt
  // outdated and leaves Bluetooth off.
  links.handleDisconnected('gone');
  end();
  await Promise.all([job, linking]);
  expect(state.get()).toMatchObject({ status: 'connect-error', overBle: false, watch: null });
  expect(isBleTransportActive()).toBe(false);

  for (const watch of [first, second]) port.offerBluetooth(watch);
  await links.handleBleConnect();
  expect(state.get()).toMatchObject({ status: 'connected', watch: { serial: first.serial } });
});

test('another Dedozev does not show the track of the previous one', async () => {
  // Both have the same name, so only the serial can tell them apart.
  const [first, second] = [createVirtualWatch('Hoopoe'), createVirtualWatch('Hoopoe')];
  port.offerBluetooth(first);
  await links.handleBleConnect();
  expect(state.get()).toMatchObject({ watch: { serial: first.serial }, deviceLog: { serial: first.serial } });
  port.plugIn(second);
  // Linking by cable reads no track, so an old one would stay in the state if the changed serial
  // didn't clear it.
  await links.connectFlow('ambit');
  expect(state.get()).toMatchObject({ watch: { serial: second.serial }, deviceLog: null });
});

test('the phone waits for the watch that was linked, not the one that was requested', async () => {
  const [asked, near] = [createVirtualWatch('Emu'), createVirtualWatch('Finch')];
  // Without the call for a given address, a request for `asked` can end at `near`, the only watch
  // on offer.
  phone.native.modules.AmbitBleModule = { ...port.ble, scanAndConnectTo: undefined };
  port.offerBluetooth(near);
  await links.handleBleConnect(asked.address);
  expect(state.get().bleAddress).toBe(near.address);
  expect(await reconnectAddress.get()).toBe(near.address);
});
