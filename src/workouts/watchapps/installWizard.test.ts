import { expect, test } from 'vitest';
import { setBleTransportActive } from '../../devices/watch/connector.ts';
import { phoneWithWatch } from '../../virtual/test/phoneWithWatch.ts';
import { createVirtualWatch } from '../../virtual/watch/virtualWatch.ts';
import { createInstallWizard, type Install } from './installWizard.ts';

test('the sheet stays while an app is installed, and tells when that fails', async () => {
  const { phone, plugIn } = phoneWithWatch();
  plugIn('Emu', { logs: [] });
  let closed = 0;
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
  expect(closed).toBe(0);
  finish(false);
  await failing;
  expect(wizard.get()).toMatchObject({ busy: null, error: 'No room' });
  wizard.close();
  expect(closed).toBe(1);
});

test('the sport modes are read over Bluetooth as over the cable', async () => {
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
