import { Pressable, StyleSheet, Text, useWindowDimensions, View } from 'react-native';
import { Icon } from '../../app/Icon.tsx';
import { Card } from '../../app/kit/Card.tsx';
import { PickChip } from '../../app/kit/PickChip.tsx';
import { t } from '../../app/texts/texts.ts';
import { textSize, useColors } from '../../app/theme.tsx';
import { fmtDate } from '../../base/dates.ts';
import { dateLocale } from '../../base/language.ts';
import { DayCell } from './DayCell.tsx';
import { type CalendarDay, isSameMonth, type Month, monthOf, monthsLater } from './monthGrid.ts';

interface MonthCardProps {
  month: Month;
  today: Date;
  weeks: readonly (CalendarDay | null)[][];
  /** Null until it is known. */
  activityCount: number | null;
  selectedDay: number | null;
  onMonth(month: Month): void;
  onDay(day: number): void;
}

export function monthTitle({ year, month }: Month): string {
  const text = new Date(year, month, 1).toLocaleDateString(dateLocale, { month: 'long', year: 'numeric' });
  return text.replace(/(^|\s)\S/g, (letter) => letter.toUpperCase());
}

/** The month as a grid of days, with buttons to other months. */
export function MonthCard({
  month,
  today,
  weeks,
  activityCount,
  selectedDay,
  onMonth,
  onDay,
}: MonthCardProps) {
  const colors = useColors();
  const { width, fontScale } = useWindowDimensions();
  const isNarrow = width < 380 * fontScale;
  return (
    <Card padding={10}>
      <View style={styles.head}>
        <View style={styles.side}>
          <Step icon="chevronLeft" to={monthsLater(month, -1)} onMonth={onMonth} />
        </View>
        <View style={styles.titles}>
          <Text
            role="heading"
            aria-level={2}
            style={[styles.title, isNarrow && styles.smallTitle, { color: colors.text }]}
          >
            {monthTitle(month)}
          </Text>
          <Text style={[styles.count, { color: colors.mutedText }]}>
            {activityCount === null ? ' ' : t.calendarActivities(activityCount)}
          </Text>
        </View>
        <View style={[styles.side, styles.right]}>
          {isSameMonth(month, monthOf(today)) ? (
            <View style={styles.step} />
          ) : (
            <PickChip label={t.calendarToday} onPress={() => onMonth(monthOf(today))} />
          )}
          <Step icon="chevronRight" to={monthsLater(month, 1)} onMonth={onMonth} />
        </View>
      </View>
      <View style={styles.week}>
        {weekdayNames().map((name, at) => (
          <Text key={`${at}${name}`} style={[styles.weekday, { color: colors.mutedText }]}>
            {name}
          </Text>
        ))}
      </View>
      {weeks.map((week, at) => (
        <View key={at} style={styles.week}>
          {week.map((day, weekday) =>
            day ? (
              <DayCell
                key={weekday}
                day={day}
                label={`${fmtDate(new Date(month.year, month.month, day.day))}, ${t.calendarActivities(day.activities.length)}`}
                isSelected={day.day === selectedDay}
                onPress={() => onDay(day.day)}
              />
            ) : (
              <View key={weekday} style={styles.blank} />
            ),
          )}
        </View>
      ))}
    </Card>
  );
}

interface StepProps {
  icon: 'chevronLeft' | 'chevronRight';
  to: Month;
  onMonth(month: Month): void;
}

function Step({ icon, to, onMonth }: StepProps) {
  const colors = useColors();
  return (
    <Pressable
      role="button"
      aria-label={monthTitle(to)}
      onPress={() => onMonth(to)}
      style={({ pressed, hovered }) => [
        styles.step,
        hovered && { backgroundColor: colors.cardNested },
        pressed && styles.pressed,
      ]}
    >
      <Icon name={icon} size={22} color={colors.text} />
    </Pressable>
  );
}

/** One letter per day, starting with Monday: 1 January 2024 was a Monday. */
const weekdayNames = (): string[] =>
  Array.from({ length: 7 }, (_, at) =>
    new Date(2024, 0, at + 1).toLocaleDateString(dateLocale, { weekday: 'narrow' }),
  );

const styles = StyleSheet.create({
  // High enough for two small lines, so that the days don't move from month to month.
  head: { flexDirection: 'row', alignItems: 'center', gap: 4, minHeight: 52, marginBottom: 4 },
  step: { width: 44, height: 44, alignItems: 'center', justifyContent: 'center', borderRadius: 22 },
  pressed: { opacity: 0.6 },
  // Equal sides keep the title in the middle as long as there is room.
  side: { flexDirection: 'row', alignItems: 'center', flexGrow: 1, flexBasis: 0, minWidth: 'auto' },
  right: { justifyContent: 'flex-end' },
  titles: { flexShrink: 1, alignItems: 'center' },
  title: { fontSize: textSize.title, lineHeight: 24, fontWeight: '700', textAlign: 'center' },
  smallTitle: { fontSize: textSize.subtitle, lineHeight: 17 },
  count: { fontSize: textSize.label, lineHeight: 17, textAlign: 'center' },
  week: { flexDirection: 'row' },
  weekday: {
    flex: 1,
    paddingVertical: 4,
    textAlign: 'center',
    fontSize: textSize.caption,
    fontWeight: '700',
  },
  blank: { flex: 1, height: 48 },
});
