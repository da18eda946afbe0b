/*
 * Answers requests with makeNight and names the buffers behind the pulse and movement samples.
 */
import { answerFrom } from '../../base/ownWorker.ts';
import type { PackedSamples } from '../../phone/modules/polarSleep.ts';
import { makeNight } from './makeNight.ts';

answerFrom(makeNight, ({ ppg, acc }) =>
  [ppg, acc].map((samples) => (samples as PackedSamples).values.buffer as ArrayBuffer),
);
