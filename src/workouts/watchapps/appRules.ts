import { either } from '../../base/language.ts';
import { counted } from '../../base/plurals.ts';
import { GONE } from '../../devices/watch/writeOutcome.ts';
import type { CustomModesTree } from '../../watchconfig/sportModes/tree.ts';

/** The field types through which a sport mode shows its first, second and third app. */
const APP_SLOT_TYPES = [51, 52, 53] as const;

/**
 * Returns the tree with the app added to the mode. The app has the given position in the region, and alternates with
 * the field's current value. Throws when there is no room or no such field.
 */
export function installShortcutIntoMode(
  tree: CustomModesTree,
  modeIndex: number,
  displayIndex: number,
  fieldIndex: number,
  ruleIdx: number,
  timestampSec: number,
): CustomModesTree {
  const changed = structuredClone(tree);
  const mode = changed.exercise_modes[modeIndex];
  if (!mode) throw new Error(GONE);
  const count = mode.Rules.length;
  // A slot shows the rule at its own position in the list, so a rule that is switched off keeps its slot.
  const slot = APP_SLOT_TYPES[count];
  if (!slot) {
    throw new Error(
      either(
        `This sport mode shows ${counted(count, 'app', 'app')} already, and can’t show more.`,
        `Ce mode sport affiche déjà ${counted(count, 'app', 'app')} et n’en accepte pas d’autre.`,
      ),
    );
  }
  mode.Rules.push({ RuleIdx: ruleIdx, UseRule: true, LogRule: false });
  mode.AppMeta = { Timestamp1: timestampSec, Timestamp2: timestampSec + 2 };
  const display = mode.Displays[displayIndex];
  if (!display) throw new Error(GONE);
  const field = display.Fields[fieldIndex];
  if (!field) throw new Error(GONE);
  field.Shortcuts.push(slot);
  return changed;
}

/** Whether the field already shows the app at this position. */
export function showsApp(
  { exercise_modes }: CustomModesTree,
  modeIndex: number,
  displayIndex: number,
  fieldIndex: number,
  ruleIdx: number,
): boolean {
  const mode = exercise_modes[modeIndex];
  const slots = mode?.Displays[displayIndex]?.Fields[fieldIndex]?.Shortcuts ?? [];
  const isApp = (slot: number, at: number) => slots.includes(slot) && mode?.Rules[at]?.RuleIdx === ruleIdx;
  return APP_SLOT_TYPES.some(isApp);
}
