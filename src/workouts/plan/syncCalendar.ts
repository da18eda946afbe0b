import { messageOf } from '../../app/errors.ts';
import { t } from '../../app/texts/texts.ts';
import { localDate } from '../../base/calendarDays.ts';
import { either } from '../../base/language.ts';
import { reportedJob } from '../../devices/watch/reportedJob.ts';
import { expectShownWatch, shownWatch } from '../../devices/watch/shownWatch.ts';
import type { CustomModesTree } from '../../watchconfig/sportModes/tree.ts';
import {
  type AppsOnWatch,
  type AppsProgress,
  readAppsOnWatch,
  writeAppsOnWatch,
} from '../watchapps/appsOnWatch.ts';
import {
  type AppsEntry,
  buildAppsRegion,
  decodeApps,
  nameOnWatch,
  rebuildAppsRegion,
} from '../watchapps/appsRegion.ts';
import { ensureGuidanceDisplay, findModeIndex } from '../watchapps/guidanceDisplay.ts';
import { programProblem, stepSequence } from '../watchapps/guidedWorkout.ts';
import {
  ANY_MODE_ACTIVITY,
  freeRuleId,
  GUIDANCE_ENTRY_TYPE,
  restampRuleIds,
  ruleIdOf,
  withRuleId,
} from '../watchapps/ruleIds.ts';
import { type LabelledWorkout, planDiff, upcoming } from './planDiff.ts';
import type { WorkoutPlan, WorkoutPlanEntry } from './planStore.ts';

/** What a sync did. The lists hold the labels of workouts. */
export interface CalendarSyncResult {
  removed: string[];
  added: string[];
  /** Workouts that have a place on the watch, but no program yet. Earlier versions of them were removed. */
  pendingCompile: string[];
  /** Sport modes to which the screen for guided workouts was added. */
  displaysAdded: string[];
  waiting: string[];
  /** Workouts that can't be put onto this watch. The others were written without them. */
  refused: RefusedWorkout[];
}

export interface RefusedWorkout {
  label: string;
  reason: string;
}

/**
 * Brings the guided workouts on the watch in line with the plan, whose entries name their sport mode. Without `write`,
 * it only returns what it would do. Returns null after a reported failure. Never rejects.
 */
export async function syncCalendar(
  plan: WorkoutPlan,
  nowMs: number,
  write: boolean,
  report: (progress: AppsProgress) => void,
  serial = shownWatch(),
): Promise<CalendarSyncResult | null> {
  let result: CalendarSyncResult | null = null;
  const failure = either('Sync failed', 'Échec de la synchronisation');
  await reportedJob(report, 'reading', failure, async () => {
    await expectShownWatch(serial);
    const before = await readAppsOnWatch();
    const next = changesFor(before, upcoming(plan, localDate(nowMs)));
    if (write) await writeAppsOnWatch(before, next.image, next.modes, report);
    report({ phase: 'done' });
    result = next.result;
  });
  return result;
}

interface WatchChanges {
  image: Uint8Array;
  modes: CustomModesTree;
  result: CalendarSyncResult;
}

function changesFor(
  { region, entries, modes }: AppsOnWatch,
  planned: readonly LabelledWorkout[],
): WatchChanges {
  const refused = planned.flatMap(({ entry, label }) => {
    const reason = problemOf(entry, modes);
    return reason === null ? [] : { label, reason };
  });
  const isFit = ({ label }: LabelledWorkout) => !refused.some((one) => one.label === label);
  const { kept, toAdd, waiting } = planDiff(entries, planned, isFit);
  const { image, installed, left } = withWorkouts(restampRuleIds(kept), toAdd, region.size);
  refused.push(...left);
  const moved = withMovedRules(modes, entries, kept, kept.length + installed.length);
  const equipped = withGuidance(moved, planned.filter(isFit));
  const labelsOf = (list: readonly LabelledWorkout[]) => list.map(({ label }) => label);
  return {
    image,
    modes: equipped.modes,
    result: {
      removed: entries
        .filter((app) => !kept.includes(app))
        .map(({ name }) => name)
        .filter((name) => !waiting.some(({ label }) => nameOnWatch(label) === name)),
      added: labelsOf(installed),
      pendingCompile: labelsOf(toAdd.filter(({ program }) => !program)),
      displaysAdded: equipped.displaysAdded,
      waiting: labelsOf(waiting),
      refused,
    },
  };
}

function problemOf({ mode, compiled, workout }: WorkoutPlanEntry, modes: CustomModesTree): string | null {
  if (!mode) return t.workoutCalendarPickModeFirst;
  try {
    findModeIndex(modes, mode);
  } catch (error) {
    return messageOf(error);
  }
  return compiled ? programProblem(compiled.binary, workout && stepSequence(workout).length) : null;
}

/**
 * Builds an image of the apps, followed by as many of the workouts as there is room for. Each workout gets its own rule
 * id.
 */
function withWorkouts(apps: readonly AppsEntry[], workouts: readonly LabelledWorkout[], size: number) {
  const blocksOf = (entries: readonly AppsEntry[]) => entries.map(({ rawBlock }) => rawBlock);
  let image = rebuildAppsRegion(blocksOf(apps));
  const installed: LabelledWorkout[] = [];
  const left: RefusedWorkout[] = [];
  for (const workout of workouts) {
    const { program, label } = workout;
    if (!program) continue;
    const present = decodeApps(image);
    const id = freeRuleId(present.map(({ binary }) => ruleIdOf(binary)));
    if (!id) {
      const reason = either(
        'The watch has no room for another workout.',
        'La montre n’a plus de place pour une autre séance.',
      );
      left.push({ label, reason });
      continue;
    }
    const app = { binary: withRuleId(program, id), activityId: ANY_MODE_ACTIVITY, name: label };
    const longer = buildAppsRegion(blocksOf(present), app, GUIDANCE_ENTRY_TYPE);
    if (longer.length > size) {
      left.push({ label, reason: either('The watch has no room for it.', 'La montre n’a plus de place.') });
      continue;
    }
    image = longer;
    installed.push(workout);
  }
  return { image, installed, left };
}

/**
 * Sport modes refer to apps by position. So their rules follow each app to its new position. Rules whose app is gone
 * are switched off, or they would run whatever takes its position. A rule that pointed to no app, and still does, is
 * left alone.
 */
function withMovedRules(
  modes: CustomModesTree,
  before: readonly AppsEntry[],
  kept: readonly AppsEntry[],
  count: number,
): CustomModesTree {
  const moved = structuredClone(modes);
  for (const rule of moved.exercise_modes.flatMap(({ Rules }) => Rules)) {
    const app = before[rule.RuleIdx];
    if (!app && rule.RuleIdx >= count) continue;
    const position = app ? kept.indexOf(app) : -1;
    if (position < 0) rule.UseRule = false;
    else rule.RuleIdx = position;
  }
  return moved;
}

/** Makes sure that each sport mode used by a workout has the screen for guided workouts. */
function withGuidance(modes: CustomModesTree, workouts: readonly LabelledWorkout[]) {
  const names = [...new Set(workouts.map(({ entry }) => entry.mode ?? ''))].sort();
  const displaysAdded: string[] = [];
  for (const name of names) {
    const { decoded, added } = ensureGuidanceDisplay(modes, findModeIndex(modes, name));
    modes = decoded;
    if (added) displaysAdded.push(name);
  }
  return { modes, displaysAdded };
}
