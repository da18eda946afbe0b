import { preference, text } from '../../phone/preferences.ts';
import { today } from '../../phone/today.ts';

/** The last day on which the user told the coach of symptoms: there is no workout on it. */
const dayOff = preference('coach.dayOff', text, '');

export const isDayOff = async (): Promise<boolean> => (await dayOff.get()) === today();

export const setDayOff = (isOff: boolean): Promise<void> => dayOff.keep(isOff ? today() : '');
