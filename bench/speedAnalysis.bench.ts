import { analyseSession } from '../src/activity/speed/analyseSession.ts';
import { fitToPoints } from '../src/library/formats/fitActivity.ts';
import { generateActivity } from '../src/virtual/generator/activities.ts';
import { toFit } from '../src/virtual/generator/encodeFit.ts';
import { type Figure, medianMs } from './figures.ts';

/**
 * Works out all figures of a windsurf session from its positions, one a second. That takes longer than using the
 * device's own speeds. Twice the positions should take twice the time.
 */
export default async function speedAnalysis(): Promise<Figure[]> {
  const analysed = (hours: number) => {
    const points = fitToPoints(toFit(generateActivity('windsurf', 1, { minutes: hours * 60 })));
    return medianMs(() => analyseSession(points, null, false, false));
  };
  const six = await analysed(6);
  const twelve = await analysed(12);
  return [
    { name: 'Speeds of a six-hour windsurf session', value: six, unit: 'ms' },
    {
      name: 'The same for twelve hours',
      value: twelve,
      unit: 'ms',
      comparedWith: { name: 'the six hours', value: six },
    },
  ];
}
