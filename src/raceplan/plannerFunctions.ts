import { streamsFromFit } from '../activity/streams/fitStreams.ts';
import { planFromBody } from './engine/baselinePlan.ts';
import { calibrateFitSummary, type FitCalibration } from './engine/calibration.ts';
import { refusal } from './engine/outcome.ts';
import { timelineFromBody } from './engine/timeline.ts';

/** Only the totals are read. */
const FIT_POINTS = 500;

/** All that the planner's worker can do. */
export const plannerFunctions = {
  planCreate: planFromBody,
  timeline: timelineFromBody,
  calibrateFit(bytes: Uint8Array): FitCalibration {
    const { ok, summary } = streamsFromFit(bytes, FIT_POINTS);
    return ok ? calibrateFitSummary(summary) : refusal('could not read that FIT');
  },
};
