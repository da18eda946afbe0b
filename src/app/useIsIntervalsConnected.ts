import { getIntervalsIcuCredentials } from '../services/intervalsClient.ts';
import { useReadOnFocus } from './useReadOnFocus.ts';

const isConnected = async () => (await getIntervalsIcuCredentials()) !== null;

/** Whether intervals.icu is connected. True until that is known, so that nobody is asked to connect it needlessly. */
export const useIsIntervalsConnected = (): boolean => useReadOnFocus(isConnected, true)[0];
