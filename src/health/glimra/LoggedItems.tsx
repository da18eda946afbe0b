/*
 * Turns the diary's entries and fasts into one list of rows, newest first, each of which can be
 * removed. Both kinds are filtered and sorted by the same logged time and differ only in how their
 * title and value are written.
 */
import { useMemo } from 'react';
import { localDate } from '../../base/calendarDays.ts';
import { fmtDateTime } from '../../base/dates.ts';
import { hoursAndMinutes, written } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import { useStore } from '../../base/store.ts';
import { RemovableRows } from '../RemovableRows.tsx';
import type { GlimraDiary } from './glimraDiary.ts';
import { type GlimraEntry, type GlimraFast, loggedAt } from './glimraLog.ts';
import { firstDayOf } from './glimraSummary.ts';

/** Lists the entries behind the figures of the last days. */
export function LoggedItems({ diary, today }: { diary: GlimraDiary; today: string }) {
  const log = useStore(diary, (state) => state.log);
  const rows = useMemo(() => {
    const firstDay = firstDayOf(today);
    // Filtering makes a new array, so the sorting in place doesn't touch the diary's log. The days
    // are compared as text. An item with `ts` is an entry, and one without it is a fast. An item
    // without a `uid` gets its position as part of the key.
    return [...log.entries, ...log.fasts]
      .filter((item) => localDate(loggedAt(item)) >= firstDay)
      .sort((a, b) => loggedAt(b) - loggedAt(a))
      .map((item, i) => ({
        key: `${loggedAt(item)} ${item.uid ?? i}`,
        ...('ts' in item ? entryTexts(item) : fastTexts(item)),
        detail: fmtDateTime(loggedAt(item)),
        // The diary gets the item itself, not the row's key.
        onRemove: () => diary.remove(item),
      }));
  }, [log, today, diary]);
  return <RemovableRows title={either('Logged', 'Noté')} rows={rows} />;
}

/** The names that the log itself gives, which are always English. */
const NAMES: Record<string, string> = {
  Water: either('Water', 'Eau'),
  Meal: either('Meal', 'Repas'),
  Drink: either('Drink', 'Boisson'),
  Coffee: either('Coffee', 'Café'),
};

/**
 * A volume takes precedence: a drink of 200 ml with 90 kcal shows “200 ml”. With neither, the
 * value is “0 kcal”. A name that isn't in the table, such as a food's, is shown as it was logged.
 */
const entryTexts = ({ name, kcal = 0, volumeMl = 0 }: GlimraEntry) => ({
  title: NAMES[name] ?? name,
  value: volumeMl ? `${written(volumeMl)} ml` : `${written(kcal)} kcal`,
});

/**
 * A fast without an end is still running and has no length yet.
 */
const fastTexts = ({ start, end }: GlimraFast) => ({
  title: either('Fast', 'Jeûne'),
  value: end ? hoursAndMinutes((end - start) / 1000) : either('running', 'en cours'),
});
