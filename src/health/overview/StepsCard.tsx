import { StyleSheet, View } from 'react-native';
import { Card } from '../../app/kit/Card.tsx';
import { FitText } from '../../app/kit/FitText.tsx';
import { Stack } from '../../app/kit/layout.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { textSize, useColors } from '../../app/theme.tsx';
import { weekdayOf } from '../../base/dates.ts';
import { written } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import type { WeekSteps } from '../../devices/sync/dailySteps.ts';

/** This week's steps, one bar for each day. */
export function StepsCard({ week: { days, total, max } }: { week: WeekSteps }) {
  return (
    <Card>
      <Stack>
        <Words as="heading" level={2}>
          {`${either('Steps this week', 'Pas de la semaine')}  `}
          <Words as="heading" tone="primary">
            {written(total)}
          </Words>
        </Words>
        <View style={styles.week}>
          {days.map((day) => (
            <Day key={day.date} day={day} max={max} />
          ))}
        </View>
      </Stack>
    </Card>
  );
}

interface DayProps {
  day: WeekSteps['days'][number];
  /** The highest count of the week. */
  max: number;
}

function Day({ day: { date, steps, today }, max }: DayProps) {
  const colors = useColors();
  return (
    <View style={styles.day}>
      <View style={styles.room}>
        <View
          style={[
            styles.bar,
            steps > 0
              ? {
                  height: `${Math.max(4, (100 * steps) / Math.max(1, max))}%`,
                  backgroundColor: colors.primary,
                }
              : { height: 4, backgroundColor: colors.border },
          ]}
        />
      </View>
      <FitText centered style={[styles.count, { color: colors.text }]}>
        {steps < 0 ? '\u00a0' : written(steps)}
      </FitText>
      <FitText
        centered
        style={[styles.count, today ? [styles.today, { color: colors.text }] : { color: colors.mutedText }]}
      >
        {weekdayOf(date)}
      </FitText>
    </View>
  );
}

const styles = StyleSheet.create({
  week: { flexDirection: 'row', gap: 4, height: 130 },
  day: { flexGrow: 1, flexBasis: 0 },
  room: { flex: 1, alignItems: 'center', justifyContent: 'flex-end' },
  bar: { width: '70%', borderRadius: 4 },
  count: { fontSize: textSize.caption, lineHeight: 15, fontVariant: ['tabular-nums'] },
  today: { fontWeight: '700' },
});
