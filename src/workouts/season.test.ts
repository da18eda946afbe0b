import { expect, test } from 'vitest';
import { addDays, utcDay } from '../base/calendarDays.ts';
import { fmtDate } from '../base/dates.ts';
import { asRecord } from '../phone/answers.ts';
import { settled } from '../phone/test/testClock.ts';
import { today } from '../phone/today.ts';
import { askIntervals } from '../services/intervalsClient.ts';
import { createBryton } from '../virtual/bike/bryton.ts';
import { createMagene } from '../virtual/bike/magene.ts';
import type { DeskContent, DeskWorkout } from '../virtual/deskContents.ts';
import { type Random, seeded } from '../virtual/generator/random.ts';
import { phoneWithWatch } from '../virtual/test/phoneWithWatch.ts';
import { heldApps } from '../virtual/watch/appsMemory.ts';
import { createTransfers } from './calendar/transfers.ts';
import { createWorkoutCalendar } from './calendar/workoutCalendar.ts';
import { defaultStep } from './steps/stepRows.ts';
import { compiled, connectTrainingLog } from './test/trainingLog.ts';

/** A workout as somebody means it: so many times so many minutes at so many watts. */
interface Meant {
  name: string;
  day: string;
  times: number;
  minutes: number;
  watts: number;
  /** By the coach, on intervals.icu. */
  eventId?: number;
  /** By the athlete, here. */
  uid?: string;
  device?: 'bryton' | 'magene';
  /** There. */
  toldDay?: string;
  /** As it came here last. */
  imported?: Meant;
}

const EASY = 110;
const stepsOf = ({ times, minutes, watts }: Meant) => [
  { kind: 'warm-up', seconds: 600, watts: EASY },
  ...Array.from({ length: times }, () => [
    { kind: 'work', seconds: minutes * 60, watts },
    { kind: 'recovery', seconds: 60, watts: EASY },
  ]).flat(),
];

const textOf = ({ times, minutes, watts }: Meant) =>
  `- Échauffement 10m ${EASY}w\n\n${times}x\n- Fort ${minutes}m ${watts}w\n- Repos 1m ${EASY}w`;

const aimedRow = (type: string, minutes: number, watts: number) => ({
  ...defaultStep(type, minutes),
  ...{ targetKind: 'power', targetMin: watts, targetMax: watts },
});
const rowsOf = ({ times, minutes, watts }: Meant) => [
  aimedRow('warmup', 10, EASY),
  { ...defaultStep('repeatStart'), repeatCount: times },
  aimedRow('interval', minutes, watts),
  aimedRow('recovery', 1, EASY),
  defaultStep('repeatEnd'),
];

const newMeant = ({ pick, whole }: Random): Meant => ({
  name: pick(['Tempo', 'Tempo', 'Force', 'Côtes']),
  day: addDays(today(), whole(0, 9)),
  times: whole(1, 4),
  minutes: whole(1, 9),
  watts: whole(20, 35) * 10,
});

/** Without the day before a name and the number behind it, by which a device tells namesakes apart. */
const plainName = (title: string) =>
  title.replace(/^(\w{3} )?(\d\d\/\d\d )?/, '').replace(/( \d+)?(, TSS .*)?$/, '');
const workoutsOn = (device: { contents(): DeskContent[] }) =>
  device.contents().filter((one) => one.kind === 'workout');
const textIn = ({ title, steps }: DeskWorkout) => `${plainName(title)} ${steps}`;

const inWatts = (watts: number) => `${watts} W`;
const shownOnBike = (one: Meant, aim: (watts: number) => string) =>
  `${one.name} ${stepsOf(one).map(({ kind, seconds, watts }) => `${kind}: ${seconds} s, ${aim(watts)}`)}`;

