/*
 * Asks for a name and a single limit, and adds a reminder to a piece of gear or to a part. The
 * chosen kind turns the typed figure into the unit that is stored, and saving fills the other
 * limits with zeros. What is typed lives in this component until the shelf has taken it.
 */
import { useState } from 'react';
import { ChoiceChips } from '../../app/kit/ChoiceChips.tsx';
import { Dialog } from '../../app/kit/Dialog.tsx';
import { FieldRow } from '../../app/kit/FieldRow.tsx';
import { t } from '../../app/texts/texts.ts';
import { useBusy } from '../../app/useBusy.ts';
import { typedHours, typedNumber, ungrouped } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import type { GearEntry } from '../gear/gearEntries.ts';
import type { ReminderLimits } from '../gear/gearRecords.ts';
import type { GearShelf } from './gearShelf.ts';

interface LimitKind {
  label: string;
  unit: string;
  /**
   * Takes a figure in this kind's unit and returns just the limit it sets: 3 hours become a timeS
   * of 10800.
   */
  limit(value: number): Partial<ReminderLimits>;
}

/**
 * The unit is also the value of the chip and finds the kind again when one is chosen, so no two
 * kinds may share it. Saving relies on 'h' to tell which kind is typed as hours.
 */
const kinds: readonly [LimitKind, ...LimitKind[]] = [
  { label: t.gearReminderDistance, unit: 'km', limit: (km) => ({ distanceM: km * 1000 }) },
  { label: t.gearReminderTime, unit: 'h', limit: (hours) => ({ timeS: hours * 3600 }) },
  { label: t.gearReminderDays, unit: either('days', 'jours'), limit: (days) => ({ days: Math.round(days) }) },
  {
    label: t.gearReminderActivities,
    unit: either('activities', 'activités'),
    limit: (activities) => ({ activities: Math.round(activities) }),
  },
];

interface ReminderDialogProps {
  owner: GearEntry;
  shelf: GearShelf;
  onClose(): void;
}

export function ReminderDialog({ owner, shelf, onClose }: ReminderDialogProps) {
  const [name, setName] = useState('');
  const [kind, setKind] = useState(kinds[0]);
  const [value, setValue] = useState('');
  const [busy, run] = useBusy();
  const save = () =>
    run(async () => {
      // A blank name falls back on the button's text. The chosen limit comes last, so it overrides
      // its zero: a distance of 2000 gives a distanceM of 2000000 and leaves the rest at 0. Text
      // that can't be read as a figure gives 0 instead of NaN.
      const values = {
        name: name.trim() || t.gearAddReminder,
        distanceM: 0,
        timeS: 0,
        days: 0,
        activities: 0,
        ...kind.limit((kind.unit === 'h' ? typedHours : typedNumber)(ungrouped(value)) || 0),
      };
      // After a failure, which the shelf has already shown, this is false and the dialog stays
      // open with what was typed.
      if (await shelf.addReminder(owner, values)) onClose();
    });
  return (
    <Dialog title={`${t.gearAddReminder} · ${owner.name}`} busy={busy} onClose={onClose} onOk={save}>
      <FieldRow autoFocus placeholder={t.gearName} value={name} onChangeText={setName} />
      <ChoiceChips
        label={t.gearAddReminder}
        choices={kinds.map(({ unit, label }) => ({ value: unit, label }))}
        value={kind.unit}
        onChoose={(unit) => setKind(kinds.find((one) => one.unit === unit) ?? kind)}
      />
      <FieldRow
        accessibilityLabel={kind.label}
        placeholder={kind.unit}
        inputMode="decimal"
        value={value}
        onChangeText={setValue}
        onSubmitEditing={save}
      />
    </Dialog>
  );
}
