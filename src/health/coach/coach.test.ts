import { beforeEach, expect, test, vi } from 'vitest';
import { markActivitySynced } from '../../library/store/activityStore.ts';
import { serviceAddress } from '../../phone/serviceAddresses.ts';
import { installTestPhone, type TestPhone } from '../../phone/test/testPhone.ts';
import { saveIntervalsIcuCredentials } from '../../services/intervalsClient.ts';
import { rememberHrProfile } from '../../watchconfig/wearer.ts';
import { getChatBackend, setAnthropicKey, setChatBackend } from './chatBackend.ts';
import { createCoach } from './coach.ts';
import { systemPrompt } from './coachReplies.ts';
import { lightFor, readinessOf } from './readiness.ts';
import { pickWorkouts } from './workoutPicks.ts';

let phone: TestPhone;
beforeEach(() => {
  phone = installTestPhone();
});

const DAY = 86_400_000;
const opened = async () => {
  const coach = createCoach();
  await coach.load();
  return coach;
};

test.each([
  [-9.9, 7, 'green'],
  [-9.9, 7.1, 'tempered'],
  [-10, 9, 'yellow'],
  [-25, 0, 'red'],
])('freshness %d with a rise of %d is %s', (freshness, ramp, light) =>
  expect(lightFor(freshness, ramp)).toBe(light),
);

test.each([
  ['trains every other day', 45, 40, 'green'],
  ['has walked once', 0.2, 0, 'tempered'],
  ['was very fit two months ago', 24, 0.1, 'tempered'],
  ['rides for the first time, and for a long time', 12, 65, 'red'],
])('the light of somebody who %s', (_, fitness, fatigue, light) =>
  expect(
    readinessOf({ fitness, fatigue, freshness: fitness - fatigue, rampPerWeek: 0, basis: 'local' }).light,
  ).toBe(light),
);

const ride = (daysAgo: number, track = '', hours = 1, end_ms?: number) =>
  markActivitySynced({
    id: `ride-${daysAgo}`,
    synced_at: 0,
    gpx_path: track,
    date: new Date(phone.clock.now() - daysAgo * DAY).toISOString(),
    duration_s: 3600 * hours,
    distance_m: 30_000,
    d_plus: 0,
    activity_type: 'Cycling',
    end_ms,
  });

/** The record that intervals.icu has of the ride `daysAgo` days ago. */
const logged = (daysAgo: number, fields: Record<string, unknown> = {}) => {
  const start_date = new Date(phone.clock.now() - daysAgo * DAY).toISOString();
  return {
    id: `i${daysAgo}`,
    type: 'Ride',
    start_date,
    elapsed_time: 3600,
    icu_training_load: 20,
    ...fields,
  };
};

test('without intervals.icu, readiness comes from the activities on the phone', async () => {
  expect((await opened()).get()).toMatchObject({ refreshing: false, error: '', data: { readiness: null } });

  const track = `${phone.files.documents}/activities/a.gpx`;
  await phone.files.writeText(track, '<gpx><trk><extensions><avg_hr>150</avg_hr></extensions></trk></gpx>');
  await ride(9, track);
  await ride(3);
  expect((await opened()).get().data.readiness).toMatchObject({ hrMoves: 0, durationMoves: 2 });
  await rememberHrProfile([
    { key: 'max_hr', value: 190 },
    { key: 'rest_hr', value: 50 },
  ]);
  const { readiness, chart, picks } = (await opened()).get().data;
  // Nobody is ready for anything hard after two rides in ten days.
  expect(readiness).toMatchObject({ light: 'tempered', basis: 'local', hrMoves: 1, durationMoves: 1 });
  expect(picks.every(({ load }) => load < 40)).toBe(true);
  expect([chart.length, picks.length]).toEqual([10, 2]);

  // A file that was read once isn't needed again.
  await phone.files.remove(track);
  expect((await opened()).get().data.readiness).toMatchObject({ hrMoves: 1 });
});

test('a failed load says why, and keeps the earlier data', async () => {
  await ride(1);
  const coach = await opened();
  const before = coach.get().data;
  phone.secrets.fail = new Error('locked');
  await coach.load();
  expect(coach.get()).toMatchObject({ error: 'locked', refreshing: false });
  expect(coach.get().data).toBe(before);
});

