import { connectPort } from '../../base/workerCalls.ts';
import { trackFunctions } from './trackFunctions.ts';

connectPort(self, trackFunctions);
