/** Preference key: whether the activity screen shows the advanced power figures ("1" or "0"). */
export const ADVANCED_POWER_KEY = 'activity:advancedPower';
