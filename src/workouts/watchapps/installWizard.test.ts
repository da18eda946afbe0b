/*
 * Drives the install wizard against a virtual phone and watch, from reading the sport modes to the
 * choice of a field. The first test replaces the install with a promise that it settles itself, to
 * look at the wizard halfway through. The second runs the real install and swaps the watch between
 * the choice of a screen and that of a field. The last only reads modes, over the other transport.
 */
import { expect, test } from 'vitest';
import { setBleTransportActive } from '../../devices/watch/connector.ts';
import { phoneWithWatch } from '../../virtual/test/phoneWithWatch.ts';
import { appsByMode, heldApps } from '../../virtual/watch/appsMemory.ts';
import { ruleProgram } from '../../virtual/watch/ruleProgram.ts';
import { createVirtualWatch } from '../../virtual/watch/virtualWatch.ts';
import { installCompiledApp } from './installApp.ts';
import { createInstallWizard, type Install } from './installWizard.ts';

test('the sheet stays open while an app is being installed, and reports a failure', async () => {
  const { phone, plugIn } = phoneWithWatch();
  plugIn('Emu', { logs: [] });
  let closed = 0;
  // `chooseField` calls the install before its first await, so by the time `finish(false)` runs,
  // this already settles the wizard's promise.
  let finish = (_isInstalled: boolean) => {};
  const install: Install = (_, report) =>
    new Promise((resolve) => {
      finish = (isInstalled) => {
        if (!isInstalled) report({ phase: 'error', error: 'No room' });
        resolve(isInstalled);
      };
    });
  const wizard = createInstallWizard(install, 'Apps', () => closed++);
  await phone.clock.during(wizard.readModes());
  wizard.chooseMode(0);
  wizard.chooseDisplay(0);
  const failing = wizard.chooseField(0);
  wizard.close();
  // The wizard is still busy installing, so closing has no effect yet.
  expect(closed).toBe(0);
  finish(false);
  await failing;
  expect(wizard.get()).toMatchObject({ busy: null, error: 'No room' });
  wizard.close();
  expect(closed).toBe(1);
});

test('an app that was meant for another watch isn’t installed, and the sheet asks again', async () => {
  const { phone, port, plugIn } = phoneWithWatch();
  const chosen = plugIn('Emu', { logs: [] });
  const app = { binary: ruleProgram([31], 400), activityId: 3, name: 'Tides' };
  const wizard = createInstallWizard(
    (place, report) => installCompiledApp(app, place, report),
    'Apps',
    () => {},
  );
  await phone.clock.during(wizard.readModes());
  wizard.chooseMode(1);
  wizard.chooseDisplay(1);
  port.unplug(chosen);
  const twin = plugIn('Emu', { logs: [] });
  await phone.clock.during(wizard.chooseField(0));
  // The place carries the serial number of the first watch, and `installCompiledApp` checks it
  // before it reads or writes any apps.
  expect(heldApps(twin)).toEqual([]);
  // Reading the modes again clears the chosen mode but leaves the error, so the message is still
  // there when the wizard asks again.
  expect(wizard.get()).toMatchObject({
    busy: null,
    mode: null,
    error: expect.stringMatching(/^Another watch is connected/),
  });
  wizard.chooseMode(1);
  wizard.chooseDisplay(1);
  await phone.clock.during(wizard.chooseField(0));
  expect(appsByMode(twin)).toEqual({ Windsurfing: ['Tides'] });
});

test('the sport modes can also be read over Bluetooth', async () => {
  const { phone, port } = phoneWithWatch();
  port.offerBluetooth(createVirtualWatch('Emu', { logs: [] }));
  await port.ble.scanAndConnect();
  setBleTransportActive(true);
  const wizard = createInstallWizard(
    async () => true,
    'Apps',
    () => {},
  );
  await phone.clock.during(wizard.readModes());
  expect(wizard.get().modes[0]?.settings.name).toBe('Running');
});
