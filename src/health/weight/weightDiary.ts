import { showError } from '../../app/errors.ts';
import { fmtDate, typedDay } from '../../base/dates.ts';
import { typedNumber, written } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import { createNewest } from '../../base/runs.ts';
import { createStore } from '../../base/store.ts';
import { showAlert } from '../../phone/dialogs.ts';
import { phone } from '../../phone/phone.ts';
import { today } from '../../phone/today.ts';
import { getScaleAddress } from '../scale/savedScale.ts';
import { onScaleChange, resumeIfConfigured, type ScaleStatus, scaleStatus } from '../scale/scaleService.ts';
import { answerWhoWeighed, loadWeighIns, type WeighIn, type WeightPoint } from '../scale/weighIns.ts';
import {
  addManualWeight,
  loadWeightSeries,
  refreshRemoteWeights,
  removeManualWeight,
  removeMeasured,
  shareDay,
} from './weightSeries.ts';

interface Diary {
  /** The earliest day comes first. */
  series: readonly WeightPoint[];
  loading: boolean;
  /** Why intervals.icu didn't answer. What the phone itself knows is shown anyway. */
  error: string;
  /** The address of the user's scale. */
  address: string | null;
  scale: ScaleStatus;
  /** Everything that the scale measured, including other people's weights and those of days with a typed weight. */
  weighIns: readonly WeighIn[];
  /** A weigh-in that has just come from the scale. Shown for some seconds. */
  fresh: string;
  form: { isOpen: boolean; date: string; weight: string };
}

const FIRST_DAY = '1900-01-01';
/** Weights outside these limits are typing errors. */
const [LEAST_KG, MOST_KG] = [20, 350];

const FRESH_S = 60;
const FRESH_SHOWN_MS = 10_000;

/** The state of the weight screen, and everything that it can do. */
export function createWeightDiary() {
  const store = createStore<Diary>({
    series: [],
    loading: true,
    error: '',
    address: null,
    scale: scaleStatus(),
    weighIns: [],
    fresh: '',
    form: { isOpen: false, date: '', weight: '' },
  });
  const loads = createNewest();
  const shows = createNewest();
  let forgetFresh = () => {};

  const show = async () => {
    const isNewest = shows.begin();
    const [series, weighIns] = await Promise.all([loadWeightSeries(), loadWeighIns()]);
    if (isNewest()) store.set({ series, weighIns });
    return weighIns.at(-1);
  };
  const load = async () => {
    const isNewest = loads.begin();
    store.set({ loading: true });
    // What is on this phone needs no network, so show it first.
    await show();
    const error = await refreshRemoteWeights();
    await show();
    if (isNewest()) store.set({ loading: false, error });
  };
  const readScale = async () => {
    store.set({ scale: scaleStatus() });
    store.set({ address: await getScaleAddress() });
  };
  const scaleChanged = async () => {
    const [last] = await Promise.all([show(), readScale()]);
    if (!last || last.by || phone().clock.now() / 1000 - last.t >= FRESH_S) return;
    store.set({ fresh: `${written(last.weightKg, 1)} kg` });
    forgetFresh();
    forgetFresh = phone().clock.after(FRESH_SHOWN_MS, () => store.set({ fresh: '' }));
  };
  /** Shows an error when the work fails. */
  const change = async (work: () => Promise<void>) => {
    try {
      await work();
      await load();
    } catch (error) {
      showError(error);
    }
  };
  const setForm = (changes: Partial<Diary['form']>) =>
    store.set({ form: { ...store.get().form, ...changes } });

  return {
    ...store,
    load,
    /** Starts to follow the scale. The returned function stops that, but the app keeps listening to the scale. */
    open(): () => void {
      const stopFollowing = onScaleChange(scaleChanged);
      readScale();
      resumeIfConfigured();
      return () => {
        stopFollowing();
        forgetFresh();
      };
    },
    setupChanged() {
      readScale();
      load();
    },
    openForm: () => setForm({ isOpen: true, date: fmtDate(phone().clock.now()) }),
    closeForm: () => setForm({ isOpen: false }),
    typeDate: (date: string) => setForm({ date }),
    typeWeight: (weight: string) => setForm({ weight }),
    async saveForm() {
      const { form } = store.get();
      const day = typedDay(form.date);
      const weightKg = typedNumber(form.weight);
      if (!day || day < FIRST_DAY || day > today()) return showAlert(...invalidDate());
      if (!(weightKg >= LEAST_KG && weightKg <= MOST_KG)) return showAlert(...invalidWeight());
      await change(async () => {
        await addManualWeight(day, weightKg);
        setForm({ isOpen: false, weight: '' });
      });
    },
    removeTyped: ({ date }: WeightPoint) => change(() => removeManualWeight(date)),
    removeMeasured: (weighIn: WeighIn) => change(() => removeMeasured(weighIn)),
    answerWho: (weighIn: WeighIn, isUser: boolean) =>
      change(async () => {
        const changed = await answerWhoWeighed(weighIn, isUser);
        for (const { day, removedKg } of changed) await shareDay(day, removedKg);
      }),
  };
}

export type WeightDiary = ReturnType<typeof createWeightDiary>;

const invalidDate = (): [string, string] => [
  either('Invalid date', 'Date invalide'),
  either(
    'Enter today or an earlier date as DD/MM/YYYY (for example 02/09/2026).',
    'Saisissez la date du jour ou une date passée au format JJ/MM/AAAA (par exemple 02/09/2026).',
  ),
];

const invalidWeight = (): [string, string] => [
  either('Invalid weight', 'Poids invalide'),
  either('Enter a valid weight in kg.', 'Saisissez un poids valide en kg.'),
];
