/*
 * Runs in a worker and answers calls to the Garmin log functions.
 */
import { connectPort } from '../../base/workerCalls.ts';
import { garminLogFunctions } from './garminLog.ts';

connectPort(self, garminLogFunctions);
