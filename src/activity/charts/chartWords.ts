import { either } from '../../base/language.ts';
import { extremes } from '../../base/lists.ts';
import { trendWord } from '../../base/trend.ts';
import { channelValueText, shownValue, usualSpeeds } from '../figures/channels.ts';
import type { ActivityStreams, Series } from '../streams/activityStreams.ts';
import type { ChartChannel } from './chartOptions.ts';
import { swumLengths } from './drawSwim.ts';

/** Describes the chart for people who can't see it: the range, end and trend of each line. */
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
  const trend = trendWord(values, range[1] - range[0]);
  return either(
    `${line.label} from ${from} to ${to} ${line.unit}, ${end} at the end, ${trend}`,
    `${line.label} de ${from} à ${to} ${line.unit}, ${end} à la fin, ${trend}`,
  );
}
