import { either } from '../../base/language.ts';
import { channelValueText, shownValue, usualSpeeds } from '../figures/channels.ts';
import type { ActivityStreams, Series } from '../streams/activityStreams.ts';
import type { ChartChannel } from './chartOptions.ts';
import { swumLengths } from './drawSwim.ts';

/** The chart for people who can't see it: range, end and trend of each line. */
export const chartWords = (st: ActivityStreams, channels: readonly ChartChannel[]): string =>
  channels
    .map((channel) => lineWords(channel, st.streams[channel.key]))
    .filter(Boolean)
    .join('. ');

/** The same for the lengths of a pool swim. */
export const lengthsWords = (st: ActivityStreams): string => {
  const label = either('Time per length', 'Temps par longueur');
  return lineWords(
    { label, unit: 's' },
    swumLengths(st).map(({ swim_s }) => swim_s),
  );
};

type Line = Pick<ChartChannel, 'label' | 'unit' | 'pace' | 'mul' | 'min'>;

function lineWords(line: Line, series: Series = []): string {
  const values = series.filter((value): value is number => shownValue(line, value) !== null);
  const range = line.pace ? usualSpeeds(series) : extremes(values);
  const last = values.at(-1);
  if (last === undefined || !range) return '';
  const [from, to, end] = [...range, last].map((value) => channelValueText(line, value) ?? '–');
  const trend = trendOf(values, range[1] - range[0]);
  return either(
    `${line.label} from ${from} to ${to} ${line.unit}, ${end} at the end, ${trend}`,
    `${line.label} de ${from} à ${to} ${line.unit}, ${end} à la fin, ${trend}`,
  );
}

const extremes = (values: readonly number[]): [number, number] => [
  values.reduce((least, value) => Math.min(least, value), Number.POSITIVE_INFINITY),
  values.reduce((most, value) => Math.max(most, value), Number.NEGATIVE_INFINITY),
];

/** So much of the range between the first quarter and the last one is a trend. */
const TREND_SHARE = 0.1;

function trendOf(values: readonly number[], range: number): string {
  const quarter = Math.ceil(values.length / 4);
  const mean = (some: readonly number[]) => some.reduce((sum, value) => sum + value, 0) / some.length;
  const change = mean(values.slice(-quarter)) - mean(values.slice(0, quarter));
  if (Math.abs(change) <= range * TREND_SHARE) return either('steady', 'stable');
  return change > 0 ? either('rising', 'en hausse') : either('falling', 'en baisse');
}
