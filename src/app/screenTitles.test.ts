/*
 * Checks that an activity's title leaves out an empty sport or an unreadable date, and uses a
 * fallback text without both.
 */
import { expect, test } from 'vitest';
import { activityTitle } from './screenTitles.ts';

test.each([
  [{ activity_type: 'Running', date: '2024-05-07T09:05:00' }, 'Running · 07/05/2024'],
  [{ activity_type: '', date: '2024-05-07T09:05:00' }, '07/05/2024'],
  [{ activity_type: 'Running', date: 'yesterday' }, 'Running'],
  [{ activity_type: '', date: '' }, 'Track'],
])('the title of %j', (activity, title) => {
  expect(activityTitle(activity)).toBe(title);
});
