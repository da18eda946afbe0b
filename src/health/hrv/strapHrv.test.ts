import { expect, test } from 'vitest';
import { installTestPhone } from '../../phone/test/testPhone.ts';
import { createChestStrap } from '../../virtual/body/chestStrap.ts';
import { measureHrv } from './strapHrv.ts';

test('two minutes with a strap show how much the beats vary', async () => {
  const phone = installTestPhone();
  await expect(measureHrv()).rejects.toThrow('native-missing');
  const strap = createChestStrap();
  phone.native.modules.HrStrap = strap.module;
  await expect(measureHrv()).rejects.toThrow('No heart-rate strap found');

  strap.wear(true);
  const measured = measureHrv();
  await phone.clock.advance(120_000);
  const { ok, name, durationS, rmssdMs, meanHrBpm } = await measured;
  expect([ok, name]).toEqual([true, 'HW9 24061']);
  expect(durationS).toBeGreaterThan(115);
  expect(rmssdMs).toBeGreaterThan(30);
  expect(rmssdMs).toBeLessThan(60);
  expect(Math.round(meanHrBpm! / 10)).toBe(5);

  // The strap is taken off at once, and after ten beats.
  for (const [ms, trouble] of [
    [500, 'no beats'],
    [11_000, 'cut'],
  ] as const) {
    const broken = measureHrv();
    await phone.clock.advance(ms);
    strap.wear(false);
    await phone.clock.advance(120_000);
    expect(await broken).toMatchObject({ ok: false, trouble });
    strap.wear(true);
  }

  // A heart that follows deep breaths, one that skips a beat now and then, one that always does, and a strap that loses
  // contact.
  for (const [rrOf, trouble] of [
    [(i: number) => 900 + 210 * Math.sin(i / 2), null],
    [(i: number) => [600, 1300][i % 20] ?? 900, null],
    [(i: number) => [600, 1300, 900][i % 3]!, 'uneven'],
    [(i: number) => (i < 70 ? 900 : [400, 1500, 1000, 700][i % 4]!), 'uneven'],
  ] as const) {
    const rrMs = Array.from({ length: 133 }, (_, i) => rrOf(i));
    phone.native.modules.HrStrap = { measure: async () => ({ rrMs, mac: '', name: '' }) };
    expect(await measureHrv()).toMatchObject({ ok: !trouble, trouble });
  }
});
