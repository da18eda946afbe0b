import { Words } from '../app/kit/Words.tsx';
import { dayText } from '../base/dates.ts';

/** The heading above one day of a ride. */
export const DayHeading = ({ day }: { day: string }) => (
  <Words as="caption" tone="muted" level={3}>
    {dayText(day)}
  </Words>
);
