import { messageOf } from '../../app/errors.ts';
import { either } from '../../base/language.ts';
import { reportedJob } from '../../devices/watch/reportedJob.ts';
import { phone } from '../../phone/phone.ts';
import { installShortcutIntoMode } from './appRules.ts';
import { type AppsProgress, readAppsOnWatch, writeAppsOnWatch } from './appsOnWatch.ts';
import { buildAppsRegion } from './appsRegion.ts';
import { getBinary } from './catalogue.ts';
import type { CatalogEntry } from './catalogueIndex.ts';
import type { CompiledApp } from './compiledApp.ts';

/** A field of a screen of a sport mode, each by its position on the watch. */
export interface FieldPlace {
  mode: number;
  display: number;
  field: number;
}

/** Puts an app on the watch and shows it in that field. True once the watch gives everything back; never rejects. */
export async function installCompiledApp(
  app: CompiledApp,
  { mode, display, field }: FieldPlace,
  report: (progress: AppsProgress) => void,
): Promise<boolean> {
  let isInstalled = false;
  const failure = either('Install failed', 'Échec de l’installation');
  await reportedJob(report, 'reading', failure, async () => {
    const before = await readAppsOnWatch();
    const { entries, region } = before;
    const image = buildAppsRegion(
      entries.map(({ rawBlock }) => rawBlock),
      app,
    );
    if (image.length > region.size) {
      throw new Error(
        either(
          'The Apps region would overflow - remove an app first.',
          'La zone Apps déborderait - supprimez d’abord une app.',
        ),
      );
    }
    const nowSec = Math.floor(phone().clock.now() / 1000);
    const modes = installShortcutIntoMode(before.modes, mode, display, field, entries.length, nowSec);
    await writeAppsOnWatch(before, image, modes, report);
    report({ phase: 'done' });
    isInstalled = true;
  });
  return isInstalled;
}

/** As `installCompiledApp`, for an app of the catalogue. The watch is asked only once its program is there. */
export async function installApp(
  entry: CatalogEntry,
  place: FieldPlace,
  report: (progress: AppsProgress) => void,
): Promise<boolean> {
  report({ phase: 'reading' });
  try {
    const { activityId, name } = entry;
    return await installCompiledApp({ binary: await getBinary(entry), activityId, name }, place, report);
  } catch (error) {
    const failure = either('Could not read the app bytecode', 'Impossible de lire le code de l’app');
    report({ phase: 'error', error: messageOf(error) || failure });
    return false;
  }
}
