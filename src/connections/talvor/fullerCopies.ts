import { activityFileStem } from '../../library/files/activityFiles.ts';
import { getActivity } from '../../library/store/activityStore.ts';
import { getDb } from '../../library/store/libraryDatabase.ts';
import { replaceRecording } from '../../library/store/replacement.ts';
import { isRecord } from '../../phone/answers.ts';
import { phone } from '../../phone/phone.ts';
import { listOf, preference } from '../../phone/preferences.ts';
import { fits, tracks } from './activityFileSync.ts';
import { takenNames } from './sharedNames.ts';
import type { Replacement } from './talvorPull.ts';
import type { TalvorSyncCfg } from './talvorServer.ts';

/** Records of recordings that tell more than the copy that is here, until their files have come. */
export const fullerRecords = preference('talvor.sync.fuller', listOf(isRecord), []);

/** The ids of the activities that got another recording, whole. It ends where the server falls silent. */
export async function takeFuller(
  config: TalvorSyncCfg,
  replacements: readonly Replacement[],
): Promise<{ ids: string[]; isSilent: boolean }> {
  const ids: string[] = [];
  for (const [at, replacement] of replacements.entries()) {
    const files = await filesOf(config, replacement);
    if (files === 'silent') {
      await fullerRecords.set(replacements.slice(at).map(({ record }) => record));
      return { ids, isSilent: true };
    }
    if (files && (await replaceCopy(replacement, files))) ids.push(replacement.local.id);
  }
  await fullerRecords.set([]);
  return { ids, isSilent: false };
}

interface RecordingFiles {
  gpx: Uint8Array;
  fit?: Uint8Array;
}

/** Null where the server hasn't all that was told. */
async function filesOf(
  config: TalvorSyncCfg,
  { uid, content }: Replacement,
): Promise<RecordingFiles | null | 'silent'> {
  const gpx = await tracks.ask(config, uid);
  if (!gpx || gpx === 'silent') return gpx;
  if (!content.hasDeviceFile) return { gpx };
  const fit = await fits.ask(config, uid);
  return fit && fit !== 'silent' ? { gpx, fit } : fit;
}

/** False where the user has deleted the activity meanwhile. */
async function replaceCopy(
  { uid, row, local: { id } }: Replacement,
  { gpx, fit }: RecordingFiles,
): Promise<boolean> {
  if (!(await getActivity(id))) return false;
  const figures = { ...row, id, synced_at: phone().clock.now() };
  await replaceRecording(await getDb(), `${activityFileStem(id)}.gpx`, figures, { '.gpx': gpx, '.fit': fit });
  await takenNames.change((names) => ({ ...names, [id]: uid }));
  for (const kind of [tracks, fits]) await kind.expect({ [id]: '' });
  await tracks.onServer.change((uids) => [...uids, uid]);
  if (fit) await fits.onServer.change((uids) => [...uids, uid]);
  return true;
}
