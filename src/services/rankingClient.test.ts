import { afterAll, beforeEach, expect, test } from 'vitest';
import { startServices } from '../connections/test/standInServices.ts';
import { applyServedSettings } from '../phone/serviceAddresses.ts';
import { installTestPhone, type TestPhone } from '../phone/test/testPhone.ts';
import {
  bdvLogin,
  fetchBdvSupports,
  getBdvAccount,
  summarizeBdvAnswer,
  uploadSessionToBdv,
} from './rankingClient.ts';

const services = await startServices();
afterAll(services.close);

let phone: TestPhone;
beforeEach(() => {
  phone = installTestPhone();
  services.connect(phone);
});

test('signs in, lists the boards, and sends a session with a name that fits its content', async () => {
  const account = await bdvLogin(' camille ', 'p w');
  expect(account).toMatchObject({ idUser: '42', name: 'Camille Le Goff' });
  expect(await getBdvAccount()).toEqual(account);
  // bdvLogin returns the placeholder for the build's key but stores an empty key, and
  // getBdvAccount puts the placeholder back. That is why both accounts are equal although the
  // stored entry has no key.
  expect((await phone.secrets.get('pellisar_basedevitesse'))?.password).not.toContain('KEY');
  const [board] = await fetchBdvSupports(account.key, account.idUser);
  // The client drops .xml, turns picked_route_ into session_ and takes the extension from the
  // content, which gives session_lake.gpx.
  const path = `${phone.files.caches}/picked_route_lake.xml`;
  await phone.files.writeText(path, '<?xml version="1.0"?><gpx version="1.1"/>');
  const { status, summary, isAccepted } = await uploadSessionToBdv(
    account.key,
    account.idUser,
    board!.id,
    path,
  );
  expect([status, isAccepted]).toEqual([200, true]);
  expect(summary).toBe('The activity was sent to basedevitesse.\n\nSession enregistrée session_lake.gpx');
  // The status is 200 for the empty file too, so acceptance depends on a result number in the
  // answer or its final address.
  await phone.files.writeText(path, '');
  expect(await uploadSessionToBdv(account.key, account.idUser, board!.id, path)).toMatchObject({
    status: 200,
    summary: 'basedevitesse did not accept the activity.\n\nFichier illisible',
    isAccepted: false,
  });
  services.fail('ranking', 'down', { times: 1 });
  const refused = await uploadSessionToBdv(account.key, account.idUser, board!.id, path);
  expect(refused).toMatchObject({ status: 503, isAccepted: false });
});

test('explains why a sign-in fails', async () => {
  await expect(bdvLogin('camille', 'wrong')).rejects.toThrow(
    'basedevitesse refused the user name or the password.',
  );
  await expect(bdvLogin(' ', 'x')).rejects.toThrow('Enter your basedevitesse user name and password.');
  services.fail('ranking', 'down', { times: 1 });
  await expect(bdvLogin('camille', 'x')).rejects.toThrow(
    'basedevitesse can’t sign you in at the moment (HTTP 503).',
  );
  services.fail('ranking', 'nonsense', { times: 1 });
  await expect(bdvLogin('camille', 'x')).rejects.toThrow('can’t sign you in at the moment.');
  // Empty settings take away the build's key, and no typed key is given, so bdvLogin fails before
  // it sends anything.
  applyServedSettings({});
  await expect(bdvLogin('camille', 'x')).rejects.toThrow(/^basedevitesse also needs a key/);
  expect(await getBdvAccount()).toBeNull();
});

test('an answer is shown without its markup', () => {
  const html = '<style>p{}</style><script>x</script><p>Bravo&nbsp;!</p>\n<b>1er</b>';
  expect(summarizeBdvAnswer(200, null, html)).toBe(
    'basedevitesse did not accept the activity.\n\nBravo ! 1er',
  );
});
