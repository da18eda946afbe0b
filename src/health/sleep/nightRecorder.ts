/*
 * Turns the actions of the sleep screen into calls to polarSleep.ts, and their outcome into one
 * store. Searching, arming, checking and fetching pass through `run`, which clears old messages,
 * marks the action as busy and turns a rejection into text with `bleErr`. All but searching also
 * need a band, either chosen or loaded by `open`, and do nothing without one. Messages are stored
 * as finished text, not as codes.
 */
import { messageOf } from '../../app/errors.ts';
import { dayText } from '../../base/dates.ts';
import { either } from '../../base/language.ts';
import { createStore } from '../../base/store.ts';
import type { FoundBand } from '../../phone/modules/polarSleep.ts';
import { today } from '../../phone/today.ts';
import {
  armForNight,
  fetchAndProcess,
  getHistory,
  getSavedDeviceId,
  getStatus,
  nightOf,
  type SleepNight,
  saveDeviceId,
  searchBands,
  withNight,
} from './polarSleep.ts';

interface Recorder {
  /** The chosen band. */
  band: string | null;
  /** The bands found by the last search. */
  bands: readonly FoundBand[];
  /** What the band is being asked to do. */
  busy: 'scan' | 'arm' | 'check' | 'fetch' | null;
  /** Null until the band has been asked. */
  recording: boolean | null;
  /**
   * Oldest first. The latest night can be here even if storing it failed.
   */
  nights: readonly SleepNight[];
  /**
   * An action run by `run` empties this and `error`, then fills at most one of them.
   */
  info: string;
  error: string;
}

/** The state of the sleep screen, and everything that it does with the band. */
export function createNightRecorder() {
  const store = createStore<Recorder>({
    band: null,
    bands: [],
    busy: null,
    recording: null,
    nights: [],
    info: '',
    error: '',
  });
  /** Shows failures on the screen. */
  const run = async (work: () => Promise<void>, busy: Recorder['busy']) => {
    store.set({ info: '', error: '', busy });
    // The catch comes before `busy` is reset, so a failure doesn't leave the screen busy. `work`
    // must be async: an error thrown before it returns a promise would skip both.
    await work().catch((error) => store.set({ error: bleErr(error) }));
    store.set({ busy: null });
  };
  // Reads the band when the action is called, not when it is created, so a later choice counts.
  const withBand = (work: (band: string) => Promise<void>, busy: Recorder['busy']) => async () => {
    const { band } = store.get();
    if (band) await run(() => work(band), busy);
  };

  return {
    ...store,
    async open() {
      const [band, nights] = await Promise.all([getSavedDeviceId(), getHistory()]);
      // A band chosen while the preferences were being read wins over the saved one.
      store.set({ band: store.get().band ?? band, nights });
    },
    search: () =>
      run(async () => {
        const bands = await searchBands();
        // Finding nothing isn't a rejection, so `run` wouldn't report it.
        store.set({ bands, error: bands.length ? '' : noBandText() });
      }, 'scan'),
    choose({ deviceId }: FoundBand) {
      store.set({ band: deviceId, bands: [], recording: null, info: '', error: '' });
      // Not awaited, so the choice shows at once. Arming and fetching save the id again before
      // they use the band.
      saveDeviceId(deviceId);
    },
    arm: withBand(async (band) => {
      await armForNight(band);
      // Set after the band has accepted. If arming fails, `recording` keeps its earlier value.
      store.set({ recording: true, info: armedText() });
    }, 'arm'),
    check: withBand(async (band) => {
      const { recording } = await getStatus(band);
      store.set({ recording, info: recording ? stillText() : idleText() });
    }, 'check'),
    fetch: withBand(async (band) => {
      const result = await fetchAndProcess(band, true);
      // Read after `fetchAndProcess`, which stores the nights that could be analysed. These may
      // include earlier ones even if the latest failed.
      const nights = await getHistory();
      // Comes before the check of the result, because a night without usable beats has ended too.
      store.set({ recording: false });
      if (!result.ok) return store.set({ nights, error: result.error ?? '' });
      const night = nightOf(result);
      // `withNight` adds the night in case storing it failed. If it was stored, its copy with the
      // same date is replaced, so it doesn't appear twice.
      store.set({
        nights: withNight(nights, night),
        info: night.date === today() ? '' : olderText(night.date),
      });
    }, 'fetch'),
  };
}

export type NightRecorder = ReturnType<typeof createNightRecorder>;

/** Returns the message for a band that can't be used. */
export function bleErr(error: unknown): string {
  const text = messageOf(error);
  if (text === 'native-missing') {
    return either(
      'This device can’t reach a Polar band.',
      'Cet appareil ne peut pas se connecter à un brassard Polar.',
    );
  }
  // Must stay above the check for `CONNECT`, since `CONNECT: NO_RECORDING` contains both.
  if (text.includes('NO_RECORDING')) {
    return either(
      'There is no recording on the band. Was it started at bedtime?',
      'Il n’y a pas d’enregistrement sur le brassard. A-t-il été démarré au coucher ?',
    );
  }
  if (text.includes('NOT_READY') || text.includes('CONNECT')) {
    return either(
      'The band doesn’t answer. Is it on, charged and near this device?',
      'Le brassard ne répond pas. Est-il allumé, chargé et près de cet appareil ?',
    );
  }
  // Any other failure is shown as it came, untranslated.
  return text;
}

/**
 * This and the texts below are functions, so that `either` chooses when a message is needed and
 * not when the module loads.
 */
const noBandText = () =>
  either(
    'No Polar band found. A browser can’t reach a real one yet, only the virtual one next to the app while it is worn.',
    'Aucun brassard Polar trouvé. Un navigateur ne peut pas encore se connecter à un vrai brassard, seulement au brassard virtuel à côté de l’app, quand il est porté.',
  );

const armedText = () =>
  either(
    'The band is recording and doesn’t need a connection. Read the night in the morning.',
    'Le brassard enregistre et n’a pas besoin de connexion. Lisez la nuit le matin.',
  );

const stillText = () => either('The band is recording.', 'Le brassard enregistre.');

const idleText = () => either('The band is not recording.', 'Le brassard n’enregistre pas.');

/**
 * For `2026-06-15` the English text names Monday 15 June.
 */
const olderText = (date: string) =>
  either(
    `The latest night on the band ended on ${dayText(date)}. Start recording before you go to sleep.`,
    `La dernière nuit sur le brassard s’est terminée le ${dayText(date)}. Démarrez l’enregistrement avant de dormir.`,
  );
