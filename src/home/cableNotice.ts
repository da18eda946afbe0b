import { flag, preference } from '../phone/preferences.ts';

/** Whether the user has seen how Garmin watches are connected. */
export const noticeSeen = preference('garmin_cable_notice_seen_v1', flag, false);
