import { Words } from '../app/kit/Words.tsx';
import { dayText } from '../base/dates.ts';

/** Above what a ride brings on that day. */
export const DayHeading = ({ day }: { day: string }) => (
  <Words as="caption" tone="muted" level={3}>
    {dayText(day)}
  </Words>
);
