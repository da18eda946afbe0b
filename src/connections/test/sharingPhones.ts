import { installPhone } from '../../phone/phone.ts';
import { installTestPhone, type TestPhone } from '../../phone/test/testPhone.ts';
import { setTalvorSyncCfg } from '../talvor/talvorServer.ts';
import type { Services } from './standInServices.ts';

/** Does the job as the app on that phone. */
export async function on<T>(phone: TestPhone, job: () => Promise<T>): Promise<T> {
  installPhone(phone);
  return job();
}

export const syncAddress = ({ address }: Services): string => `${address}/talvor/sync.php`;

/** A phone whose user shares everything on one server. */
export async function sharingPhone(services: Services): Promise<TestPhone> {
  const phone = installTestPhone({ now: Date.now() });
  services.connect(phone);
  await setTalvorSyncCfg({ url: syncAddress(services), token: ' secret ' });
  return phone;
}
