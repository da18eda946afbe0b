/*
 * Makes `analyseSession` callable from outside the worker, through its message port.
 */
import { connectPort } from '../../base/workerCalls.ts';
import { analyseSession } from './analyseSession.ts';

connectPort(self, { analyseSession });
