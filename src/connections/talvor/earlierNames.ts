import { getAllRecordings } from '../../library/store/activityStore.ts';
import { talvorUid } from '../../library/store/activityUid.ts';
import { phone } from '../../phone/phone.ts';
import { flag, preference, textsByKey } from '../../phone/preferences.ts';
import { isUsualName, nameAll } from './trackNames.ts';

/** The previous version kept the names of recordings in preferences, with notes on what was still to be exchanged. */

const names = ['taken', 'otherNames'].map((name) => preference(`talvor.sync.${name}`, textsByKey, {}));
const others =
  'claims settledClaims missingTracks missingFits lostTracks lostFits fuller lastLook refusesFits';
/** The previous version sets this at its first exchange. */
const hasEarlierNotes = preference('talvor.sync.repull.kcal1', flag, false);

/** Gives the recordings the names that they have on the server. Everything is then pulled again. */
export async function adoptEarlierNames(): Promise<void> {
  if (!(await hasEarlierNotes.get())) return;
  const noted = Object.assign({}, ...(await Promise.all(names.map((one) => one.get()))));
  const used = new Set(Object.values(noted));
  const rows = (await getAllRecordings()).filter(
    ({ uid, device, date }) => !uid && isUsualName(talvorUid(device, date)),
  );
  for (const row of rows.sort((one, other) => other.duration_s - one.duration_s)) {
    const usual = talvorUid(row.device, row.date);
    const withSecond = `${row.device}|${row.date.slice(0, 19)}`;
    row.uid = noted[row.id] ?? (used.has(usual) ? withSecond : usual);
    used.add(row.uid);
  }
  await nameAll(rows);
  const notes = ['lastPull', ...others.split(' ')].map((name) => `talvor.sync.${name}`);
  for (const key of [...notes, ...names.map((one) => one.key), hasEarlierNotes.key])
    await phone().preferences.removeItem(key);
}
