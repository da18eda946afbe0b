import { expect, test } from 'vitest';
import { ActivityViewConfig } from '../figures/viewConfig.ts';
import type { ActivityStreams, StreamTable } from '../streams/activityStreams.ts';
import { chartWords } from './chartWords.ts';

const wordsOf = (id: 'pace' | 'hr', streams: Omit<StreamTable, 't'>) =>
  chartWords({ streams: { t: [], ...streams } } as unknown as ActivityStreams, [
    { ...ActivityViewConfig.channels[id]!, id },
  ]);

test.each([
  ['rising', { hr: [100, null, 120, 140, 150] }, 'Heart rate from 100 to 150 bpm, 150 at the end, rising'],
  ['steady', { hr: [130, 150, 110, 145, 131] }, 'Heart rate from 110 to 150 bpm, 131 at the end, steady'],
  ['nothing', { hr: [null] }, ''],
])('a chart is described by its range, end and trend: %s', (_, streams, text) =>
  expect(wordsOf('hr', streams)).toBe(text),
);

test('a stop doesn’t count as a slow pace', () => {
  const v = [...Array.from({ length: 60 }, () => 3), 0, 0.1, ...Array.from({ length: 60 }, () => 2.5)];
  expect(wordsOf('pace', { v })).toBe('Pace from 6:40 to 5:33 /km, 6:40 at the end, falling');
});
