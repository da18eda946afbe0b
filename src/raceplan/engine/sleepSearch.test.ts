import { expect, test } from 'vitest';
import { seeded } from '../../virtual/generator/random.ts';
import { Alertness } from './alertness.ts';
import { type Bed, searchSleep } from './sleepSearch.ts';
import { ndt } from './wallClock.ts';

interface Sleep {
  bed: Bed;
  hours: number;
}

/** A ride of 200 to 1,400 km with many controls, few or none. They close at a steady speed. */
function randomRide(seed: number) {
  const chance = seeded(`ride ${seed}`);
  const { between } = chance;
  const km = between(200, 1400);
  const kmh = between(15.5, 26);
  const startHour = chance.whole(0, 23);
  const controls: { atH: number; spareH: number }[] = [];
  const control = (at: number) => controls.push({ atH: at / kmh, spareH: 1 + at / 15 - at / kmh });
  const legKm = chance.pick([60, 120, 240, 2000]);
  for (let at = between(0.5, 1.5) * legKm; at < km; at += between(0.5, 1.5) * legKm) control(at);
  control(km);
  const lengthH = km / kmh;
  const bed = (atH: number): Bed => ({
    atH,
    roomH: Math.min(...controls.flatMap((next) => (next.atH > atH ? [next.spareH] : []))),
  });
  const beds = [
    ...controls.slice(0, -1).map(({ atH }) => bed(atH)),
    ...Array.from({ length: lengthH * 4 }, (_, i) => ({ ...bed(i / 4), isOnTheWay: true })),
  ].sort((a, b) => a.atH - b.atH);
  const clockHourAt = (hours: number) => (startHour + hours) % 24;
  return { chance, startHour, controls, ride: { lengthH, beds, clockHourAt } };
}

const rides = Array.from({ length: 60 }, (_, i) => ({ ...randomRide(i + 1), sleepH: 1 + (i % 12) / 2 }));
const search = ({ ride }: (typeof rides)[number], sleepH: number) =>
  searchSleep(ride, sleepH, new Alertness());
const sum = (sleeps: readonly Sleep[]) => sleeps.reduce((total, { hours }) => total + hours, 0);

/** The longest stretch awake, and how bad all hours awake are. The sleepiest ones count by far the most. */
function lived({ startHour, ride }: (typeof rides)[number], sleeps: readonly Sleep[]) {
  const rider = new Alertness();
  const stretchesH: number[] = [];
  let badness = 0;
  let [riddenH, sleptH] = [0, 0];
  for (const { bed, hours } of [...sleeps, { bed: { atH: ride.lengthH, isOnTheWay: false }, hours: 0 }]) {
    stretchesH.push(bed.atH - riddenH);
    for (; riddenH < bed.atH; riddenH += 0.25) {
      badness += 0.25 * Math.max(0, rider.z(ndt(2024, 6, 1, 0, (startHour + riddenH + sleptH) * 60))) ** 8;
      rider.awake(900);
    }
    rider.sleep(Math.max(0, hours - 0.25) * (bed.isOnTheWay ? 900 : 3600));
    sleptH += hours;
  }
  return { badness, longestH: Math.max(...stretchesH) };
}

test('the sleeps add up, keep away from start and finish, and cost no control if all of them fit at one', () => {
  for (const one of rides) {
    const { lengthH, beds } = one.ride;
    const sleeps = search(one, one.sleepH);
    const soonH = Math.min(5, lengthH / 3);
    const lastH = lengthH - soonH / 2;
    expect(sum(sleeps)).toBeCloseTo(one.sleepH, 6);
    expect(sleeps[0]!.bed.atH).toBeGreaterThanOrEqual(soonH);
    expect(sleeps.at(-1)!.bed.atH).toBeLessThanOrEqual(lastH);
    const fitsAt = ({ atH, roomH, isOnTheWay }: Bed) => !isOnTheWay && atH <= lastH && roomH >= one.sleepH;
    if (!beds.some(fitsAt)) continue;
    for (const { atH, spareH } of one.controls)
      expect(sum(sleeps.filter(({ bed }) => bed.atH < atH))).toBeLessThanOrEqual(
        spareH < 0 ? 99 : spareH + 1e-6,
      );
  }
});

test('minutes typed as hours don’t make the search slow', () =>
  expect(sum(search(rides[0]!, 300))).toBeCloseTo(300));

test('no random way to sleep is clearly better', () => {
  for (const one of rides) {
    const { ride, sleepH } = one;
    const found = lived(one, search(one, sleepH)).badness;
    const beds = ride.beds.filter(({ atH }) => ride.lengthH - atH >= Math.min(5, ride.lengthH / 3));
    for (let i = 0; i < 40; i++) {
      const picked = Array.from({ length: 1 + (i % 3) }, () => one.chance.pick(beds));
      const other = picked
        .sort((a, b) => a.atH - b.atH)
        .map((bed) => ({ bed, hours: sleepH / picked.length }));
      const isInTime = other.every(({ bed }, at) => sum(other.slice(0, at + 1)) + 0.5 <= bed.roomH);
      if (isInTime) expect(lived(one, other).badness).toBeGreaterThan(0.9 * found - 0.05);
    }
  }
});

test('an extra hour of sleep hardly ever means a much longer stretch awake', () => {
  const isMuchLonger = (one: (typeof rides)[number]) => {
    const [less, more] = [0, 1].map((hours) => lived(one, search(one, one.sleepH + hours)).longestH);
    return more! - less! >= 6;
  };
  expect(rides.filter(isMuchLonger).length).toBeLessThanOrEqual(1);
});

test('hardly any ride has more than 30 hours without sleep', () => {
  const longestH = rides.map((one) => lived(one, search(one, one.sleepH)).longestH);
  expect(longestH.filter((hours) => hours > 30.5).length).toBeLessThanOrEqual(2);
});
