import { StyleSheet, View } from 'react-native';
import { Line, Text } from 'react-native-svg';
import { Words } from '../../app/kit/Words.tsx';
import { textSize, useColors } from '../../app/theme.tsx';
import { fmtDate } from '../../base/dates.ts';

/** What the small line charts of the health screens share. */

interface ValueAxisProps {
  left: number;
  right: number;
  /** Where the base line lies. */
  bottom: number;
  ticks: readonly { label: string; y: number }[];
}

/** The base line, and a line with its value for each tick; goes into a drawing. */
export function ValueAxis({ left, right, bottom, ticks }: ValueAxisProps) {
  const colors = useColors();
  return (
    <>
      <Line x1={left} x2={right} y1={bottom} y2={bottom} stroke={colors.border} strokeWidth={1} />
      {ticks.map(({ label, y }) => (
        <Line
          key={label}
          x1={left}
          x2={right}
          y1={y}
          y2={y}
          stroke={colors.border}
          strokeWidth={1}
          strokeOpacity={0.5}
        />
      ))}
      {ticks.map(({ label, y }) => (
        <ChartLabel key={label} x={left - 5} y={y + 3}>
          {label}
        </ChartLabel>
      ))}
    </>
  );
}

interface ChartLabelProps {
  /** Where the text ends, or has its middle. */
  x: number;
  /** Its base line. */
  y: number;
  size?: number;
  anchor?: 'end' | 'middle';
  /** Keeps lines that run behind it off its letters. */
  isClear?: boolean;
  children: string;
}

/** A small text inside a drawing, which doesn't take the font of the views around it. */
export function ChartLabel({
  x,
  y,
  size = textSize.tiny,
  anchor = 'end',
  isClear,
  children,
}: ChartLabelProps) {
  const { mutedText, card } = useColors();
  const look = { x, y, textAnchor: anchor, fontFamily: 'system-ui, sans-serif', fontSize: size };
  return (
    <>
      {isClear && (
        <Text {...look} fill={card} stroke={card} strokeWidth={3} strokeLinejoin="round">
          {children}
        </Text>
      )}
      <Text {...look} fill={mutedText}>
        {children}
      </Text>
    </>
  );
}

interface SeriesDaysProps {
  first: string;
  last: string;
  left?: number;
  /** What somebody points at. */
  touched?: string | null;
}

/** The first and the last day of a series, under its drawing; in their place, the day that is touched. */
export const SeriesDays = ({ first, last, left = 0, touched }: SeriesDaysProps) => (
  <View style={[styles.days, { paddingLeft: left }, !!touched && styles.touched]}>
    {touched ? (
      <Words as="small" tabular>
        {touched}
      </Words>
    ) : (
      [first, last].map((date, i) => (
        <Words key={i === 0 ? 'first' : 'last'} tone="muted" style={styles.day}>
          {fmtDate(date) || date}
        </Words>
      ))
    )}
  </View>
);

/** Where somebody points in a drawing. */
export function TouchedLine({ x, bottom }: { x: number; bottom: number }) {
  return <Line x1={x} x2={x} y1={0} y2={bottom} stroke={useColors().mutedText} strokeWidth={1} />;
}

const styles = StyleSheet.create({
  days: { flexDirection: 'row', justifyContent: 'space-between', alignItems: 'center', height: 18 },
  touched: { justifyContent: 'center' },
  day: { fontSize: textSize.tiny, lineHeight: 14 },
});
