import { useReadOnFocus } from '../app/useReadOnFocus.ts';
import { getIntervalsIcuCredentials } from '../services/intervalsClient.ts';

const isConnected = async () => (await getIntervalsIcuCredentials()) !== null;

/** Whether intervals.icu is connected; until that is known, nobody is told to connect it. */
export const useIsConnected = (): boolean => useReadOnFocus(isConnected, true)[0];
