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

test('signs in, lists the boards and sends a session named by what it holds', async () => {
  const account = await bdvLogin(' camille ', 'p w');
  expect(account).toMatchObject({ idUser: '42', name: 'Camille Le Goff' });
  expect(await getBdvAccount()).toEqual(account);
  expect((await phone.secrets.get('pellisar_basedevitesse'))?.password).not.toContain('KEY');
  const [board] = await fetchBdvSupports(account.key, account.idUser);
  const path = `${phone.files.caches}/picked_route_lake.xml`;
  await phone.files.writeText(path, '<?xml version="1.0"?><gpx version="1.1"/>');
  const { status, summary } = await uploadSessionToBdv(account.key, account.idUser, board!.id, path);
  expect(status).toBe(200);
  expect(summary).toMatch(
    /^File sent: session_lake\.gpx\nHTTP 200\nFinal URL: .*\nIDresultat : \d+\n\nSession enregistrée session_lake\.gpx$/,
  );
  services.fail('ranking', 'down', { times: 1 });
  const refused = await uploadSessionToBdv(account.key, account.idUser, board!.id, path);
  expect(refused.summary).toMatch(/^The service did not take the file session_lake\.gpx\nHTTP 503\n/);
});

test('says why a sign-in fails', async () => {
  await expect(bdvLogin('camille', 'wrong')).rejects.toThrow(
    'basedevitesse refused the user name or the password.',
  );
  await expect(bdvLogin(' ', 'x')).rejects.toThrow('Enter your basedevitesse user name and password.');
  services.fail('ranking', 'down', { times: 1 });
  await expect(bdvLogin('camille', 'x')).rejects.toThrow('basedevitesse answered HTTP 503.');
  applyServedSettings({});
  await expect(bdvLogin('camille', 'x')).rejects.toThrow(/^This version lacks/);
  expect(await getBdvAccount()).toBeNull();
});

test('an answer is told without its markup', () => {
  const html = '<style>p{}</style><script>x</script><p>Bravo&nbsp;!</p>\n<b>1er</b>';
  expect(summarizeBdvAnswer(200, null, html)).toBe(
    'HTTP 200\nFinal URL: ?\nIDresultat : none\n\nBravo ! 1er',
  );
});
