/*
 * Runs in the worker and answers calls with the planner's functions.
 */
import { connectPort } from '../base/workerCalls.ts';
import { plannerFunctions } from './plannerFunctions.ts';

connectPort(self, plannerFunctions);