test('fitness and fatigue from intervals.icu take precedence', async () => {
  await saveIntervalsIcuCredentials('i 1', 'key');
  await ride(1);
  const day = (date: number, ctl: unknown, atl: unknown) => ({ id: `2026-06-${date}`, ctl, atl });
  const wellness = [day(15, 50, 61), day(14, 49, null), ...[13, 12, 11, 10].map((date) => day(date, 40, 40))];
  phone.http.answer(/activities/, { json: [logged(1, { name: ' The Classic: 2 × 20 min at threshold ' })] });
  phone.http.answer(/wellness/, { json: wellness });
  const { readiness, chart } = (await opened()).get().data;
  expect(readiness).toMatchObject({ fitness: 50, freshness: -11, rampPerWeek: 0, light: 'yellow' });
  expect(chart.map(({ date }) => date.slice(-2))).toEqual(['10', '11', '12', '13', '15']);
  expect(phone.http.requests.map(({ url }) => url.replace(/.*v1/, '')).sort()).toEqual([
    '/athlete/i%201/activities?oldest=2026-03-17&newest=2026-06-15T23:59:59',
    '/athlete/i%201/wellness?oldest=2026-03-17&newest=2026-06-15',
  ]);

  phone.http.answer(/wellness/, { json: [day(15, '50', 61)] });
  expect((await opened()).get().error).toMatch(/doesn’t know your fitness/);
  phone.http.answer(/wellness/, { status: 403 });
  const coach = await opened();
  expect(coach.get()).toMatchObject({ data: { readiness: { basis: 'local' } } });
  expect(coach.get().error).toMatch(/doesn’t accept/);

  // The figures of intervals.icu stay when it fails later.
  phone.http.answer(/wellness/, { json: wellness });
  await coach.load();
  phone.http.answer(/wellness/, { status: 503 });
  await coach.load();
  // They also appear on a screen that is opened without a network.
  for (const later of [coach, await opened()]) {
    expect(later.get()).toMatchObject({ data: { readiness: { basis: 'intervals', fitness: 50 } } });
    expect(later.get().error).toMatch(/isn’t working.*Its figures here are from 15\/06\/2026/);
  }
});

const WEEK = [1, 2, 3, 4, 5, 6, 7];
const logsWeek = (fields: Record<string, unknown>) => WEEK.map((daysAgo) => logged(daysAgo, fields));

test.each([
  ['has every ride, and rates them easy', () => logsWeek({}), 0],
  [
    'has every ride from another device that was switched on later',
    () => logsWeek({ elapsed_time: 3400 }),
    0,
  ],
  ['may only report that the rides exist', () => WEEK.map(throughStrava), 0],
  ['lacks one ride of this week', () => logsWeek({}).slice(1), 1],
  ['lacks all rides', () => [], 7],
  ['has all rides, but no load for them', () => logsWeek({ icu_training_load: null }), 7],
])('when intervals.icu %s, the other rides still add fatigue', async (_, activities, missing) => {
  await saveIntervalsIcuCredentials('i1', 'key');
  for (const daysAgo of WEEK) await ride(daysAgo);
  phone.http.answer(/activities/, { json: activities() });
  phone.http.answer(/wellness/, { json: [{ id: '2026-06-15', ctl: 48, atl: 38 }] });
  const { readiness, chart } = (await opened()).get().data;
  const added = WEEK.slice(0, missing).reduce((sum, daysAgo) => sum + oneRide * Math.exp(-daysAgo / 7), 0);
  expect(readiness!.fatigue).toBeCloseTo(38 + added);
  const { fitness, fatigue } = readiness!;
  expect(chart.at(-1)).toEqual({ date: '2026-06-15', fitness, fatigue });
  expect(readiness!.freshness).toBeCloseTo(fitness - fatigue);
  // The same holds without a network.
  phone.http.fail = true;
  expect((await opened()).get().data.readiness).toEqual(readiness);
});
const oneRide = 70 * (1 - Math.exp(-1 / 7));

test.each([
  ['only the first two hours', [{ elapsed_time: 2 * 3600 }], 10],
  ['all of it, stops included', [{ moving_time: 12 * 3600, elapsed_time: 17 * 3600 }], 0],
  ['all of it, without the stops', [{ moving_time: 12 * 3600, elapsed_time: null }], 0],
  ['both parts, but not the night between them', [{ elapsed_time: 6 * 3600 }, { elapsed_time: 6 * 3600 }], 0],
  ['its start, through another service', [{ elapsed_time: null }], 0],
])('of a long ride, intervals.icu has %s, and the rest adds fatigue', async (_, parts, missingHours) => {
  await saveIntervalsIcuCredentials('i1', 'key');
  const [startMs, endMs] = [phone.clock.now() - 2 * DAY, phone.clock.now() - 2 * DAY + 17 * 3_600_000];
  await ride(2, '', 12, endMs);
  const activities = parts.map((part, i) => {
    const partMs = i ? endMs - part.elapsed_time! * 1000 : startMs;
    return logged(2, { id: `i${i}`, start_date: new Date(partMs).toISOString(), ...part });
  });
  phone.http.answer(/activities/, { json: activities });
  phone.http.answer(/wellness/, { json: [{ id: '2026-06-15', ctl: 48, atl: 38 }] });
  const { fatigue } = (await opened()).get().data.readiness!;
  expect(fatigue).toBeCloseTo(38 + missingHours * oneRide * Math.exp(-2 / 7), -1);
});

