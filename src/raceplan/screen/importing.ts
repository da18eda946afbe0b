import { isCancel } from '../../app/errors.ts';
import { plainNumber, written } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import { counted } from '../../base/plurals.ts';
import { createNewest } from '../../base/runs.ts';
import { pickGpxFile } from '../../phone/userFiles.ts';
import type { PdfTextResult } from '../pdf/readPdf.ts';
import { raceApi } from '../raceApi.ts';
import { setCustomTag } from '../savedPlans.ts';
import type { Computing } from './computing.ts';
import { doubtsIn } from './controlDoubts.ts';
import { failure, type PlannerState, type PlannerStore, progress, type Status } from './plannerState.ts';
import { controlsOfRoadbook, readRoadbookPdf, textOfPdf } from './roadbookFile.ts';
import { hasPoints, placesOf, type RouteFile } from './routeFile.ts';

/** Reads the rider's files: the route with its places, a recorded ride, the roadbook. */
export function createImporting(store: PlannerStore, computing: Computing) {
  const analyses = createNewest();
  const { answer } = store;
  const fileFailed = (error?: unknown) => {
    if (isCancel(error)) return;
    store.set({ status: failure("Couldn't read that file", 'Impossible de lire ce fichier', error) });
  };
  const readRoadbook = async (read: () => Promise<void>) => {
    store.set({ status: progress('Reading roadbook…', 'Lecture du roadbook…') });
    await read().catch((error) =>
      store.set({ status: failure("Couldn't read roadbook", 'Impossible de lire le roadbook', error) }),
    );
  };

  async function readPlaces(): Promise<void> {
    const isNewest = analyses.begin();
    const places = await placesOf(store.get().answers.gpx);
    if (isNewest()) store.set({ places });
  }

  /** Replaces the whole table of controls. */
  const importRoadbookText = (text: string): Promise<void> =>
    readRoadbook(async () => {
      answer({ controls: await controlsOfRoadbook(text, store.get().answers.startTime) });
      store.set({ status: importedStatus(store.get()) });
    });

  return {
    readPlaces,
    importRoadbookText,

    /** Clears everything that belonged to the previous route, except the controls. */
    async loadRoute(pick: () => Promise<RouteFile | null>): Promise<void> {
      try {
        const route = await pick();
        if (!route) return;
        if (!hasPoints(route.gpx)) return fileFailed();
        answer({
          ...route,
          controlOverrides: {},
          plannedStops: [],
          stopTotal: '',
          stopTotalSuggested: false,
          isPlanned: false,
        });
        computing.dropPlan();
        store.set({
          isTotalTyped: false,
          isTotalSuggested: false,
          status: progress('Reading route…', 'Lecture de l’itinéraire…'),
        });
        await readPlaces();
        await computing.compute();
      } catch (error) {
        fileFailed(error);
      }
    },

    async chooseCustomTag(customTag: string): Promise<void> {
      store.set({ customTag });
      await setCustomTag(customTag);
      await readPlaces();
    },

    /** Works out the rider's speed from a recorded ride. */
    async calibrate(): Promise<void> {
      const tell = (calibration: string) => store.set({ calibration });
      const fail = (reason: string) =>
        tell(
          either(
            `Couldn't work out your speed: ${reason}`,
            `Impossible de calculer votre vitesse : ${reason}`,
          ),
        );
      try {
        const path = await pickGpxFile();
        tell(either('Working out your speed…', 'Calcul de votre vitesse…'));
        const calibration = await raceApi.calibrateFit(path);
        if (!calibration.ok) return fail(calibration.error);
        const { profile, ride } = calibration;
        const kmh = plainNumber(profile.base_speed_kmh, 1);
        answer({ calibratedProfile: profile, baseSpeed: kmh });
        const figures = `(${plainNumber(ride.distance_km, 1)} km / ${written(ride.ascent_m)} m)`;
        tell(
          either(
            `From your activity ${figures}: ${kmh} km/h on a flat road.`,
            `D’après votre activité ${figures} : ${kmh} km/h sur le plat.`,
          ),
        );
      } catch (error) {
        if (!isCancel(error))
          fail(either('this isn’t a readable FIT file', 'ce n’est pas un fichier FIT lisible'));
      }
    },

    /** Starts to read a picked file. Its text arrives through `pdfRead`. */
    async pickRoadbookPdf(onPicked: () => void): Promise<void> {
      const path = await pickGpxFile().catch(fileFailed);
      if (!path) return;
      onPicked();
      await readRoadbook(async () => store.set({ pdf: await readRoadbookPdf(path) }));
    },
    async pdfRead(result: PdfTextResult): Promise<void> {
      store.set({ pdf: null });
      await readRoadbook(async () => importRoadbookText(textOfPdf(result)));
    },
    drop: analyses.drop,
  };
}

/** The result of a roadbook import. It says so if the rider has to check something. */
function importedStatus(state: PlannerState): Status {
  const count = counted(state.answers.controls.length, 'control', 'contrôle importé|contrôles importés');
  const doubts = doubtsIn(state).filter((doubt) => doubt !== null).length;
  const parts = [
    either(`Imported ${count} from the roadbook.`, `${count} du roadbook.`),
    ...(doubts ? [either(`Check what is marked below.`, `Vérifiez ce qui est signalé ci-dessous.`)] : []),
  ];
  return { text: parts.join(' '), isFailure: parts.length > 1 };
}

export type Importing = ReturnType<typeof createImporting>;
