import { expect, test } from 'vitest';
import { testClock } from '../../phone/test/testClock.ts';
import { createAimedScroll, SECTIONS_CARD } from './aimedScroll.ts';

test('the page scrolls to the requested section and follows it until the user takes over or time is up', async () => {
  const clock = testClock(0);
  const stops: number[] = [];
  const scroll = createAimedScroll(clock, (y) => stops.push(y));
  scroll.cardLaidOut('connections', 300);
  scroll.cardLaidOut(SECTIONS_CARD, 900);
  scroll.sectionLaidOut('maps', 60);
  expect(stops).toEqual([]);

  scroll.aimAt('maps');
  await clock.advance(200);
  scroll.sectionLaidOut('maps', 200);
  expect(stops).toEqual([940, 1080]);
  scroll.release();
  scroll.sectionLaidOut('maps', 60);
  expect(stops).toHaveLength(2);

  scroll.aimAt('connections');
  await clock.advance(5000);
  scroll.cardLaidOut('connections', 0);
  expect(stops.slice(2)).toEqual([280]);
});
