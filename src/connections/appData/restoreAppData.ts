import { mirroredAthlete } from '../../library/gear/gearAccount.ts';
import { correctAgain } from '../../library/import/earlierVersions.ts';
import { settleRest } from '../../library/import/settle.ts';
import { getAllActivities } from '../../library/store/activityStore.ts';
import { getDb } from '../../library/store/libraryDatabase.ts';
import {
  databaseVersion,
  droppingLogDoubles,
  showingHiddenRuns,
} from '../../library/store/libraryVersions.ts';
import { listRestoredRoutes } from '../../navigation/routeLibrary.ts';
import type { Answer } from '../../phone/answers.ts';
import { phone } from '../../phone/phone.ts';
import type { OnStep } from './appDataBundle.ts';
import { buildInsert, fitting, knownTable, runAll } from './bundleRows.ts';
import { type AppDataBundle, openBundle } from './openBundle.ts';
import { restoreActivities, restoreDeletions } from './restoreActivities.ts';
import { createFileRestorer } from './restoreFiles.ts';
import { restoreGear } from './restoreGear.ts';
import { restoreSettings } from './restoreSettings.ts';
import { ifDamaged } from './zipReader.ts';

/** Adds a bundle's content to what this app already has. Newer data here stays. */

export interface RestoredAppData {
  /** New in the list. */
  activities: number;
  /** Left out because they were deleted here. */
  stayDeleted: number;
  gear: number;
  files: number;
  /** Parts of the bundle that can't be read. */
  damaged: number;
}

/** Lets the user pick a bundle. A cancelled dialog rejects with its code. */
export const pickAppData = async (): Promise<AppDataBundle> =>
  openBundle(await phone().fileDialogs.openFile());

/** Nothing in the app calls this yet. */
export const restoreAppDataFromFile = async (): Promise<RestoredAppData> =>
  applyAppDataBundle(await pickAppData());

const ROUTE_LIST = 'route_library/index.json';

/** Tables that are restored by rules of their own. */
const OWN_RULES = new Set([
  'activities',
  'deleted_activities',
  'deleted_outings',
  'talvor_deleted',
  'gear',
  'gear_reminder',
  'gear_assignment_edit',
  'gear_assignment_multi',
  'activity_gear_multi',
]);

export async function applyAppDataBundle(
  bundle: AppDataBundle,
  onStep: OnStep = () => true,
): Promise<RestoredAppData> {
  const db = await getDb();
  const files = await createFileRestorer(bundle, onStep);
  const damaged = new Set<string>();
  /** Leaves out a damaged table, so that the rest is still restored. */
  async function* rowsOf(name: string): AsyncGenerator<Answer[]> {
    const table = await knownTable(db, name);
    if (!table) return;
    try {
      for await (const rows of bundle.tables.get(name)?.() ?? [])
        yield rows.map((row) => fitting(table, row));
    } catch (error) {
      ifDamaged(() => damaged.add(name))(error);
    }
  }
  const allRowsOf = async (table: string) => {
    const all: Answer[] = [];
    for await (const rows of rowsOf(table)) all.push(...rows);
    return all;
  };
  const settings = await bundle.settings().catch(
    ifDamaged(() => {
      damaged.add('settings');
      return new Map<string, string>();
    }),
  );

  const gear = await restoreGear(db, allRowsOf, await isOfOtherAccount(settings));
  // Another version computes these figures from the files again.
  const ownVersion = await databaseVersion(db);
  const hasOurMetrics = bundle.databaseVersion === ownVersion;
  const isEarlier = bundle.databaseVersion < ownVersion;
  for (const name of bundle.tables.keys()) {
    const isRestored = name === 'activity_metrics' ? hasOurMetrics : !OWN_RULES.has(name);
    const table = isRestored && (await knownTable(db, name));
    if (!table) continue;
    for await (const rows of rowsOf(name))
      await runAll(
        db,
        rows.flatMap((row) => buildInsert(table, row) ?? []),
      );
  }
  const countBefore = (await getAllActivities()).length;
  const blockDeleted = await restoreDeletions(db, allRowsOf);
  const stayDeleted = await restoreActivities(() => rowsOf('activities'), files);
  await gear.use();
  await blockDeleted();
  // This includes tracks that hadn't become activities yet.
  await files.restore(files.waiting());
  await db.all([...droppingLogDoubles, ...(isEarlier ? showingHiddenRuns : [])]);
  await settleRest();
  if (isEarlier) await correctAgain();
  await restoreRouteList(bundle);
  await restoreSettings(settings);
  const { files: count, damaged: damagedFiles } = files.counts;
  return {
    activities: Math.max(0, (await getAllActivities()).length - countBefore),
    stayDeleted,
    gear: gear.count,
    files: count,
    damaged: damagedFiles + damaged.size,
  };
}

/** Whether this phone and the bundle mirror their gear with different accounts. */
async function isOfOtherAccount(settings: ReadonlyMap<string, string>): Promise<boolean> {
  const [ours, theirs] = [await mirroredAthlete.get(), settings.get(mirroredAthlete.key)];
  return !!ours && !!theirs && ours !== theirs;
}

/** Adds the restored routes to this phone's own list of routes. The routes themselves were restored as files. */
async function restoreRouteList({ files }: AppDataBundle): Promise<void> {
  const list = await files
    .get(ROUTE_LIST)?.()
    .catch(ifDamaged(() => null));
  if (list) await listRestoredRoutes(new TextDecoder().decode(list));
}
