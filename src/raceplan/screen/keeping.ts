import { t } from '../../app/texts/texts.ts';
import { either } from '../../base/language.ts';
import { createNewest } from '../../base/runs.ts';
import { showAlert } from '../../phone/dialogs.ts';
import { phone } from '../../phone/phone.ts';
import { raceApi } from '../raceApi.ts';
import type { RacePlanUi } from '../racePlanUi.ts';
import {
  clearOldRoutes,
  getCustomTag,
  loadSession,
  type ScenarioSummary,
  saveSession,
} from '../savedPlans.ts';
import { storedAnswers } from './answers.ts';
import type { Computing } from './computing.ts';
import type { Importing } from './importing.ts';
import { clockDayToStore } from './planFigures.ts';
import { failure, type PlannerState, type PlannerStore, progress } from './plannerState.ts';

const SAVE_AFTER_MS = 500;

/** Keeps answers after the screen is closed: the last ones automatically, others under a name. */
export function createKeeping(store: PlannerStore, computing: Computing, importing: Importing) {
  const { clock } = phone();
  const openings = createNewest();

  /** Replaces the current answers. */
  const put = async (stored: Partial<RacePlanUi>) => {
    const answers = storedAnswers(stored, clock.now());
    const isTotalTyped = answers.stopTotal !== '' && !answers.stopTotalSuggested;
    store.set({ answers, isTotalTyped, isTotalSuggested: true });
    await importing.readPlaces();
    await computing.compute();
  };
  const readScenarios = async () => {
    const list = await raceApi.scenarioList();
    store.set({ scenarios: list.ok ? list.scenarios : [] });
  };

  return {
    /**
     * Restores the answers of the last visit, and saves each change from then on. Returns a function that ends this.
     */
    open(): () => void {
      const visits = createNewest();
      const isOpen = visits.begin();
      let stopWatching = () => {};
      const begin = async () => {
        const [stored, customTag] = await Promise.all([loadSession(), getCustomTag(), readScenarios()]);
        if (!isOpen()) return;
        let kept = store.get().answers;
        let cancelSave = () => {};
        stopWatching = store.subscribe(() => {
          const { answers } = store.get();
          if (answers === kept) return;
          kept = answers;
          cancelSave();
          cancelSave = clock.after(SAVE_AFTER_MS, () => saveSession(answers));
        });
        store.set({ customTag });
        // A route that the rider has picked in the meantime stays.
        if (stored?.gpx && !kept.gpx) {
          // Answers from an older version don't say whether the plan was shown, but it usually was.
          store.set({ isPlanShown: stored.isPlanned !== false });
          await put(stored);
        }
        await clearOldRoutes();
      };
      begin();
      return () => {
        visits.drop();
        stopWatching();
      };
    },

    /** Asks before it replaces another plan of that name. */
    async saveScenario(name: string): Promise<void> {
      const isTaken = store.get().scenarios.some((scenario) => scenario.name === name.trim());
      if (isTaken && !(await mayReplace(name.trim()))) return;
      const { answers, plan } = await store.planned();
      const saved = await raceApi.scenarioSave({ name, ui: answers, summary: summaryOf(plan) });
      store.set({
        status: saved.ok
          ? progress('Scenario saved.', 'Scénario enregistré.')
          : failure('Save failed.', 'L’enregistrement a échoué.'),
      });
      await readScenarios();
    },
    async openScenario(name: string): Promise<void> {
      const isNewest = openings.begin();
      const found = await raceApi.scenarioGet({ name });
      if (!isNewest()) return;
      if (!found.ok) {
        store.set({ status: failure("Couldn't open that scenario", 'Impossible d’ouvrir ce scénario') });
        return;
      }
      store.set({ isPlanShown: true });
      await put(found.scenario.ui ?? {});
    },
    async deleteScenario(name: string): Promise<void> {
      await raceApi.scenarioDelete({ name });
      await readScenarios();
    },
  };
}

const mayReplace = (name: string): Promise<boolean> =>
  new Promise((resolve) =>
    showAlert(
      either('Replace the saved scenario?', 'Remplacer le scénario enregistré ?'),
      either(`There is already a scenario named “${name}”.`, `Il y a déjà un scénario nommé « ${name} ».`),
      [
        { text: t.cancel, style: 'cancel', onPress: () => resolve(false) },
        { text: either('Replace', 'Remplacer'), style: 'destructive', onPress: () => resolve(true) },
      ],
      { dismissable: false },
    ),
  );

function summaryOf(plan: PlannerState['plan']): ScenarioSummary {
  if (!plan) return {};
  const { finish_eta_dt, distance_km, moving_time_s, stop_time_s, ...timeline } = plan.timeline;
  const { sleep_time_s, elapsed_time_s, worst_margin_s, worst_margin_control } = timeline;
  return {
    distance_km,
    finish: clockDayToStore(finish_eta_dt),
    moving_time_s,
    stop_time_s,
    sleep_time_s,
    elapsed_time_s,
    worst_margin_s,
    worst_margin_control,
  };
}