function throughStrava(daysAgo: number) {
  const start = new Date(phone.clock.now() - daysAgo * DAY);
  const wall = new Date(start.getTime() - start.getTimezoneOffset() * 60_000).toISOString().slice(0, 19);
  return { id: `i${daysAgo}`, start_date_local: wall, source: 'STRAVA', _note: '' };
}

test('after a flight, intervals.icu still counts what it got through Strava', async () => {
  vi.stubEnv('TZ', 'Europe/Paris');
  phone.clock.set(new Date(2026, 5, 15, 12).getTime());
  await saveIntervalsIcuCredentials('i1', 'key');
  for (const daysAgo of WEEK) await ride(daysAgo);
  phone.http.answer(/activities/, { json: WEEK.map(throughStrava) });
  phone.http.answer(/wellness/, { json: [{ id: '2026-06-15', ctl: 48, atl: 38 }] });
  await opened();
  vi.stubEnv('TZ', 'America/New_York');
  expect((await opened()).get().data.readiness).toMatchObject({ fitness: 48, fatigue: 38 });
  vi.unstubAllEnvs();
});

test('without its list of activities, intervals.icu can’t make anybody look fresh', async () => {
  await saveIntervalsIcuCredentials('i1', 'key');
  for (const daysAgo of [1, 2, 3, 4, 5]) await ride(daysAgo, '', 12);
  phone.http.answer(/activities/, { status: 503 });
  phone.http.answer(/wellness/, { json: [{ id: '2026-06-15', ctl: 48, atl: 38 }] });
  const { data, error } = (await opened()).get();
  expect(data.readiness).toMatchObject({ basis: 'local', light: 'red' });
  expect(data.picks.map(({ intensity }) => intensity)).toEqual(['recovery', 'recovery']);
  expect(error).toMatch(/isn’t working/);
});

test('a slow service doesn’t delay the phone’s own figures', async () => {
  await saveIntervalsIcuCredentials('i1', 'key');
  await ride(1);
  phone.http.answer(/intervals/, () => new Promise(() => {}));
  const coach = createCoach();
  const loading = coach.load();
  await phone.clock.advance(600);
  await vi.waitFor(() =>
    expect(coach.get()).toMatchObject({ refreshing: true, data: { readiness: { basis: 'local' } } }),
  );
  await phone.clock.advance(15_000);
  await loading;
  expect(coach.get()).toMatchObject({ refreshing: false, error: 'intervals.icu: no answer within 15 s' });
});

test.each(['Pacific/Honolulu', 'Pacific/Auckland'])('the picks change at midnight in %s', async (zone) => {
  vi.stubEnv('TZ', zone);
  const picksAt = (hour: number, minute: number) => {
    phone.clock.set(new Date(2026, 5, 15, hour, minute).getTime());
    return pickWorkouts('hard', 90, new Set()).map(({ name }) => name);
  };
  const today = picksAt(0, 0);
  expect(picksAt(23, 59)).toEqual(today);
  expect(picksAt(24, 0)[0]).toBe(today[1]);
});

const replied = async (coach: ReturnType<typeof createCoach>) => {
  while (coach.get().isReplying) await new Promise((resolve) => setTimeout(resolve));
  return coach.get().messages.at(-1)?.text;
};

test('the coach has a few prepared answers', async () => {
  const coach = createCoach();
  const ask = (text: string) => {
    coach.send(text, 'claude');
    return replied(coach);
  };
  expect(coach.send('  ', 'canned')).toBe(false);
  expect(await ask('OUTSIDE, but SHORT')).toMatch(/^Sure, keep it short/);
  expect(await ask('Send it to my watch')).toMatch(/can’t send workouts/);
  expect(await ask('How am I?')).toMatch(/^I can’t tell yet/);
});

