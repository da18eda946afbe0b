/*
 * Lets the rider choose over how many days to ride the route and shows what each day would hold.
 * The count, split mode, speed and selection live in the shared ride store; the days themselves
 * are derived here with splitDays and not stored. With more than one day there is a row for each,
 * and pressing it hands the whole RideDay back to the store to be forecast. The day names are
 * exported so that the verdict on a forecast uses the same numbering as this list.
 */
import { useMemo } from 'react';
import { Pressable, StyleSheet } from 'react-native';
import { ChoiceChips } from '../../app/kit/ChoiceChips.tsx';
import { Row, Stack } from '../../app/kit/layout.tsx';
import { Section } from '../../app/kit/Section.tsx';
import { Stepper } from '../../app/kit/Stepper.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { cornerRadius, useColors } from '../../app/theme.tsx';
import { hoursAndMinutes, written } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import { useStore } from '../../base/store.ts';
import { type RideDay, type SplitMode, splitDays } from './daySplit.ts';
import { MOST_DAYS, type RouteForecast, ridingPace } from './routeForecast.ts';

/** Splits the route into days, each with its own forecast. */
export function DaysCard({ ride }: { ride: RouteForecast }) {
  const { route, dayCount, splitMode, selectedDay, pace, startsIn } = useStore(ride);
  // Splitting walks all the route points, so it is repeated only when one of these inputs changes.
  // The route is compared by identity: changing its points in place would leave the old days on
  // screen. For a single day the result is empty.
  const days = useMemo(
    () => splitDays(route.points, dayCount, splitMode, ridingPace(pace)),
    [route, dayCount, splitMode, pace],
  );
  // startsIn is 0 for today and 1 for tomorrow. A ride that starts today has its second day
  // tomorrow, so the hint says 2; one that starts tomorrow says 1.
  const tomorrow = startsIn ? 1 : 2;
  return (
    <Section>
      <Row spread>
        <Words as="heading" level={2}>
          {either('Number of days', 'Nombre de jours')}
        </Words>
        <Stepper
          accessibilityLabel={either('Days', 'Jours')}
          value={dayCount}
          min={1}
          max={MOST_DAYS}
          onChange={ride.setDayCount}
        />
      </Row>
      {dayCount > 1 && (
        <>
          <ChoiceChips<SplitMode>
            label={either('Split', 'Découpage')}
            choices={[
              { value: 'distance', label: either('Even distance', 'Distances égales') },
              { value: 'effort', label: either('Even effort', 'Efforts égaux') },
            ]}
            value={splitMode}
            onChoose={ride.setSplitMode}
          />
          <Stack gap={6}>
            {days.map((day) => (
              <DayRow
                key={day.index}
                day={day}
                isSelected={day.index === selectedDay}
                onPress={() => ride.forecastDay(day)}
              />
            ))}
          </Stack>
          <Words as="small" tone="muted">
            {either(
              `Tap a day for its weather. Day ${tomorrow} is tomorrow.`,
              `Touchez un jour pour voir sa météo. Le jour ${tomorrow} est demain.`,
            )}
          </Words>
        </>
      )}
    </Section>
  );
}

/**
 * The index counts from 0 and the name from 1, so index 0 gives "Day 1". It is a function because
 * the language is looked up at each call.
 */
export const dayName = (index: number): string => either(`Day ${index + 1}`, `Jour ${index + 1}`);

function DayRow({ day, isSelected, onPress }: { day: RideDay; isSelected: boolean; onPress(): void }) {
  const colors = useColors();
  const ink = isSelected && { color: '#FFFFFF' };
  return (
    <Pressable
      role="button"
      aria-pressed={isSelected}
      onPress={onPress}
      style={({ pressed, hovered }) => [
        styles.day,
        { borderColor: isSelected ? colors.primary : colors.border },
        hovered && { backgroundColor: colors.cardNested },
        isSelected && { backgroundColor: colors.primary },
        pressed && styles.pressed,
      ]}
    >
      <Words as="strong" style={ink}>
        {dayName(day.index)}
      </Words>
      <Words tone="muted" tabular style={ink}>
        {`${written(day.distKm, 1)} km · ↑${written(day.ascentM)} m · ~${hoursAndMinutes(day.hours * 3600)}`}
      </Words>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  day: { paddingVertical: 8, paddingHorizontal: 12, borderWidth: 1, borderRadius: cornerRadius.small },
  pressed: { opacity: 0.75 },
});
