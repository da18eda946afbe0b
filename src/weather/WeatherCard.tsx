/*
 * Turns the state from `useWeather` into one of three outcomes: nothing, a card with the current
 * weather and a row of days, or a small card with the reason why there is none. Data flows one
 * way, from the hook through `WeatherCard` into `Weather` and on to a `Day` for each forecast
 * entry. The numbers are rounded and put into words here, while the symbols are chosen from the
 * weather codes further down. The only action on this side is mounting, which starts the requests
 * through the hook.
 */
import { memo } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { Card } from '../app/kit/Card.tsx';
import { FitText } from '../app/kit/FitText.tsx';
import { useGrown } from '../app/kit/useGrown.ts';
import { t } from '../app/texts/texts.ts';
import { spacing, textSize, useColors } from '../app/theme.tsx';
import { weekdayOf } from '../base/dates.ts';
import { wholeNumber } from '../base/figures.ts';
import { WeatherSymbol } from './WeatherSymbol.tsx';
import type { DayForecast, WeatherData } from './weatherRequests.ts';
import { useWeather } from './weatherService.ts';
import { compassPoint, OVERCAST, weatherLabel } from './weatherWords.ts';

/** The weather now and on the next days at the chosen place. Shows nothing before the first answer. */
export const WeatherCard = memo(() => {
  // `hasFetchedOnce` also becomes true after a failed request, so a first failure shows its reason
  // rather than an empty space.
  const { trouble, hasFetchedOnce, placeName, data } = useWeather();
  if (!hasFetchedOnce) return null;
  // A failed refresh sets `data` to null, so the reason replaces the older weather instead of
  // standing beside it.
  return data ? <Weather placeName={placeName} data={data} /> : <NoWeather reason={trouble} />;
});

/**
 * Expects the forecast to begin with today: the first entry is labelled as today whatever its
 * date, and the others get their weekday. The dates serve as keys, so they must differ from each
 * other.
 */
function Weather({ placeName, data }: { placeName: string; data: WeatherData }) {
  const colors = useColors();
  const muted = { color: colors.mutedText };
  // The row wraps according to this basis, so it decides when the wind and the day's range move to
  // a line of their own.
  const flexBasis = useGrown(90);
  const wind = t.weatherWind(wholeNumber(data.windSpeed), compassPoint(data.windDirection));
  return (
    <Card>
      <View style={styles.now}>
        <WeatherSymbol code={data.currentWeatherCode} size={56} />
        <View style={[styles.place, { flexBasis }]}>
          {!!placeName && <FitText style={[styles.placeName, muted]}>{placeName}</FitText>}
          <Text style={[styles.temperature, { color: colors.text }]}>
            {`${wholeNumber(data.currentTemperature)} °C`}
          </Text>
          <Text style={[styles.detail, muted]}>{weatherLabel(data.currentWeatherCode)}</Text>
        </View>
        <View style={styles.side}>
          <Text style={[styles.detail, muted]}>{wind}</Text>
          <Text style={[styles.detail, muted]}>
            {t.weatherHighLow(wholeNumber(data.todayHigh), wholeNumber(data.todayLow))}
          </Text>
        </View>
      </View>
      <View style={[styles.days, { borderTopColor: colors.border }]}>
        {data.forecast.map((day, index) => (
          <Day key={day.date} day={day} label={index === 0 ? t.weatherToday : weekdayOf(day.date)} />
        ))}
      </View>
    </Card>
  );
}

function Day({ day, label }: { day: DayForecast; label: string }) {
  const colors = useColors();
  // The drawing itself is hidden from screen readers, so the view around it carries the label.
  // `Weather` needs no such view because it writes the label out as text.
  return (
    <View style={styles.day}>
      <FitText centered style={[styles.dayLabel, { color: colors.mutedText }]}>
        {label}
      </FitText>
      <View role="img" aria-label={weatherLabel(day.code)}>
        <WeatherSymbol code={day.code} size={28} />
      </View>
      <Text style={[styles.dayRange, { color: colors.text }]}>
        {t.weatherHighLowShort(wholeNumber(day.high), wholeNumber(day.low))}
      </Text>
    </View>
  );
}

function NoWeather({ reason }: { reason: string }) {
  const colors = useColors();
  return (
    <Card style={styles.offline}>
      <WeatherSymbol code={OVERCAST} size={28} />
      <Text style={[styles.offlineText, { color: colors.mutedText }]}>{reason}</Text>
    </Card>
  );
}

/**
 * Tabular digits have equal widths, so the figures don't shift when a temperature changes. `flex:
 * 1` on `day` gives the days equal columns, however long their labels are.
 */
const styles = StyleSheet.create({
  now: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 12 },
  place: { flexGrow: 1, flexShrink: 1, minWidth: 0 },
  placeName: { fontSize: textSize.label, fontWeight: '600' },
  temperature: { fontSize: 28, lineHeight: 34, fontWeight: '700', fontVariant: ['tabular-nums'] },
  detail: { fontSize: textSize.label, lineHeight: 18, fontVariant: ['tabular-nums'] },
  side: { alignItems: 'flex-end' },
  days: {
    flexDirection: 'row',
    marginTop: spacing.medium - 2,
    paddingTop: spacing.medium - 4,
    borderTopWidth: StyleSheet.hairlineWidth,
  },
  day: { flex: 1, alignItems: 'center', gap: 2 },
  dayLabel: { fontSize: textSize.caption, textTransform: 'capitalize' },
  dayRange: { fontSize: textSize.label, fontWeight: '600', fontVariant: ['tabular-nums'] },
  offline: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  offlineText: { flex: 1, fontSize: textSize.body },
});