test.each(['spring', 'summer', 'autumn'])(
  'after each change of a %s, every device holds what is planned and nothing else',
  async (season) => {
    const random = seeded(season);
    const { phone, plugIn } = phoneWithWatch({ now: Date.UTC(2026, 5, 15, 12) });
    const { during } = phone.clock;
    const [bryton, magene, watch] = [createBryton(), createMagene(), plugIn('Emu', { logs: [] })];
    Object.assign(phone.native.modules, { BrytonUsb: bryton.module, MageneBle: magene.module });
    bryton.plugIn();
    magene.switchOn();
    await connectTrainingLog(phone);
    const ask = async (method: 'POST' | 'PUT' | 'DELETE', id: number | '', json?: object) =>
      asRecord(
        await (await askIntervals(`/athlete/{me}/events/${id}`.replace(/\/$/, ''), { method, json }))?.json(),
      );

    let meant: Meant[] = [];
    /** The day for which the C406 got a workout. */
    const sentFor = new Map<string, string>();
    const open = async () => {
      const calendar = createWorkoutCalendar({ watch: true, bryton: true, magene: magene.address });
      await during(calendar.open());
      return { calendar, transfers: createTransfers(calendar) };
    };
    const entryOf = ({ eventId, uid }: Meant) =>
      app.calendar.get().plan.find((entry) => (uid ? entry.uid === uid : entry.icuEventId === eventId))!;
    const tell = async (one: Meant) => {
      const event = { name: one.name, start_date_local: `${one.day}T07:00:00`, description: textOf(one) };
      const more = { category: 'WORKOUT', type: 'VirtualRide', indoor: true };
      const { id } = await ask(one.eventId ? 'PUT' : 'POST', one.eventId ?? '', { ...event, ...more });
      Object.assign(one, { eventId: Number(id), toldDay: one.day });
    };
    let app = await open();

    const changes: Record<string, () => unknown> = {
      async planned() {
        const one = newMeant(random);
        await tell(one);
        meant.push(one);
      },
      async doubled() {
        const one = random.pick(ofCoach());
        if (one) meant.push({ ...one, eventId: undefined });
        if (one) await tell(meant.at(-1)!);
      },
      async changedByCoach() {
        const one = random.pick(ofCoach());
        if (one) await tell(Object.assign(one, newMeant(random)));
      },
      async cut() {
        const one = random.pick(ofCoach());
        if (one) await tell(Object.assign(one, { times: 1 }));
      },
      async deleted() {
        const one = random.pick(ofCoach());
        if (one) await ask('DELETE', one.eventId!);
        meant = meant.filter((other) => other !== one);
      },
      movedHere() {
        const one = random.pick(ofCoach().filter(entryOf));
        if (!one) return;
        app.calendar.edit(entryOf(one));
        // Whatever the coach has changed meanwhile: the athlete wants what stands here.
        const { toldDay } = one;
        Object.assign(one, one.imported, { toldDay, day: addDays(today(), random.whole(0, 9)) });
        app.calendar.set({ date: one.day });
        app.calendar.addForWatch();
        // From now on it is the athlete's.
        one.uid = entryOf(one).uid;
      },
      plannedHere() {
        const one = newMeant(random);
        one.device = random.pick(['bryton', 'magene']);
        app.calendar.set({ device: one.device, name: one.name, date: fmtDate(one.day), rows: rowsOf(one) });
        const { uid } = app.calendar.addForBike();
        if (!meant.some((other) => other.uid === uid)) meant.push({ ...one, uid });
      },
      removedHere() {
        const one = random.pick(meant.filter(({ device }) => device));
        if (one) app.calendar.remove(entryOf(one));
        meant = meant.filter((other) => other !== one);
      },
    };
    const ofCoach = () => meant.filter(({ uid, day }) => !uid && day >= today());

    for (let round = 0; round < 14; round++) {
      if (random.next() < 0.5) {
        phone.clock.set(phone.clock.now() + 86_400_000);
        app = await open();
      }
      const done: string[] = [];
      for (let i = 0; i < 3; i++) {
        const name = random.pick(Object.keys(changes));
        done.push(name);
        await changes[name]!();
      }
      const { calendar, transfers } = app;
      await during(transfers.importPlanned());
      for (const entry of calendar.get().plan) {
        if (entry.compiled || entry.device || entry.date < today()) continue;
        calendar.compile(entry);
        await settled();
        calendar.handOff.accept(compiled(calendar.handOff.get().source!));
      }
      await during(transfers.syncWatch());
      await during(transfers.sendAllToBryton());
      await during(transfers.sendAllToMagene());

      const kept = utcDay(phone.clock.now() - 7 * 86_400_000);
      meant = meant.filter(({ day, toldDay = '' }) => day >= kept || toldDay >= kept);
      for (const one of meant) one.imported = { ...one };
      const coming = meant.filter(({ day }) => day >= today());
      const about = `${season}, round ${round}: ${done}`;
      const onWatch = heldApps(watch).map(
        ({ name, figures }) => `${name.slice(4, 9)} ${plainName(name)} ${figures}`,
      );
      const forWatch = coming
        .filter(({ device }) => !device)
        .map((one) => {
          const figures = stepsOf(one).flatMap(({ seconds, watts }) => [seconds, watts, watts]);
          return `${fmtDate(one.day).slice(0, 5)} ${one.name} ${figures}`;
        });
      expect(forWatch, about).toEqual(expect.arrayContaining(onWatch));
      expect(onWatch, about).toHaveLength(Math.min(5, forWatch.length));

      const { ftp } = bryton.limits();
      const inPercent = (watts: number) => `${Math.round((watts / ftp) * 100)} % FTP`;
      const forBryton = coming
        .filter(({ device }) => device !== 'magene')
        .map((one) => shownOnBike(one, inPercent));
      expect(workoutsOn(bryton).map(textIn).sort(), about).toEqual(forBryton.sort());

      const forMagene = coming.filter(({ device }) => device !== 'bryton');
      const planned = forMagene.map((one) => shownOnBike(one, inWatts));
      expect(workoutsOn(magene).map(textIn), about).toEqual(expect.arrayContaining(planned));
      // What it had before stays there: then the app says so, as long as that could mislead anybody.
      const { sendStatus } = transfers.get();
      for (const held of workoutsOn(magene)) {
        const days = forMagene
          .filter((one) => shownOnBike(one, inWatts) === textIn(held))
          .map(({ day }) => day);
        const name = held.title.replace(/, TSS.*/, '');
        if (days.length) sentFor.set(name, days.sort()[0]!);
        else if (sentFor.get(name)! >= today()) expect(sendStatus, about).toContain(name);
      }
      for (const device of [bryton, magene]) {
        const titles = workoutsOn(device).map(({ title }) => title);
        expect(new Set(titles).size, about).toBe(titles.length);
      }
    }
  },
  60_000,
);
