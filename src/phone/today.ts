import { localDate } from '../base/calendarDays.ts';
import { phone } from './phone.ts';

/** The user's calendar day. */
export const today = (): string => localDate(phone().clock.now());
