import { useEffect, useState } from 'react';
import { localDate } from '../base/calendarDays.ts';
import { phone } from '../phone/phone.ts';

const LOOK_MS = 5000;

/** The day that the phone's calendar shows; at midnight the screen is drawn anew. */
export function useToday(): string {
  const { clock } = phone();
  const [today, setToday] = useState(() => localDate(clock.now()));
  // A phone that sleeps through midnight would miss a timer that is set for it.
  useEffect(() => clock.every(LOOK_MS, () => setToday(localDate(clock.now()))), [clock]);
  return today;
}