test('symptoms are for a doctor, whichever backend answers, and the day has no workout', async () => {
  await setAnthropicKey('sk-1');
  phone.http.answer(/anthropic/, { json: { content: [{ type: 'text', text: 'Ride!' }] } });
  const coach = await opened();
  const ask = (text: string, backend: 'claude' | 'canned') => {
    coach.send(text, backend);
    return replied(coach);
  };
  expect(await ask('Something shorter, I have chest pain', 'claude')).toMatch(
    /a doctor can.*emergency services/,
  );
  expect([phone.http.requests, coach.get().isDayOff]).toEqual([[], true]);
  expect(await ask('Something shorter', 'canned')).toMatch(/^No workout today/);
  expect(await ask('My lips are blue', 'canned')).toMatch(/call emergency services/);
  await ask('And a walk?', 'claude');
  expect(String(phone.http.requests[0]!.body)).toMatch('Suggest no workout today');

  expect((await opened()).get().isDayOff).toBe(true);
  coach.endDayOff();
  expect((await opened()).get().isDayOff).toBe(false);
  expect(await ask('J’ai de la fièvre', 'canned')).toMatch(/a doctor can/);
  phone.clock.set(phone.clock.now() + DAY);
  expect((await opened()).get().isDayOff).toBe(false);
});

test('with a key, the language model answers or says why it can’t', async () => {
  expect(await getChatBackend()).toBe('canned');
  await setAnthropicKey(' sk-1 ');
  expect(await getChatBackend()).toBe('claude');
  await setChatBackend('canned');
  expect(await getChatBackend()).toBe('canned');

  const content = [{ type: 'text', text: ' Ride ' }, { type: 'tool_use' }, { type: 'text', text: 'easy. ' }];
  const thought = { type: 'thinking', thinking: 'Hm.' };
  const answers = [
    { status: 429 },
    { status: 401 },
    { json: { content: [thought, ...content], stop_reason: 'end_turn' } },
    { json: { content: [] } },
    { json: { content: [thought, ...content], stop_reason: 'max_tokens' } },
    { json: { content: [thought], stop_reason: 'max_tokens' } },
    { status: 404 },
    { status: 400, json: { error: { message: 'Your credit balance is too low' } } },
  ];
  phone.http.answer(`POST ${serviceAddress('languageModel')}/v1/messages`, () => answers.shift()!);
  const coach = createCoach();
  const texts = [];
  for (const question of ['a', 'b', 'c', 'd', 'e', 'f', 'g', 'h']) {
    expect(coach.send(question, 'claude')).toBe(true);
    expect(coach.send('too soon', 'claude')).toBe(false);
    texts.push(await replied(coach));
  }
  expect(texts).toEqual([
    'The coach has had too many requests. Try again shortly.',
    'Your API key was refused. Check it at console.anthropic.com.',
    'Ride easy.',
    '(no reply)',
    expect.stringMatching(/^Ride easy\. …\n\n\(This answer got too long/),
    expect.stringMatching(/^\(The coach thought about this for too long/),
    expect.stringMatching(/^The model “claude-sonnet-5” is no longer offered/),
    'The coach can’t answer at the moment (Your credit balance is too low).',
  ]);
  const systemOf = (index: number) => JSON.parse(String(phone.http.requests[index]!.body)).system;
  expect(systemOf(0)).not.toMatch('never reached you');
  expect(systemOf(2)).toMatch('never reached you');
  const { headers, body } = phone.http.requests[3]!;
  expect(headers).toMatchObject({ 'x-api-key': 'sk-1', 'anthropic-version': '2023-06-01' });
  expect(JSON.parse(String(body))).toMatchObject({
    model: 'claude-sonnet-5',
    max_tokens: 8000,
    messages: [
      { role: 'user', content: 'c' },
      { role: 'assistant', content: 'Ride easy.' },
      { role: 'user', content: 'd' },
    ],
  });
});

test('a coach who doesn’t answer doesn’t block the next question', async () => {
  await setAnthropicKey('sk-1');
  phone.http.answer(/anthropic/, () => new Promise(() => {}));
  const coach = createCoach();
  coach.send('Hello?', 'claude');
  await phone.clock.advance(120_000);
  expect(await replied(coach)).toBe('The coach: no answer within 120 s');
  expect(coach.send('Still there?', 'canned')).toBe(true);
});

test('the language model is told how fresh the athlete is', () => {
  const readiness = { fitness: 41.5, fatigue: 44, freshness: -2.5, rampPerWeek: 0, basis: 'local' } as const;
  const pick = {
    name: 'Hills',
    durationSec: 3600,
    load: 50,
    intensityFactor: 0.7,
    intensity: 'endurance',
  } as const;
  const day = { readiness: { ...readiness, light: 'green', sentence: 'Go.' } as const, picks: [pick] };
  const paragraphs = systemPrompt({ ...day, isDayOff: false }).split('\n\n');
  expect(paragraphs[1]).toBe("Today's readiness: green (Go.). Fitness 42, Fatigue 44, Freshness -2.");
  expect(paragraphs[3]).toMatch('"Hills" (60 minutes, endurance)');
});
