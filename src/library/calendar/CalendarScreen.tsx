import { useMemo, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { ListRow } from '../../app/kit/ListRow.tsx';
import { Column, Columns } from '../../app/kit/layout.tsx';
import { Page } from '../../app/kit/Page.tsx';
import { Section } from '../../app/kit/Section.tsx';
import { useAppNavigation } from '../../app/routes.ts';
import { sportTitle } from '../../app/texts/sportTitles.ts';
import { t } from '../../app/texts/texts.ts';
import { textSize, useColors } from '../../app/theme.tsx';
import { fmtDate } from '../../base/dates.ts';
import { hoursAndMinutes, kilometres } from '../../base/figures.ts';
import { numberOr0 } from '../../phone/answers.ts';
import { phone } from '../../phone/phone.ts';
import { colorForName } from '../sports/sportNames.ts';
import { useActivities } from '../store/useActivities.ts';
import { MonthCard, monthTitle } from './MonthCard.tsx';
import { byMonth, type Entry, type Month, monthGrid, monthOf } from './monthGrid.ts';

export function CalendarScreen() {
  const navigation = useAppNavigation();
  const [today] = useState(() => new Date(phone().clock.now()));
  const [month, setMonth] = useState(() => monthOf(today));
  const [selectedDay, selectDay] = useState<number | null>(null);
  const activities = useActivities();
  const entriesIn = useMemo(() => byMonth(activities ?? []), [activities]);
  const entries = entriesIn(month);
  const weeks = monthGrid(month, entries, today);
  const listed = entries
    .filter(({ day }) => selectedDay === null || day === selectedDay)
    .map(({ row }) => row);

  const show = (next: Month) => {
    setMonth(next);
    selectDay(null);
  };
  return (
    <Page isWide>
      <Columns>
        <Column>
          <MonthCard
            month={month}
            today={today}
            weeks={weeks}
            activityCount={activities && entries.length}
            selectedDay={selectedDay}
            onMonth={show}
            onDay={(day) => selectDay(day === selectedDay ? null : day)}
          />
          <Legend entries={entries} />
        </Column>
        <Column>
          {/* Shown even without activities, so that the month doesn't move. */}
          <Section
            title={selectedDay ? fmtDate(new Date(month.year, month.month, selectedDay)) : monthTitle(month)}
            description={activities && !listed.length ? t.calendarActivities(0) : undefined}
          >
            {listed.map((row) => (
              <ListRow
                key={row.id}
                dot={colorForName(row.activity_type)}
                title={sportTitle(row.activity_type) || t.unknownActivity}
                detail={[fmtDate(row.date), row.distance_m > 0 && kilometres(row.distance_m)]
                  .filter(Boolean)
                  .join(' · ')}
                value={hoursAndMinutes(numberOr0(row.duration_s))}
                isSet={false}
                onPress={() => navigation.navigate('Map', { activity: row })}
              />
            ))}
          </Section>
        </Column>
      </Columns>
    </Page>
  );
}

/** Explains the colours of the month. */
function Legend({ entries }: { entries: readonly Entry[] }) {
  const colors = useColors();
  const sports = new Map<string, Set<string>>();
  for (const { row } of entries) {
    const color = colorForName(row.activity_type);
    sports.set(
      color,
      (sports.get(color) ?? new Set()).add(sportTitle(row.activity_type) || t.unknownActivity),
    );
  }
  const legend = [...sports].map(([color, names]) => ({ color, label: [...names].join(', ') }));
  legend.push({ color: `${colors.mutedText}40`, label: t.calendarLegendRest });
  return (
    <View style={styles.legend}>
      {legend.map(({ color, label }) => (
        <View key={color} style={styles.legendEntry}>
          <View style={[styles.dot, { backgroundColor: color }]} />
          <Text style={[styles.small, { color: colors.mutedText }]}>{label}</Text>
        </View>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  legend: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'center', columnGap: 18, rowGap: 6 },
  legendEntry: { flexDirection: 'row', alignItems: 'center', gap: 6, maxWidth: '100%' },
  dot: { width: 10, height: 10, borderRadius: 5 },
  small: { flexShrink: 1, fontSize: textSize.label, fontVariant: ['tabular-nums'] },
});
