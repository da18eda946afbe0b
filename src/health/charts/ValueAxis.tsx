import { Line, Text } from 'react-native-svg';
import { textSize, useColors } from '../../app/theme.tsx';
import type { PlotAxis } from './metricPlot.ts';

interface ValueAxisProps extends PlotAxis {
  /** The target value. Drawn when above 0. */
  goal?: number;
}

/** The base line, a labelled line for each tick, and a dashed line for the goal. Use it inside an SVG drawing. */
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
  /** The end or the middle of the text, depending on `anchor`. */
  x: number;
  /** The text's baseline. */
  y: number;
  size?: number;
  anchor?: 'end' | 'middle';
  /** Gives the letters a clear outline, so that lines behind them don't blur them. */
  isClear?: boolean;
  children: string;
}

/** A small text inside a drawing. SVG text doesn't inherit the font of the surrounding views. */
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
