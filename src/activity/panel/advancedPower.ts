import { flag, preference } from '../../phone/preferences.ts';

export const ADVANCED_POWER_KEY = 'activity:advancedPower';
/** Whether the activity screen shows the advanced power figures. */
export const advancedPower = preference(ADVANCED_POWER_KEY, flag, false);
