import { connectPort } from '../base/workerCalls.ts';
import { routeWorkerFunctions } from './routeWorkerFunctions.ts';

connectPort(self, routeWorkerFunctions);
