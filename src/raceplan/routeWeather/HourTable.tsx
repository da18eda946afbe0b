/*
 * Lists the ride hour by hour, one row for each entry, with the time, the distance and the
 * temperature followed by marks for wind, rain and darkness. The hours come ready-made; this code
 * decides which of them deserve a coloured mark and where a new date needs a heading. Mark draws
 * both the highlighted and the plain ones.
 */
import { Fragment } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { useGrown } from '../../app/kit/useGrown.ts';
import { Words } from '../../app/kit/Words.tsx';
import { textSize, useColors } from '../../app/theme.tsx';
import { addDays } from '../../base/calendarDays.ts';
import { wholeNumber, written } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import { DayHeading } from '../DayHeading.tsx';
import { LEAST_RAIN_MM, type RideHour } from './rideHours.ts';
import { windText } from './windText.ts';

/** Dark enough for white letters to be readable in the sun. */
const MARKS = { rain: '#2f62ad', headwind: '#b8332d', night: '#3b4058' };

/** A gentle breeze. Anything weaker slows nobody down. */
const LEAST_HEADWIND_KMH = 12;

/** What awaits the rider, with an hour in each row. Rain, headwind and darkness are highlighted. */
export function HourTable({ hours, date }: { hours: readonly RideHour[]; date: string }) {
  const colors = useColors();
  // With large text, they move below the figures.
  const marks = { flexBasis: useGrown(130) };
  // A heading appears where the day number rises: with days 0, 0, 1 it stands before the third row
  // and shows the date plus one day. The first row gets none. A missing temperature replaces the
  // wind with a note that there is no forecast, but darkness is still marked. Headwind is
  // highlighted from exactly 12 km/h, and the test uses the value before it is formatted. The
  // distance is the key, so it must differ from row to row.
  return (
    <View>
      {hours.map((hour, i) => (
        <Fragment key={hour.km}>
          {i > 0 && hour.day > hours[i - 1]!.day && (
            <View style={styles.day}>
              <DayHeading day={addDays(date, hour.day)} />
            </View>
          )}
          <View style={[styles.row, i > 0 && { borderTopWidth: 1, borderTopColor: colors.border }]}>
            <Words as="strong" tabular style={styles.time}>
              {hour.eta}
            </Words>
            <Words tone="muted" tabular align="right" style={styles.km}>
              {`km ${wholeNumber(hour.km)}`}
            </Words>
            <Words as="strong" tabular align="right" style={styles.temperature}>
              {hour.tempC === null ? '—' : `${wholeNumber(hour.tempC)}°`}
            </Words>
            <View style={[styles.marks, marks]}>
              {hour.tempC === null ? (
                <Mark color={null}>{either('no forecast', 'pas de prévision')}</Mark>
              ) : (
                <Mark
                  color={
                    hour.wind === 'headwind' && hour.windKmh >= LEAST_HEADWIND_KMH ? MARKS.headwind : null
                  }
                >
                  {`${wholeNumber(hour.windKmh)} km/h ${windText(hour.wind)}`}
                </Mark>
              )}
              {hour.rainMm !== null && hour.rainMm >= LEAST_RAIN_MM && (
                <Mark color={MARKS.rain}>
                  {either(`rain ${written(hour.rainMm, 1)} mm`, `pluie ${written(hour.rainMm, 1)} mm`)}
                </Mark>
              )}
              {hour.isDark && <Mark color={MARKS.night}>{either('dark', 'nuit')}</Mark>}
            </View>
          </View>
        </Fragment>
      ))}
    </View>
  );
}

function Mark({ color, children }: { color: string | null; children: string }) {
  const colors = useColors();
  // Without a colour the text keeps the same padding and size, so plain and highlighted marks line
  // up.
  return (
    <Text
      style={[styles.mark, color ? { backgroundColor: color, color: '#FFFFFF' } : { color: colors.text }]}
    >
      {children}
    </Text>
  );
}

/**
 * Each row is laid out on its own, so the minimum widths are what keeps the columns aligned from
 * row to row. They add up to 128, and three gaps of 8 make 152. With a basis of 130 for the marks,
 * a row needs 282 points; in a narrower one the marks wrap onto a second line.
 */
const styles = StyleSheet.create({
  day: { paddingTop: 12, paddingBottom: 4 },
  row: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    alignContent: 'center',
    columnGap: 8,
    minHeight: 36,
    paddingVertical: 5,
  },
  time: { minWidth: 42 },
  km: { minWidth: 54 },
  temperature: { minWidth: 32 },
  marks: { flexGrow: 1, flexShrink: 1, flexDirection: 'row', flexWrap: 'wrap', gap: 4, paddingLeft: 4 },
  mark: {
    paddingHorizontal: 6,
    paddingVertical: 3,
    borderRadius: 6,
    fontSize: textSize.body,
    fontWeight: '700',
    fontVariant: ['tabular-nums'],
  },
});
