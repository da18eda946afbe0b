import { XMLParser } from 'fast-xml-parser';
import { extractGpxMetadata } from '../src/library/formats/activityGpx.ts';
import { generateActivity } from '../src/virtual/generator/activities.ts';
import { toGpx } from '../src/virtual/generator/encodeGpx.ts';
import { type Figure, medianMs } from './figures.ts';

/** Reads a four-hour ride as GPX, from its text to the summary that the activity list shows. */
export default async function gpx(): Promise<Figure[]> {
  const text = toGpx(generateActivity('ride', 1, { minutes: 240 }));
  const ours = await medianMs(() => extractGpxMetadata(text));
  const theirs = await medianMs(() => new XMLParser({ ignoreAttributes: false }).parse(text));
  return [
    {
      name: 'GPX: the summary of a four-hour ride',
      value: ours,
      unit: 'ms',
      comparedWith: { name: 'fast-xml-parser', value: theirs },
    },
  ];
}
