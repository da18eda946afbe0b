/*
 * Draws one plan entry as a pressable row with date, name and a line of detail, next to a button
 * for its actions. Tap, long press and the button all call `onMenu`, so the row changes nothing
 * itself and leaves the choice of action to its parent.
 */
import { Pressable, StyleSheet } from 'react-native';
import { IconButton } from '../../app/kit/IconButton.tsx';
import { Row, Stack } from '../../app/kit/layout.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { sportTitle } from '../../app/texts/sportTitles.ts';
import { t } from '../../app/texts/texts.ts';
import { cornerRadius, useColors } from '../../app/theme.tsx';
import { fmtDate } from '../../base/dates.ts';
import { either } from '../../base/language.ts';
import { sportNameForIntervalsType } from '../../library/sports/sportNames.ts';
import { today } from '../../phone/today.ts';
import type { WorkoutPlanEntry } from '../plan/planStore.ts';
import { DEVICE_LABELS, isBikeComputer } from '../steps/deviceCaps.ts';

interface PlanRowProps {
  entry: WorkoutPlanEntry;
  /** Whether a watch should guide through it. */
  forWatch: boolean;
  onMenu(): void;
}

/**
 * `onMenu` is split off so that the rest is just what `detailOf` takes.
 */
export function PlanRow({ onMenu, ...row }: PlanRowProps) {
  const colors = useColors();
  // A date before today gets the alert tone, but today's doesn't. When `fmtDate` returns an empty
  // text, the stored date is shown as it is.
  const { date, workoutName } = row.entry;
  return (
    <Row wrap={false} gap={4}>
      <Pressable
        role="button"
        onPress={onMenu}
        onLongPress={onMenu}
        delayLongPress={350}
        style={({ pressed, hovered }) => [
          styles.row,
          hovered && { backgroundColor: colors.cardNested },
          pressed && styles.pressed,
        ]}
      >
        <Words as="small" tone={date < today() ? 'alert' : 'muted'} tabular style={styles.date}>
          {fmtDate(date) || date}
        </Words>
        <Stack gap={1} style={styles.texts}>
          <Words as="strong">{workoutName}</Words>
          <Words as="small" tone="muted">
            {detailOf(row)}
          </Words>
        </Stack>
      </Pressable>
      <IconButton
        icon="more"
        label={either(`Actions for ${workoutName}`, `Actions pour ${workoutName}`)}
        onPress={onMenu}
      />
    </Row>
  );
}

/** Says what the workout is for, and whether the watch still lacks its program. */
function detailOf({ entry, forWatch }: Omit<PlanRowProps, 'onMenu'>): string {
  const { device, sport, mode, modePicked, icuOwned, compiled } = entry;
  // Entries for a bike computer carry no compiled program, so the device name stands alone,
  // without mode, source or pending notice.
  if (isBikeComputer(device)) return DEVICE_LABELS[device] ?? '';
  const source = icuOwned === false && either('from intervals.icu', 'depuis intervals.icu');
  // A mode that was picked in the editor wins over the sport. With `sport: 'Ride'` and
  // `modePicked` unset, the title of that sport is shown; once `modePicked` is true, `mode` is.
  const what = sport && !modePicked ? sportTitle(sportNameForIntervalsType(sport)) : mode;
  // The pending notice takes the place of the source, so an imported workout shows where it came
  // from only when it has its program or no watch is connected. The filter drops a `false` source
  // and an empty mode, which would otherwise leave stray separators.
  return [what, forWatch && !compiled ? t.workoutCalendarPending : source].filter(Boolean).join(' · ');
}

const styles = StyleSheet.create({
  row: {
    flex: 1,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    minHeight: 48,
    marginLeft: -8,
    paddingHorizontal: 8,
    paddingVertical: 4,
    borderRadius: cornerRadius.small,
  },
  date: { width: 72 },
  texts: { flex: 1 },
  pressed: { opacity: 0.7 },
});
