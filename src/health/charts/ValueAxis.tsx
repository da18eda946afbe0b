import { Line, Text } from 'react-native-svg';
import { textSize, useColors } from '../../app/theme.tsx';
import type { PlotAxis } from './metricPlot.ts';

interface ValueAxisProps extends PlotAxis {
  /** A value to reach, when above 0. */
  goal?: number;
}

/** The base line, a line with its value for each tick, and a dashed one for the goal; goes into a drawing. */
export function ValueAxis({ left, right, bottom, ticks, yOf, goal = 0 }: ValueAxisProps) {
  const { border, mutedText } = useColors();
  const across = (y: number) => ({ x1: left, x2: right, y1: y, y2: y });
  return (
    <>
      <Line {...across(bottom)} stroke={border} />
      {ticks.map(({ label, y }) => (
        <Line key={label} {...across(y)} stroke={border} strokeOpacity={0.5} />
      ))}
      {ticks.map(({ label, y }) => (
        <ChartLabel key={label} x={left - 5} y={y + 3}>
          {label}
        </ChartLabel>
      ))}
      {goal > 0 && <Line {...across(yOf(goal))} stroke={mutedText} strokeDasharray="4 4" />}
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
