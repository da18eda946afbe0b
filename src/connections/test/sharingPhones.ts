import { writeGpxFile } from '../../library/files/activityFiles.ts';
import { type ActivityRow, markActivitySynced } from '../../library/store/activityStore.ts';
import { installPhone } from '../../phone/phone.ts';
import { settled } from '../../phone/test/testClock.ts';
import { installTestPhone, type TestPhone } from '../../phone/test/testPhone.ts';
import { runTalvorGearSync } from '../talvor/talvorGearSync.ts';
import { setTalvorSyncCfg } from '../talvor/talvorServer.ts';
import type { Services } from './standInServices.ts';

/** Runs the job as the app on that phone. */
export async function on<T>(phone: TestPhone, job: () => Promise<T>): Promise<T> {
  installPhone(phone);
  return job();
}

export const syncAddress = ({ address }: Services): string => `${address}/talvor/sync.php`;

/** A phone that shares its library through the server. */
export async function sharingPhone(services: Services): Promise<TestPhone> {
  const phone = installTestPhone({ now: Date.now() });
  services.connect(phone);
  await setTalvorSyncCfg({ url: syncAddress(services), token: ' secret ' });
  return phone;
}

/** Two such phones with an empty server. */
export async function twoSharingPhones(services: Services): Promise<[TestPhone, TestPhone]> {
  services.reset();
  return [await sharingPhone(services), await sharingPhone(services)];
}

/** A run that starts at the minute in the id. */
export const recordedRun = (id: string, more: Partial<ActivityRow> = {}): ActivityRow => ({
  id,
  synced_at: 1000,
  gpx_path: '',
  date: `${id.slice(0, 4)}-${id.slice(4, 6)}-${id.slice(6, 8)}T${id.slice(9, 11)}:${id.slice(11, 13)}:00.000Z`,
  duration_s: 3600,
  distance_m: 10_000,
  d_plus: 100,
  activity_type: 'Running',
  device: 'Ambit3 Peak',
  updated_at: 1000,
  energy_kcal: 0,
  ...more,
});

/** The track of such a run. */
export function trackOf(row: ActivityRow): string {
  const points = [0, 0.5, 1].map((part) => {
    const time = new Date(Date.parse(row.date) + part * row.duration_s * 1000).toISOString();
    return `<trkpt lat="${45 + part / 100}" lon="6"><time>${time}</time></trkpt>`;
  });
  const summary = `<duration>${row.duration_s}</duration><distance>${row.distance_m}</distance>`;
  return `<gpx><trk><name>${row.activity_type}</name><extensions>${summary}</extensions><trkseg>${points.join('')}</trkseg></trk></gpx>`;
}

export async function addWithTrack(phone: TestPhone, id: string, more?: Partial<ActivityRow>): Promise<void> {
  await on(phone, async () => {
    const row = recordedRun(id, more);
    const gpx_path = (await writeGpxFile(id, trackOf(row))) ?? '';
    await markActivitySynced({ ...row, gpx_path });
  });
}

/** Syncs each phone a second after its last action. */
export async function syncGear(...phones: TestPhone[]): Promise<void> {
  for (const phone of phones) {
    await phone.clock.advance(1000);
    await on(phone, runTalvorGearSync);
  }
}

export interface Mishap {
  /** The page is closed after this many writes. */
  closesAfter: number;
  /** The server handles the request with this number, but its answer gets lost. */
  losesAnswer: number;
}

/** Runs the job in a page of its own, and returns whether it succeeded. */
export async function inNewPage(
  phone: TestPhone,
  job: () => Promise<unknown>,
  { closesAfter, losesAnswer }: Mishap,
): Promise<boolean> {
  let [writes, answers] = [0, 0];
  const isClosed = (operation: string, subject: string) => {
    if (/^(write|copy|move|remove|set|run)/.test(operation) && !/^\s*SELECT/.test(subject)) writes++;
    return writes > closesAfter;
  };
  const http: typeof phone.http = Object.assign(async (request: Parameters<typeof phone.http>[0]) => {
    const answer = await phone.http(request);
    if (writes > closesAfter || ++answers === losesAnswer) throw new TypeError('The connection broke off');
    return answer;
  }, phone.http);
  const services = [phone.files, phone.preferences, phone.openDatabase];
  for (const service of services) service.fail = isClosed;
  const isDone = await on({ ...phone, http }, job).then(
    () => true,
    () => false,
  );
  await settled();
  for (const service of services) service.fail = false;
  return isDone;
}
