import { isRecord } from '../phone/answers.ts';
import { phone } from '../phone/phone.ts';
import { json, preference, recordWithList, text } from '../phone/preferences.ts';
import type { Outcome } from './engine/outcome.ts';
import { refusal, refusalOf } from './engine/outcome.ts';
import { clearRoutes, inTurn, type KeptAnswers, withoutRoute, withRoute } from './keptRoutes.ts';
import { toLocalIso } from './localTime.ts';
import type { RacePlanUi } from './racePlanUi.ts';

/** What the planner stores: the answers of the last visit, named plans, and what the custom tag stands for. */

/** Key figures of a saved plan. */
export interface ScenarioSummary {
  distance_km?: number;
  /** "Sat 14:30". */
  finish?: string;
  moving_time_s?: number;
  stop_time_s?: number;
  sleep_time_s?: number;
  elapsed_time_s?: number;
  worst_margin_s?: number | null;
  worst_margin_control?: string | null;
}

export interface Scenario {
  name: string;
  /** By the phone's clock. */
  saved_at?: string;
  /** Plans saved by an older version may lack some answers. */
  ui?: Partial<RacePlanUi>;
  summary?: ScenarioSummary;
}

type KeptScenario = Omit<Scenario, 'ui'> & { ui?: KeptAnswers };

const isScenario = (value: unknown): value is KeptScenario =>
  isRecord(value) && typeof value.name === 'string';

const stored = preference('race:scenarios', recordWithList('scenarios', isScenario), { scenarios: [] });

/** Replaces an older plan of the same name. */
export async function scenarioSave({
  name = '',
  ui = {},
  summary = {},
}: Partial<Scenario>): Promise<Outcome<{ n: number }>> {
  const own = name.trim();
  if (!own) return refusal('a name is required');
  const saved_at = toLocalIso(phone().clock.now());
  return inTurn()(async () => {
    const kept = await withoutRoute(ui);
    return changeScenarios((others) => [
      ...others.filter((scenario) => scenario.name !== own),
      { name: own, saved_at, ui: kept, summary },
    ]);
  }).catch(refusalOf);
}

export const scenarioDelete = ({ name }: { name?: string }): Promise<Outcome<{ n: number }>> =>
  changeScenarios((scenarios) => scenarios.filter((scenario) => scenario.name !== name));

async function changeScenarios(
  edit: (scenarios: readonly KeptScenario[]) => readonly KeptScenario[],
): Promise<Outcome<{ n: number }>> {
  try {
    const { scenarios } = await stored.change((store) => ({ ...store, scenarios: edit(store.scenarios) }));
    return { ok: true, n: scenarios.length };
  } catch (error) {
    return refusalOf(error);
  }
}

export type ListedScenario = Required<Omit<Scenario, 'saved_at' | 'ui'>> & Pick<Scenario, 'saved_at'>;

/** Newest first. */
export async function scenarioList(): Promise<Outcome<{ scenarios: ListedScenario[] }>> {
  const { scenarios } = await stored.get();
  const listed = scenarios.map(({ name, saved_at, summary = {} }) => ({ name, saved_at, summary }));
  const savedAt = (scenario: ListedScenario) => scenario.saved_at ?? '';
  return {
    ok: true,
    scenarios: listed.sort((a, b) => (savedAt(a) < savedAt(b) ? 1 : savedAt(a) > savedAt(b) ? -1 : 0)),
  };
}

export async function scenarioGet({ name }: { name?: string }): Promise<Outcome<{ scenario: Scenario }>> {
  const { scenarios } = await stored.get();
  const scenario = scenarios.find((other) => other.name === name);
  if (!scenario) return refusal('not found');
  return withRoute(scenario.ui ?? {}).then((ui) => ({ ok: true, scenario: { ...scenario, ui } }), refusalOf);
}

const session = preference<KeptAnswers | null>('race:session', json(isRecord), null);

/** The answers as the rider left them; null when there are none. */
export async function loadSession(): Promise<Partial<RacePlanUi> | null> {
  const kept = await session.get();
  return kept && withRoute(kept).catch(() => null);
}

/** Never rejects: a failed write leaves the answers on the screen. */
export const saveSession = (answers: RacePlanUi): Promise<void> =>
  inTurn()(async () => session.keep(await withoutRoute(answers))).catch(() => {});

/** Deletes the files of routes that no plan uses any more. When the plans can't be read, all routes stay. */
export const clearOldRoutes = (): Promise<void> =>
  inTurn()(async () => {
    const keys = [session.key, stored.key, `${stored.key}.damaged`];
    const plans = await Promise.all(keys.map((key) => phone().preferences.getItem(key)));
    await clearRoutes((name) => plans.some((text) => text?.includes(name)));
  }).catch(() => {});

const customTag = preference('race:customTag', text, 'cemetery');

/** What the route service's custom tag stands for: "cemetery", "water", "food" or "other". */
export const getCustomTag = async (): Promise<string> => (await customTag.get()) || customTag.initial;
export const setCustomTag = (tag: string): Promise<void> => customTag.keep(tag);
