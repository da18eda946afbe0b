/*
 * Turns actions on the gear screen into descriptions of dialogs, which the screen keeps and draws.
 * A text dialog brings its own onOk, which calls the shelf once the user confirms. The reminder
 * and defaults dialogs carry only their subject and call the shelf themselves. Deleting takes
 * another path and asks through askBefore.
 */
import { askBefore } from '../../app/askBefore.ts';
import type { TextQuestion } from '../../app/kit/TextDialog.tsx';
import { t } from '../../app/texts/texts.ts';
import { typedNumber, ungrouped } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import type { GearEntry } from '../gear/gearEntries.ts';
import type { GearShelf } from './gearShelf.ts';

export type GearDialog =
  | ({ kind: 'text' } & TextQuestion)
  | { kind: 'reminder'; owner: GearEntry }
  | { kind: 'defaults'; sport: string };

export type OpenDialog = ReturnType<typeof dialogOpener>;

/** Opens the dialogs of the gear screen. */
export function dialogOpener(shelf: GearShelf, show: (dialog: GearDialog) => void) {
  const askName = (title: string, value: string, take: (name: string) => void) =>
    show({
      kind: 'text',
      title,
      value,
      // A blank name changes nothing, and others are stored without the spaces around them.
      onOk: (text) => {
        if (text.trim()) take(text.trim());
      },
    });
  return {
    add: (title: string, type: string) => askName(title, '', (name) => shelf.add(name, type)),
    addPart: (owner: GearEntry) => askName(t.gearAddPart, '', (name) => shelf.addPart(owner, name)),
    rename: (gear: GearEntry) => askName(t.gearName, gear.name, (name) => shelf.rename(gear, name)),
    // Offers the present total in whole kilometres, so 4500400 m appears as 4500.
    setStartingKm: (gear: GearEntry) =>
      show({
        kind: 'text',
        title: either('Distance so far (km)', 'Distance jusqu’ici (km)'),
        value: String(Math.round(gear.total.distanceM / 1000)),
        isNumber: true,
        // Text without a figure gives NaN and leaves the distance as it was. A plain truth test
        // would also refuse 0, which is a valid distance.
        onOk(text) {
          const km = typedNumber(ungrouped(text));
          if (Number.isFinite(km)) shelf.setStartingKm(gear, km);
        },
      }),
    addReminder: (owner: GearEntry) => show({ kind: 'reminder', owner }),
    chooseDefaults: (sport: string) => show({ kind: 'defaults', sport }),
  };
}

/** The question repeats the button's text. */
export const askToDelete = <Thing extends { name: string }>(
  thing: Thing,
  question: string,
  onYes: (thing: Thing) => unknown,
) => {
  // French sets a no-break space before the question mark, which keeps the mark from wrapping onto
  // a line of its own.
  const message = `${question}${either('?', '\u00a0?')}`;
  askBefore(thing, { title: thing.name, message, yes: t.gearDelete, isDestructive: true }, onYes);
};
