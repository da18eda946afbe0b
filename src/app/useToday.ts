import { useEffect, useState } from 'react';
import { localDate } from '../base/calendarDays.ts';
import { phone } from '../phone/phone.ts';

const LOOK_MS = 5000;

/** The current day in the phone's calendar. The screen is redrawn at midnight. */
export function useToday(): string {
  const { clock } = phone();
  const [today, setToday] = useState(() => localDate(clock.now()));
  // Checked regularly, because a phone that sleeps at midnight would miss a timer.
  useEffect(() => clock.every(LOOK_MS, () => setToday(localDate(clock.now()))), [clock]);
  return today;
}
