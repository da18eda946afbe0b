import { Decoder, Stream } from '@garmin/fitsdk';
import { fitToPoints } from '../src/library/formats/fitActivity.ts';
import { generateActivity } from '../src/virtual/generator/activities.ts';
import { toFit } from '../src/virtual/generator/encodeFit.ts';
import { type Figure, medianMs } from './figures.ts';

/** Reads a four-hour ride with one record a second, from its bytes to points for the speed analysis. */
export default async function fit(): Promise<Figure[]> {
  const bytes = toFit(generateActivity('ride', 1, { minutes: 240 }));
  const ours = await medianMs(() => fitToPoints(bytes));
  const theirs = await medianMs(() => new Decoder(Stream.fromByteArray(bytes)).read());
  return [
    {
      name: 'FIT: a four-hour ride',
      value: ours,
      unit: 'ms',
      comparedWith: { name: '@garmin/fitsdk', value: theirs },
    },
  ];
}
