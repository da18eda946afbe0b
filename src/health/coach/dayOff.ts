import { preference, text } from '../../phone/preferences.ts';
import { today } from '../../phone/today.ts';

/** The last day on which the user mentioned symptoms to the coach. That day has no workout. */
const dayOff = preference('coach.dayOff', text, '');

export const isDayOff = async (): Promise<boolean> => (await dayOff.get()) === today();

export const setDayOff = (isOff: boolean): Promise<void> => dayOff.keep(isOff ? today() : '');
