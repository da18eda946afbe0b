import { decodeXml } from '../../library/formats/xmlText.ts';
import { isRecord } from '../../phone/answers.ts';
import { listOf, preference } from '../../phone/preferences.ts';
import { fits, tracks } from './activityFileSync.ts';
import { takenNames } from './sharedNames.ts';
import type { Replacement } from './talvorPull.ts';
import type { TalvorSyncCfg } from './talvorServer.ts';
import { tellsMore } from './tellsMore.ts';
import { giveWhole, judgeFit, shareAnew, toldByTrack, type WholeRecording } from './wholeRecordings.ts';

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

/** Null where the server hasn't what makes it the fuller one. */
async function filesOf(
  config: TalvorSyncCfg,
  { uid, content, here }: Replacement,
): Promise<RecordingFiles | null | 'silent'> {
  const fit = content.hasDeviceFile ? await fits.ask(config, uid) : null;
  if (fit === 'silent') return fit;
  if (!fit && !tellsMore({ ...content, hasDeviceFile: false }, here)) return null;
  const gpx = await tracks.ask(config, uid);
  return gpx && gpx !== 'silent' ? { gpx, fit: fit ?? undefined } : gpx;
}

/** False where the user has deleted the activity meanwhile. */
async function replaceCopy({ uid, row, local }: Replacement, files: RecordingFiles): Promise<boolean> {
  const { id } = local;
  const gpx = decodeXml(files.gpx);
  const told = { ...row, id };
  const whole: WholeRecording = { row: (await toldByTrack(told, gpx)) ?? told, gpx };
  const judged = files.fit ? await judgeFit(whole.row, files.fit) : 'lesser';
  if (judged === 'same') whole.fit = files.fit;
  const isMixed = typeof judged !== 'string';
  if (!(await giveWhole(isMixed ? judged : whole))) return false;
  for (const kind of [tracks, fits]) await kind.expect({ [id]: '' });
  if (isMixed) await shareAnew(judged);
  else {
    await takenNames.change((names) => ({ ...names, [id]: uid }));
    await tracks.onServer.change((uids) => [...uids, uid]);
    if (whole.fit) await fits.onServer.change((uids) => [...uids, uid]);
  }
  return true;
}
