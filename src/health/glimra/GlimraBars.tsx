/*
 * Draws a titled card with a bar chart, and optionally a goal line with its own label. The drawing
 * first fixes the value range and the room for the goal's label, gets an axis for what is left,
 * and then gives each value an equal slot. The size and number of the value labels follow from the
 * width of that slot.
 */
import { Fragment } from 'react';
import { View } from 'react-native';
import { Path, Svg } from 'react-native-svg';
import { useDrawingWidth } from '../../app/kit/useDrawingWidth.ts';
import { written } from '../../base/figures.ts';
import { ChartCard } from '../charts/ChartCard.tsx';
import { chartWords } from '../charts/chartWords.ts';
import { figureText } from '../charts/figureText.ts';
import { type Metric, plotAxis } from '../charts/metricPlot.ts';
import { ChartLabel, ValueAxis } from '../charts/ValueAxis.tsx';

interface GlimraBarsProps extends Metric {
  barColor: string;
  /** Drawn as a dashed line when above 0. */
  goal?: number;
}

/** One bar for each day. */
export const GlimraBars = (props: GlimraBarsProps) => (
  <ChartCard {...props}>
    <Drawing {...props} />
  </ChartCard>
);

/**
 * These are units of the viewBox, not pixels: the scale applies to the height of the whole
 * drawing.
 */
const [HEIGHT, RIGHT, TOP, BOTTOM] = [150, 8, 10, 18];
const LETTER = 5;

function Drawing({ barColor, goal = 0, ...metric }: GlimraBarsProps) {
  const { series, decimals } = metric;
  const [width, place, scale] = useDrawingWidth();
  // The 15% on top leaves room for the label over the highest bar: a goal of 16 and a highest
  // value of 18 give 20.7. If everything is 0, the range becomes 1, so that it is never empty.
  const max = 1.15 * Math.max(goal, ...series.map(({ value }) => value)) || 1;
  // The goal's label is to the right of the bars, at the height of its line.
  const goalName = goal > 0 ? figureText(goal, metric) : '';
  // Without a goal the name is empty, and only the margin is taken off.
  const end = width - RIGHT - LETTER * goalName.length;
  const axis = plotAxis({ min: 0, max }, end, TOP, HEIGHT - BOTTOM);
  const { left, right, bottom, yOf } = axis;
  const slot = (right - left) / series.length;
  const barWidth = Math.min(24, 0.6 * slot);
  const labels = valueLabels(
    series.map(({ value }) => written(value, decimals)),
    slot,
  );
  return (
    <View {...place} role="img" aria-label={chartWords(metric)}>
      <Svg width="100%" height={HEIGHT * scale} viewBox={`0 0 ${width} ${HEIGHT}`}>
        <ValueAxis {...axis} goal={goal} />
        {series.map(({ date, value }, i) => {
          const middle = left + slot * (i + 0.5);
          // The bar is at least 2 units high, so a day with the value 0 still shows a mark.
          const top = Math.min(yOf(value), bottom - 2);
          return (
            <Fragment key={i}>
              <Path d={barPath(middle - barWidth / 2, top, barWidth, bottom - top)} fill={barColor} />
              {labels.texts[i] && (
                <ChartLabel x={middle} y={top - 3} size={labels.size} anchor="middle" isClear>
                  {labels.texts[i]}
                </ChartLabel>
              )}
              {(i % 2 === 0 || i === series.length - 1) && (
                <ChartLabel x={middle} y={HEIGHT - 5} size={9} anchor="middle">
                  {date.slice(-2)}
                </ChartLabel>
              )}
            </Fragment>
          );
        })}
        {goal > 0 && (
          <ChartLabel x={width - 2} y={yOf(goal) + 3} size={9}>
            {goalName}
          </ChartLabel>
        )}
      </Svg>
    </View>
  );
}

const [LABEL_SIZE, SMALLEST_LABEL] = [9, 7];
/** As shares of the text size. */
const [DIGIT, GAP] = [0.62, 0.4];

/**
 * Labels get smaller where bars are close together. Where they would be tiny, only some bars have one, including the
 * last.
 */
function valueLabels(texts: readonly string[], slot: number) {
  // This is the text size at which the longest label and a gap just fill a slot. For four
  // characters in a slot of 24 it is 24 / 2.88, about 8.3, and all labels are drawn at that size.
  // In a slot of 20 it is about 6.9, which is below 7, so the size goes back to 9 and every second
  // bar has a label.
  const fitting = slot / (Math.max(...texts.map(({ length }) => length)) * DIGIT + GAP);
  const size = fitting < SMALLEST_LABEL ? LABEL_SIZE : Math.min(LABEL_SIZE, fitting);
  const every = Math.ceil(size / fitting);
  // Counting from the end is what keeps the last label: of seven texts with a step of 2, those at
  // 6, 4, 2 and 0 stay.
  return { size, texts: texts.map((text, i) => ((texts.length - 1 - i) % every === 0 ? text : '')) };
}

/** A bar with rounded top corners. */
function barPath(x: number, y: number, width: number, height: number): string {
  // The radius can't exceed the height or half the width, or the path would run backwards. A bar 2
  // units high gets a radius of 2 and no straight sides.
  const r = Math.min(3, width / 2, height);
  return `M${x} ${y + height}v${r - height}a${r} ${r} 0 0 1 ${r} ${-r}h${width - 2 * r}a${r} ${r} 0 0 1 ${r} ${r}v${height - r}z`;
}
