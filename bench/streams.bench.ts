import { Decoder, Stream } from '@garmin/fitsdk';
import { streamsFromFit } from '../src/activity/streams/fitStreams.ts';
import { generateActivity } from '../src/virtual/generator/activities.ts';
import { toFit } from '../src/virtual/generator/encodeFit.ts';
import { type Figure, medianMs } from './figures.ts';

/** Reads a four-hour ride with one record a second, from its bytes to what the activity screen draws. */
export default async function streams(): Promise<Figure[]> {
  const bytes = toFit(generateActivity('ride', 1, { minutes: 240 }));
  const often = { times: 21, warmUps: 10 };
  const ours = await medianMs(() => streamsFromFit(bytes), often);
  const theirs = await medianMs(() => new Decoder(Stream.fromByteArray(bytes)).read(), often);
  return [
    {
      name: 'Charts, zones and laps of a four-hour ride',
      value: ours,
      unit: 'ms',
      comparedWith: { name: '@garmin/fitsdk reading the file', value: theirs },
    },
  ];
}
