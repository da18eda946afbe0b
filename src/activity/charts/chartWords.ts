import { either } from '../../base/language.ts';
import { channelValueText, shownValue } from '../figures/channels.ts';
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

/** A slower one is a stop, and has no pace. */
const SLOWEST_PACE_MPS = 0.3;

function lineWords(line: Line, series: Series | undefined): string {
  const values = (series ?? []).filter(
    (value): value is number =>
      shownValue(line, value) !== null && !(line.pace && value! <= SLOWEST_PACE_MPS),
  );
  const last = values.at(-1);
  if (last === undefined) return '';
  const low = values.reduce((least, value) => Math.min(least, value));
  const high = values.reduce((most, value) => Math.max(most, value));
  const text = (value: number) => channelValueText(line, value) ?? '–';
  const [from, to, end] = [text(low), text(high), text(last)];
  const trend = trendOf(values, high - low);
  return either(
    `${line.label} from ${from} to ${to} ${line.unit}, ${end} at the end, ${trend}`,
    `${line.label} de ${from} à ${to} ${line.unit}, ${end} à la fin, ${trend}`,
  );
}

/** So much of the range between the first quarter and the last one is a trend. */
const TREND_SHARE = 0.1;

function trendOf(values: readonly number[], range: number): string {
  const quarter = Math.ceil(values.length / 4);
  const mean = (some: readonly number[]) => some.reduce((sum, value) => sum + value, 0) / some.length;
  const change = mean(values.slice(-quarter)) - mean(values.slice(0, quarter));
  if (Math.abs(change) <= range * TREND_SHARE) return either('steady', 'stable');
  return change > 0 ? either('rising', 'en hausse') : either('falling', 'en baisse');
}
