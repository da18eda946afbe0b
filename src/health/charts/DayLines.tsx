import { StyleSheet, View } from 'react-native';
import { Circle, G, Line, Path, Svg } from 'react-native-svg';
import { useDrawingWidth } from '../../app/kit/useDrawingWidth.ts';
import { Words } from '../../app/kit/Words.tsx';
import { textSize, useColors } from '../../app/theme.tsx';
import { fmtDate } from '../../base/dates.ts';
import { either, labelled } from '../../base/language.ts';
import { chartWords } from './chartWords.ts';
import { type FigureForm, figureText } from './figureText.ts';
import { type Metric, metricPlot, type PlotPoint, type ValueRange } from './metricPlot.ts';
import { useTouched } from './useTouched.ts';
import { ChartLabel, ValueAxis } from './ValueAxis.tsx';

interface DayLinesProps {
  /** All lines cover the same days, at least two. */
  lines: readonly (Metric & { color: string; isDashed?: boolean })[];
  range: ValueRange;
  height: number;
  /** Drawn as a dashed line when above 0. */
  goal?: number;
}

/** Draws values day by day. Below are the first and last day, or the values of the day that is touched. */
export function DayLines({ lines, range, height, goal = 0 }: DayLinesProps) {
  const colors = useColors();
  const [width, place, scale] = useDrawingWidth();
  const plots = lines.map((line) => ({ ...line, ...metricPlot(line.series, range, width, height) }));
  const { series, unit = '', points, ...axis } = plots[0]!;
  const [touched, touch] = useTouched(points, scale);
  const marked = touched ?? points.length - 1;
  const marks = plots.map((plot) => plot.points[marked]!);
  const { x, date, week } = marks[0]!;
  const figures = lines.map((line, i) => {
    const figure = markText(marks[i]!, line);
    return lines.length > 1 ? `${line.label} ${figure}` : figure;
  });
  const day = week ? either(`Week of ${fmtDate(date)}`, `Semaine du ${fmtDate(date)}`) : fmtDate(date);
  return (
    <>
      <View {...place} {...touch} role="img" aria-label={lines.map(chartWords).join(' ')}>
        <Svg width="100%" height={height * scale} viewBox={`0 0 ${width} ${height}`}>
          <ValueAxis {...axis} goal={goal} />
          {touched !== null && <Line x1={x} x2={x} y1={0} y2={axis.bottom} stroke={colors.mutedText} />}
          {goal > 0 && (
            <ChartLabel x={width - 6} y={axis.yOf(goal) - 3} size={9}>
              {either(`${goal}${unit} goal`, `objectif ${goal}${unit}`)}
            </ChartLabel>
          )}
          {plots.map(({ label, color, isDashed, line, span }, i) => (
            <G key={label} fill="none" stroke={color} strokeWidth={1.6} strokeLinejoin="round">
              {span && <Path d={span} fill={color} fillOpacity={0.18} stroke="none" />}
              <Path d={line} strokeDasharray={isDashed ? '3 3' : undefined} />
              <Circle cx={x} cy={marks[i]!.y} r={2.5} fill={color} stroke="none" />
            </G>
          ))}
        </Svg>
      </View>
      <View style={styles.days}>
        {touched === null ? (
          [series[0]!, series.at(-1)!].map((end) => (
            <Words key={end.date} tone="muted" style={styles.end}>
              {fmtDate(end.date)}
            </Words>
          ))
        ) : (
          <Words as="small" tabular align="center" style={{ flex: 1 }}>
            {labelled(day, figures.join(', '))}
          </Words>
        )}
      </View>
    </>
  );
}

function markText({ value, week }: PlotPoint, form: FigureForm): string {
  const figure = figureText(value, form);
  if (!week) return figure;
  const [low, high] = [week.low, week.high].map((end) => figureText(end, form));
  return either(`${figure} on average, ${low} to ${high}`, `${figure} en moyenne, de ${low} à ${high}`);
}

const styles = StyleSheet.create({
  days: { flexDirection: 'row', justifyContent: 'space-between', alignItems: 'center', height: 18 },
  end: { fontSize: textSize.tiny, lineHeight: 14 },
});
