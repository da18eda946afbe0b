import { messageOf } from '../../app/errors.ts';
import { sameBytes } from '../../base/bytes.ts';
import { either } from '../../base/language.ts';
import { reportedJob } from '../../devices/watch/reportedJob.ts';
import { expectShownWatch, shownWatch } from '../../devices/watch/shownWatch.ts';
import { phone } from '../../phone/phone.ts';
import { inWatchLetters } from '../../watchconfig/sportModes/region.ts';
import { installShortcutIntoMode, showsApp } from './appRules.ts';
import { type AppsProgress, readAppsOnWatch, writeAppsOnWatch } from './appsOnWatch.ts';
import { type AppsEntry, buildAppsRegion, decodeApps } from './appsRegion.ts';
import { getBinary } from './catalogue.ts';
import type { CatalogEntry } from './catalogueIndex.ts';
import type { CompiledApp } from './compiledApp.ts';
import { isProgram } from './program.ts';
import { GUIDANCE_ENTRY_TYPE } from './ruleIds.ts';

/** A field on a screen of a sport mode. Each is given by its position on the watch. */
export interface FieldPlace {
  /** The serial number of the watch for which the field was chosen. By default, the watch that is shown. */
  serial?: string;
  mode: number;
  display: number;
  field: number;
}

/**
 * Installs an app on the watch and shows it in this field. Returns true once the watch returns everything unchanged.
 * Never rejects.
 */
export async function installCompiledApp(
  app: CompiledApp,
  { serial = shownWatch(), mode, display, field }: FieldPlace,
  report: (progress: AppsProgress) => void,
): Promise<boolean> {
  let isInstalled = false;
  const failure = either('Install failed', 'Échec de l’installation');
  await reportedJob(report, 'reading', failure, async () => {
    if (!isProgram(app.binary)) {
      throw new Error(
        either(
          'The program of this app is damaged. Nothing was written to the watch.',
          'Le programme de cette app est endommagé. Rien n’a été écrit sur la montre.',
        ),
      );
    }
    await expectShownWatch(serial);
    const before = await readAppsOnWatch();
    const { entries, region } = before;
    const image = buildAppsRegion(
      entries.map(({ rawBlock }) => rawBlock),
      { ...app, name: inWatchLetters(app.name) },
    );
    const added = decodeApps(image).at(-1)!.rawBlock;
    // The link may have been lost right after an earlier write. An app can't be removed, so don't install it twice.
    const isThere = entries.some(
      ({ rawBlock }, at) => sameBytes(rawBlock, added) && showsApp(before.modes, mode, display, field, at),
    );
    if (!isThere) {
      if (image.length > region.size) throw noRoom(entries);
      const nowSec = Math.floor(phone().clock.now() / 1000);
      const modes = installShortcutIntoMode(before.modes, mode, display, field, entries.length, nowSec);
      await writeAppsOnWatch(before, image, modes, report);
    }
    report({ phase: 'done' });
    isInstalled = true;
  });
  return isInstalled;
}

/** Apps can't be removed from a watch by this app, but planned workouts can. */
const noRoom = (entries: readonly AppsEntry[]) =>
  new Error(
    entries.some(({ rawBlock }) => rawBlock[0] === GUIDANCE_ENTRY_TYPE)
      ? either(
          'The watch has no room for this app. Workouts take up some of it: remove one in the Training Program, then sync that to the watch.',
          'La montre n’a pas assez de place pour cette app. Des séances en occupent : supprimez-en une du programme d’entraînement, puis synchronisez-le avec la montre.',
        )
      : either(
          'The watch has no room for this app, and the apps on it can’t be removed from here. A smaller app may still fit.',
          'La montre n’a pas assez de place pour cette app, et les apps installées ne peuvent pas être retirées depuis cette app. Une app plus petite peut encore convenir.',
        ),
  );

/**
 * Like `installCompiledApp`, for an app from the catalogue. The watch isn't contacted until the program has been read.
 */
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
    const failure = either('This app could not be read.', 'Cette app n’a pas pu être lue.');
    report({ phase: 'error', error: messageOf(error) || failure });
    return false;
  }
}
