import { messageOf } from '../../app/errors.ts';
import { either } from '../../base/language.ts';
import { createStore } from '../../base/store.ts';
import type { FoundBand } from '../../phone/modules/polarSleep.ts';
import type { NightResult } from './nightAnalysis.ts';
import {
  armForNight,
  fetchAndProcess,
  getHistory,
  getSavedDeviceId,
  getStatus,
  type SleepNight,
  saveDeviceId,
  searchBands,
} from './polarSleep.ts';

interface Recorder {
  /** The chosen band. */
  band: string | null;
  /** Found by the last search. */
  bands: readonly FoundBand[];
  busy: { scanning: boolean; arming: boolean; fetching: boolean };
  /** None while nobody has asked the band. */
  recording: boolean | null;
  lastResult: NightResult | null;
  nights: readonly SleepNight[];
  info: string;
  error: string;
}

type Action = keyof Recorder['busy'];

/** What the sleep screen shows, and what it does with the band. */
export function createNightRecorder() {
  const store = createStore<Recorder>({
    band: null,
    bands: [],
    busy: { scanning: false, arming: false, fetching: false },
    recording: null,
    lastResult: null,
    nights: [],
    info: '',
    error: '',
  });
  const setBusy = (action: Action, on: boolean) => store.set({ busy: { ...store.get().busy, [action]: on } });

  /** Failures are told on the screen. */
  const run = async (work: () => Promise<void>, action?: Action) => {
    store.set({ info: '', error: '' });
    if (action) setBusy(action, true);
    await work().catch((error) => store.set({ error: bleErr(error) }));
    if (action) setBusy(action, false);
  };
  const withBand = (work: (band: string) => Promise<void>, action?: Action) => async () => {
    const { band } = store.get();
    if (band) await run(() => work(band), action);
  };

  return {
    ...store,
    async open() {
      const [band, nights] = await Promise.all([getSavedDeviceId(), getHistory()]);
      store.set({ band: store.get().band ?? band, nights });
    },
    search: () =>
      run(async () => {
        const bands = await searchBands();
        store.set({ bands, error: bands.length ? '' : noBandText() });
      }, 'scanning'),
    choose({ deviceId }: FoundBand) {
      store.set({ band: deviceId, bands: [], recording: null, info: '', error: '' });
      saveDeviceId(deviceId);
    },
    arm: withBand(async (band) => {
      const { types } = await armForNight(band);
      store.set({ recording: true, info: armedText(types.join(' + ')) });
    }, 'arming'),
    check: withBand(async (band) => {
      const { recording, types } = await getStatus(band);
      store.set({ recording, info: recording ? stillText(types.join(' + ')) : idleText() });
    }),
    fetch: withBand(async (band) => {
      const lastResult = await fetchAndProcess(band, true);
      const error = lastResult.ok ? '' : lastResult.error || noResultText();
      store.set({ lastResult, recording: false, error });
      store.set({ nights: await getHistory() });
    }, 'fetching'),
  };
}

export type NightRecorder = ReturnType<typeof createNightRecorder>;

/** What the user reads when the band can't be used. */
export function bleErr(error: unknown): string {
  const text = messageOf(error);
  if (text === 'native-missing') {
    return either('Sleep support needs a newer build.', 'Le sommeil demande une version plus récente.');
  }
  if (text.includes('NO_RECORDING')) {
    return either(
      'No recording on the band — was it armed at bedtime?',
      'Aucun enregistrement sur le brassard — a-t-il été démarré au coucher ?',
    );
  }
  if (text.includes('NOT_READY') || text.includes('CONNECT')) {
    return either(
      'Could not reach the band — is it on, charged and near the phone?',
      'Brassard injoignable — est-il allumé, chargé et près du téléphone ?',
    );
  }
  return text;
}

const noBandText = () =>
  either(
    'No Polar band found — turn it on / take it out of the case.',
    'Aucun brassard Polar trouvé — allumez-le ou sortez-le de son étui.',
  );

const armedText = (types: string) =>
  either(
    `Recording started (${types}). You can put the phone down — the band records on its own. Tap "Get last night" in the morning.`,
    `Enregistrement démarré (${types}). Vous pouvez poser le téléphone — le brassard enregistre tout seul. Touchez « Récupérer la nuit » au matin.`,
  );

const stillText = (types: string) =>
  either(`Still recording (${types}).`, `Enregistrement en cours (${types}).`);

const idleText = () => either('Not currently recording.', 'Pas d’enregistrement en cours.');

const noResultText = () =>
  either(
    'Could not derive HRV from the recording.',
    'La VFC n’a pas pu être calculée à partir de l’enregistrement.',
  );
