/*
 * Lets the page call streamsFromFit in a worker through workerCalls.
 */
import { connectPort } from '../../base/workerCalls.ts';
import { streamsFromFit } from './fitStreams.ts';

connectPort(self, { streamsFromFit });
