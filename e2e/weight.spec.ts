import { expect, test } from './app.ts';
import { onDesk } from './desk.ts';
import { connectIntervals, openScreen } from './steps.ts';

test('a scale is set up once, and then records each weigh-in by itself', async ({ page, standIns }) => {
  const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
  // Reads the log anew at each call, so that `expect.poll` can repeat it until the upload arrives.
  const sent = () =>
    standIns
      .log('intervals')
      .flatMap(({ method, path, body }) =>
        method === 'PUT' ? [{ day: path.split('/').at(-1), ...JSON.parse(body) }] : [],
      );
  await page.goto('/');
  await connectIntervals(page);
  await openScreen(page, 'Weight');
  await page.getByRole('button', { name: 'Bluetooth scale: tap to set up' }).click();
  await press('Search');
  await onDesk(page, 'The neighbours’ scale', 'on');
  await onDesk(page, 'Bathroom scale', 'on');
  await page
    .getByRole('button', { name: /^Etekcity scale/ })
    .first()
    .click();
  await expect(page.getByText(/^The scale sent 7\d\.\d\d kg/)).toBeVisible();
  // Height and sex come from intervals.icu.
  await press('Yes, it matches');
  // The scale must go off first, so that switching it on again below counts as a new weigh-in.
  await onDesk(page, 'Bathroom scale', 'off');
  await expect(page.getByRole('button', { name: /^Bluetooth scale: listening/ })).toBeVisible();

  await onDesk(page, 'Bathroom scale', 'on');
  const fresh = await page.getByText(/^New weigh-in: /).textContent();
  const weight = fresh!.replace('New weigh-in: ', '');
  await expect(page.getByText(weight, { exact: true }).first()).toBeVisible();
  await expect(page.getByText('Body composition (estimated)')).toBeVisible();
  // The list must hold exactly one upload. Precision 1 accepts a difference below 0.05, so 72.3 on
  // the page matches 72.34 in the upload.
  await expect.poll(sent).toMatchObject([{ weight: expect.closeTo(Number.parseFloat(weight), 1) }]);

  await onDesk(page, 'Bathroom scale', 'off');
  await onDesk(page, 'Bathroom scale', 'other-on');
  await expect(page.getByText(/^6\d\.\d kg: is that you\?$/)).toBeVisible();
  await press('Somebody else');
  await expect(page.getByText('Scale, somebody else')).toBeVisible();
  expect(sent()).toHaveLength(1);

  await press('Add a weigh-in');
  // The decimal comma must be understood: 71,5 is shown and uploaded as 71.5.
  await page.getByRole('textbox', { name: 'Weight' }).fill('71,5');
  await press('Save');
  await expect(page.getByText('71.5 kg', { exact: true }).first()).toBeVisible();
  await expect.poll(sent).toContainEqual(expect.objectContaining({ weight: 71.5 }));
  await page.getByRole('button', { name: /^Remove 71.5 kg/ }).click();
  await expect(page.getByText('71.5 kg', { exact: true })).toHaveCount(0);
  await expect(page.getByText(weight, { exact: true }).first()).toBeVisible();
});
