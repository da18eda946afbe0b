/*
 * Plays out a user's months with three virtual devices at random and compares each device with a
 * list of what should be there. The list, `meant`, is the model: each change alters both it and
 * either the calendar on intervals.icu or the one in the app. A round makes three changes, imports
 * the plan, compiles what lacks an app, sometimes cuts the transfers off, and then runs them
 * undisturbed before it compares. That order matters, since `imported` is noted after the
 * transfers and later changes rely on it.
 */
import { expect, test } from 'vitest';
import { addDays } from '../base/calendarDays.ts';
import { fmtDate } from '../base/dates.ts';
import { asRecord } from '../phone/answers.ts';
import { settled } from '../phone/test/testClock.ts';
import { today } from '../phone/today.ts';
import {
  askIntervals,
  removeIntervalsIcuCredentials,
  saveIntervalsIcuCredentials,
} from '../services/intervalsClient.ts';
import { createBryton } from '../virtual/bike/bryton.ts';
import { createMagene } from '../virtual/bike/magene.ts';
import type { DeskContent } from '../virtual/deskContents.ts';
import { type Random, seeded } from '../virtual/generator/random.ts';
import { phoneWithWatch } from '../virtual/test/phoneWithWatch.ts';
import { appsByMode, heldApps } from '../virtual/watch/appsMemory.ts';
import { guidedProgram, ruleProgram } from '../virtual/watch/ruleProgram.ts';
import { createTransfers } from './calendar/transfers.ts';
import { createWorkoutCalendar } from './calendar/workoutCalendar.ts';
import { defaultStep } from './steps/stepRows.ts';
import { compiled, connectTrainingLog } from './test/trainingLog.ts';
import { buildAppsRegion } from './watchapps/appsRegion.ts';
import { installCompiledApp } from './watchapps/installApp.ts';

/** A workout as a coach writes it, and the steps that each device should show. */
interface Written {
  /**
   * The sport that intervals.icu gets with the event.
   */
  type: string;
  text: string;
  /**
   * One text for each step, in order, with the repeats written out.
   */
  watch: string[];
  /**
   * Without a list, as for the run and the swim, the workout isn't expected on this device.
   */
  bryton?: string[];
  magene?: string[];
}

/**
 * Writes out a repeat: `times(2, 'a', 'b')` gives a, b, a, b.
 */
const times = (count: number, ...steps: string[]) => Array.from({ length: count }, () => steps).flat();

/**
 * For an athlete with a threshold of 238 W, and a maximum of 187 beats on the bike and 190 on foot. The watch assumes a
 * maximum of 188, and the Bryton 185 and 225 W.
 */
const COACHED: Record<string, Written> = {
  'force, and a sprint without an end': {
    type: 'Ride',
    text: '- Échauffement 10m Z1\n\n3x\n- Force 5m 240-260w 50-60rpm\n- Récup 3m Z1\n\n- Sprint 10s Z7',
    watch: [
      'Echauffement: 600 s, 0 to 131 W',
      ...times(3, 'Force 50-60 rpm: 300 s, 240 to 260 W', 'Recup: 180 s, 0 to 131 W'),
      'Sprint: 10 s, 357 to 9999 W',
    ],
    bryton: [
      'warm-up: 600 s, 0 % FTP to 58 % FTP',
      ...times(3, 'work: 300 s, 107 % FTP to 116 % FTP', 'recovery: 180 s, 0 % FTP to 58 % FTP'),
      'work: 10 s, 159 % FTP to 317 % FTP',
    ],
    magene: [
      'warm-up: 600 s, 131 W',
      ...times(3, 'work: 300 s, 250 W, 55 rpm', 'recovery: 180 s, 131 W'),
      'work: 10 s, 357 W',
    ],
  },
  'three hours by feel': {
    type: 'Ride',
    text: '- Sortie au feeling 3h',
    watch: ['Sortie au feeling: 10800 s'],
    bryton: ['work: 10800 s, 0 % FTP to 200 % FTP'],
    magene: ['work: 10800 s'],
  },
  'heart rates': {
    type: 'GravelRide',
    text: '- Direct effort 2h Z2 HR\n- Facile 10m Z1 HR',
    watch: ['Direct effort: 7200 s, 135 to 149 bpm', 'Facile: 600 s, 0 to 135 bpm'],
    bryton: ['work: 7200 s, 72 % MHR to 80 % MHR', 'recovery: 600 s, 0 % MHR to 72 % MHR'],
    magene: ['work: 7200 s', 'recovery: 600 s'],
  },
  'a ramp before a test': {
    type: 'VirtualRide',
    text: '- Montée 10m ramp 50-75%\n- Test 20m 230-240w\n- Rouler 5m 85rpm',
    watch: ['Montee: 600 s, 119 to 179 W', 'Test: 1200 s, 230 to 240 W', 'Rouler: 300 s, 81 to 89 rpm'],
    bryton: [
      'work: 600 s, 53 % FTP to 80 % FTP',
      'work: 1200 s, 102 % FTP to 107 % FTP',
      'work: 300 s, 0 % FTP to 200 % FTP',
    ],
    magene: ['work: 600 s, 149 W', 'work: 1200 s, 235 W', 'work: 300 s, 85 rpm'],
  },
  'a run with the Lap button': {
    type: 'Run',
    text: '- Échauffement 10m Z2 HR\n\n2x\n- Vite 800mtr 4:30-4:00/km Pace\n- Repos 2m press lap\n\n- Retour au calme 1km',
    watch: [
      'Echauffement: 600 s, 142 to 151 bpm',
      ...times(2, 'Vite: 800 m, 240 to 270 s/km', 'Repos: lap'),
      'Retour au calme: 1000 m',
    ],
  },
  'a swim': {
    type: 'Swim',
    text: '- Crawl 400mtr 2:00-1:50/100m Pace\n- Dos 100mtr',
    watch: ['Crawl 1:50-2:00/100m: 400 m', 'Dos: 100 m'],
  },
};

/**
 * Both limits are the same number of watts. The spread seen on the devices is therefore added
 * later, on the way there.
 */
const aimed = (type: string, minutes: number, watts: number) => ({
  ...defaultStep(type, minutes),
  ...{ targetKind: 'power', targetMin: watts, targetMax: watts },
});
/** A workout made in the app. */
const OWN_ROWS = [
  { ...defaultStep('repeatStart'), repeatCount: 2 },
  aimed('interval', 4, 270),
  defaultStep('recovery', 1),
  defaultStep('repeatEnd'),
];
/**
 * The 270 W become 5 % either way on the watch: 256.5 and 283.5, rounded to 257 and 284 W. On the
 * Bryton the same limits are divided by its 225 W, which gives 114 % and 126 %. The Magene gets
 * the single number.
 */
const OWN: Written = {
  type: 'Ride',
  text: '',
  watch: times(2, 'Interval: 240 s, 257 to 284 W', 'Recovery: 60 s'),
  bryton: times(2, 'work: 240 s, 114 % FTP to 126 % FTP', 'recovery: 60 s, 0 % FTP to 200 % FTP'),
  magene: times(2, 'work: 240 s, 270 W', 'recovery: 60 s'),
};

/**
 * What the athlete and the coach expect of one workout. The changes edit these objects in place,
 * so a workout keeps its identity while its name, day and steps change.
 */
interface Meant {
  name: string;
  /**
   * Year first, as in the start of an event, so that comparing two days as strings puts them in
   * order.
   */
  day: string;
  /**
   * Two digits, a colon and two digits, or "" for a workout made here, which therefore sorts
   * before the others of its day.
   */
  time: string;
  written: Written;
  /** The id of its event on intervals.icu. */
  eventId?: number;
  /** The uid of its entry, set once the athlete has made or changed it here. */
  uid?: string;
  /**
   * Set for a workout made in the app. A coach's workout has none and goes to each device for
   * which it has steps.
   */
  device?: 'suunto' | 'bryton' | 'magene';
  /** The version that was last imported. */
  imported?: Meant;
}

/**
 * "Tempo" is listed twice so that equal names on the devices are frequent. Hours and minutes start
 * at 10, which keeps them at two digits without padding. The day is at most 9 days ahead, within
 * the 14 that `ofCoach` looks at.
 */
const newMeant = ({ pick, whole }: Random) => ({
  name: pick(['Tempo', 'Tempo', 'Force', 'Côtes']),
  day: addDays(today(), whole(0, 9)),
  time: `${whole(10, 19)}:${whole(10, 59)}`,
});

/**
 * Removes the date before a name and the number after it, which a device uses to distinguish workouts of the same name.
 */
const plainName = (title: string) =>
  title.replace(/^(\w{3} )?(\d\d\/\d\d )?/, '').replace(/( \d+)?(, TSS .*)?$/, '');
/**
 * Leaves out whatever else the device holds, which has no steps to compare.
 */
const workoutsOn = (device: { contents(): DeskContent[] }) =>
  device.contents().filter((one) => one.kind === 'workout');

test.each(['spring', 'summer', 'autumn', 'winter'])(
  'after each change during a %s, every device has the planned workouts and everything else that the user put there',
  async (season) => {
    // The name of the season is the seed, so each of the four runs makes its own series of
    // choices.
    const random = seeded(season);
    const { phone, port, plugIn } = phoneWithWatch({ now: Date.UTC(2026, 5, 15, 12) });
    const { during } = phone.clock;
    const [bryton, magene, watch] = [createBryton(), createMagene(), plugIn('Emu', { logs: [] })];
    // The app reaches the bike computers through these native modules, so the virtual ones must be
    // in place before it opens.
    Object.assign(phone.native.modules, { BrytonUsb: bryton.module, MageneBle: magene.module });
    bryton.plugIn();
    magene.switchOn();
    await connectTrainingLog(phone);
    // Speaks to intervals.icu directly, as the coach's browser would, behind the app's back. An
    // empty id addresses the whole list: the trailing slash is cut off, so "events/" becomes
    // "events", while "events/42" stays.
    const ask = async (method: 'POST' | 'PUT' | 'DELETE', id: number | '', json?: object) =>
      asRecord(
        await (await askIntervals(`/athlete/{me}/events/${id}`.replace(/\/$/, ''), { method, json }))?.json(),
      );

    // A workout from other software, and a timer that runs in a sport mode.
    const theirs = { binary: guidedProgram(3, 1), activityId: 1, name: '30/30 VMA' };
    // Written straight into the memory, before the app has sent anything. Every later sync has to
    // leave this workout in place.
    watch.memory.write(watch.model.regions.Apps!.base, buildAppsRegion([], theirs, 1));
    const timer = { binary: ruleProgram([31], 400), activityId: 3, name: '10/10 VMA' };
    // The timer also occupies a field of a sport mode, so a sync could harm it in two places: the
    // app itself and the mode that refers to it.
    await during(installCompiledApp(timer, { mode: 1, display: 1, field: 0 }, () => {}));
    // The state to which the sport modes are compared after each round.
    const running = appsByMode(watch);

    // Reassigned when a workout is deleted, so the functions below read it anew at each call.
    let meant: Meant[] = [];
    /** The day for which the C406 got each workout. */
    const sentFor = new Map<string, string>();
    // Makes a new calendar with its own transfers, as a restart of the app does. Nothing held only
    // by the earlier objects carries over.
    const open = async () => {
      const calendar = createWorkoutCalendar({ watch: true, bryton: true, magene: magene.address });
      await during(calendar.open());
      return { calendar, transfers: createTransfers(calendar) };
    };
    // Searches by uid once there is one, and by event id until then. Despite the `!`, it finds
    // nothing for a workout that hasn't been imported yet, which is why callers filter by its
    // result.
    const entryOf = ({ eventId, uid }: Meant) =>
      app.calendar.get().plan.find((entry) => (uid ? entry.uid === uid : entry.icuEventId === eventId))!;
    // Creates the event when the workout has no event id, and otherwise overwrites it. Callers
    // change the workout first, since its present fields are what is sent.
    const tell = async (one: Meant) => {
      const { type, text: description } = one.written;
      const event = { name: one.name, start_date_local: `${one.day}T${one.time}:00`, type, description };
      const { id } = await ask(one.eventId ? 'PUT' : 'POST', one.eventId ?? '', {
        ...event,
        category: 'WORKOUT',
      });
      // Stored as a number because `entryOf` compares it with `===`. It also makes the next call a
      // PUT.
      one.eventId = Number(id);
    };
    // The changes use whatever `app` holds when they run, so they act on the reopened one after a
    // new day.
    let app = await open();

    // Workouts that only the coach has touched, from today to 14 days ahead. One moved 18 days
    // ahead drops out, and can be picked again once four days have passed.
    const ofCoach = () =>
      meant.filter(({ uid, day }) => !uid && day >= today() && day <= addDays(today(), 14));
    // Workouts that the app has put on intervals.icu itself. One whose latest change is still
    // unsent is left out, so that the two sides don't both hold a newer version.
    const ownThere = () =>
      meant.filter((one) => one.day >= today() && entryOf(one)?.icuOwned && !entryOf(one).icuUnsent);
    // Each change updates `meant` and one of the two calendars, and does nothing when no workout
    // fits. The keys are drawn at random and appear in the message of a failed comparison.
    const changes: Record<string, () => unknown> = {
      async planned() {
        const one: Meant = { ...newMeant(random), written: random.pick(Object.values(COACHED)) };
        await tell(one);
        meant.push(one);
      },
      // A copy with the same name, day and steps. Clearing the event id makes `tell` create a
      // second event instead of changing the first.
      async doubled() {
        const one = random.pick(ofCoach());
        if (!one) return;
        meant.push({ ...one, time: newMeant(random).time, eventId: undefined, imported: undefined });
        await tell(meant.at(-1)!);
      },
      // The event id stays, so the app has to recognise the same workout under another name, day
      // and text.
      async changedThere() {
        const one = random.pick(ofCoach());
        if (one)
          await tell(Object.assign(one, newMeant(random), { written: random.pick(Object.values(COACHED)) }));
      },
      async movedFarThere() {
        // Beyond the days that an import covers.
        const one = random.pick(ofCoach().filter(({ written, imported }) => written === imported?.written));
        // The workout stays in `meant`, so it is still expected on the devices, under its new day.
        // It is picked only if its steps are those last imported, so no newer steps have to be
        // fetched from out there.
        if (one) await tell(Object.assign(one, { day: addDays(today(), 18) }));
      },
      async deletedThere() {
        const one = random.pick(ofCoach());
        if (one) await ask('DELETE', one.eventId!);
        meant = meant.filter((other) => other !== one);
      },
      // Only the name and the start are sent, so the steps remain those made in the app. The uid
      // finds the entry even after the workout in `meant` has its new name.
      async ownMovedThere() {
        const one = random.pick(ownThere());
        if (!one) return;
        const { name, day, time } = Object.assign(one, newMeant(random));
        await ask('PUT', Number(entryOf(one).icuEventId), { name, start_date_local: `${day}T${time}:00` });
      },
      async ownDeletedThere() {
        const one = random.pick(ownThere());
        if (one) await ask('DELETE', Number(entryOf(one).icuEventId));
        meant = meant.filter((other) => other !== one);
      },
      movedHere() {
        const one = random.pick(ofCoach().filter(entryOf));
        if (!one) return;
        app.calendar.edit(entryOf(one));
        // Even if the coach has changed it in the meantime, the athlete wants what is shown here.
        Object.assign(one, one.imported, { day: addDays(entryOf(one).date, random.whole(1, 9)) });
        app.calendar.set({ date: fmtDate(one.day) });
        app.calendar.save();
        // This search still goes by the event id. From here on the uid is used, and the workout no
        // longer counts as the coach's.
        one.uid = entryOf(one).uid;
      },
      async plannedHere() {
        const one: Meant = { ...newMeant(random), time: '', written: OWN };
        one.device = random.pick(['suunto', 'bryton', 'magene']);
        const { calendar } = app;
        calendar.set({ device: one.device, name: one.name, date: fmtDate(one.day), rows: OWN_ROWS });
        // A workout for the watch needs its compiled app before it can be saved, so its source is
        // compiled and handed back first. The bike computers take the rows as they are.
        if (one.device === 'suunto') {
          calendar.chooseMode('Cycling');
          calendar.handOff.accept(compiled(await calendar.source()));
          calendar.save();
        }
        const made = one.device === 'suunto' ? calendar.get().plan.at(-1)! : calendar.save()!;
        // A workout that was already in the plan counts as it is now.
        const { uid, time = '' } = made;
        meant = [...meant.filter((other) => other.uid !== uid), { ...one, uid, time }];
      },
      ownMovedHere() {
        const one = random.pick(meant.filter((one) => one.device && entryOf(one)));
        if (!one) return;
        // Name and time come from the app's entry, because saving it puts forward what the app
        // shows, even over a change on intervals.icu that hasn't been imported.
        const { workoutName: name, time = '' } = entryOf(one);
        const { day } = Object.assign(one, { name, time, day: newMeant(random).day });
        app.calendar.edit(entryOf(one));
        app.calendar.set({ date: fmtDate(day) });
        app.calendar.save();
      },
      // The first wait lets earlier requests finish while there is still an account. The second
      // lets the app try to send this change without one, before the account returns.
      async changedWithoutAccount() {
        await settled();
        await removeIntervalsIcuCredentials();
        await changes[random.pick(['plannedHere', 'ownMovedHere', 'removedHere'])]!();
        await settled();
        await saveIntervalsIcuCredentials('i1', 'key');
      },
      // Limited to workouts with a device, which are those made in the app. A coach's workout that
      // was moved here has none.
      removedHere() {
        const one = random.pick(meant.filter((one) => one.device && entryOf(one)));
        if (one) app.calendar.remove(entryOf(one));
        meant = meant.filter((other) => other !== one);
      },
    };

    for (let round = 0; round < 16; round++) {
      // In about half of the rounds a day of 86,400,000 ms passes and the app is opened again. In
      // the others the same app goes on.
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
      // Taken after the changes, since `app` may have been replaced in this round.
      const { calendar, transfers } = app;
      await during(transfers.importPlanned());
      for (const entry of calendar.get().plan) {
        if (entry.compiled || entry.device || entry.date < today()) continue;
        // Compiling starts here, and the source is read from the hand-off once the pending work
        // has settled.
        calendar.compile(entry);
        await settled();
        calendar.handOff.accept(compiled(calendar.handOff.get().source!));
      }
      if (random.next() < 0.4) {
        // The cables are pulled during the transfer.
        const phase = random.pick(['writingApps', 'writingModes', 'verifying']);
        done.push(`cut off while ${phase}`);
        // Pulls the cable as soon as the sync reports the chosen phase. If there is nothing to
        // write in that phase, the sync may simply finish.
        const stop = transfers.subscribe(() => {
          if (transfers.get().syncProgress?.phase === phase) port.unplug(watch);
        });
        await during(transfers.syncWatch());
        // The listener has to go before the full sync below, or it would pull the cable again
        // there.
        stop();
        port.plugIn(watch);
        for (const [device, id] of [
          [bryton, 'bryton'],
          [magene, 'magene'],
        ] as const) {
          // Slower answers stretch the sending, so that a cut after 0 to 200 ms can fall in the
          // middle of it.
          device.control.delay(10);
          const sending = transfers.sendAll(id);
          await phone.clock.advance(random.whole(0, 200));
          if ('unplug' in device) device.unplug();
          else device.switchOff();
          // The interrupted sending must end before the device returns, or it would mix with the
          // next one.
          await during(sending);
          device.control.delay(0);
          if ('plugIn' in device) device.plugIn();
          else device.switchOn();
        }
      }
      // Nothing is cut off now, so these runs must also repair what an interruption left behind.
      await during(transfers.syncWatch());
      await during(transfers.sendAll('bryton'));
      await during(transfers.sendAll('magene'));

      // A copy, so that later changes to the workout don't alter it. `movedHere` returns to this
      // version and `movedFarThere` compares its steps with it.
      for (const one of meant) one.imported = { ...one };
      const coming = meant.filter(({ day }) => day >= today());
      const about = `${season}, round ${round}: ${done}`;

      // Splits the apps by title: three letters, a space and two digits, as in "Mon 15/06 Tempo",
      // mark a planned workout. "30/30 VMA" and "10/10 VMA" don't match.
      const [ours, others] = [true, false].map((isOurs) =>
        heldApps(watch).filter(({ name }) => /^\w{3} \d\d/.test(name) === isOurs),
      );
      expect(
        others!.map(({ name }) => name),
        about,
      ).toEqual([theirs.name, timer.name]);
      expect(appsByMode(watch), about).toEqual(running);
      // The watch should hold the next four workouts by day and time, counting those of the coach
      // and those made for it.
      const forWatch = coming
        .filter(({ device = 'suunto' }) => device === 'suunto')
        .toSorted((a, b) => (a.day + a.time < b.day + b.time ? -1 : 1))
        .slice(0, 4)
        .map(({ day, name, written }) => `${fmtDate(day).slice(0, 5)} ${name}: ${written.watch}`);
      // From "Mon 15/06 Tempo 2" this makes "15/06 Tempo", followed by the steps. The day is part
      // of the comparison, the number isn't.
      const onWatch = ours!.map(
        ({ name, stepTexts }) => `${name.slice(4, 9)} ${plainName(name)}: ${stepTexts}`,
      );
      expect(onWatch.sort(), about).toEqual(forWatch.sort());

      // A bike computer gets the coach's workouts, those made for the watch and those made for
      // itself, but not those made for the other bike computer.
      const ridden = (id: 'bryton' | 'magene') =>
        coming
          .filter(({ device, written }) => written[id] && (!device || device === 'suunto' || device === id))
          .map((one) => ({ ...one, text: `${one.name}: ${one.written[id]}` }));
      const shown = (device: typeof bryton | typeof magene) =>
        workoutsOn(device).map(({ title, steps }) => ({ title, text: `${plainName(title)}: ${steps}` }));
      const textsOf = (all: { text: string }[]) => all.map(({ text }) => text).sort();
      // An exact match, so workouts that were deleted or whose day is over must be gone from the
      // Bryton.
      expect(textsOf(shown(bryton)), about).toEqual(textsOf(ridden('bryton')));

      expect(textsOf(shown(magene)), about).toEqual(expect.arrayContaining(textsOf(ridden('magene'))));
      // The C406 keeps earlier workouts. The app must say so as long as that could mislead anybody.
      for (const { title, text } of shown(magene)) {
        // The planned days of workouts that look just like this one. With two such days and two
        // copies, the earlier day is noted; with three copies, "" is. As "" sorts before any day,
        // such a workout later demands no message.
        const days = ridden('magene').flatMap((one) => (one.text === text ? one.day : []));
        const name = title.replace(/, TSS.*/, '');
        const copies = shown(magene).filter((other) => other.text === text).length;
        // With several copies, nobody can tell which one is for which day.
        if (days.length) sentFor.set(name, days.length === copies ? days.sort()[0]! : '');
        else if (sentFor.get(name)! >= today()) expect(transfers.get().magene.status, about).toContain(name);
      }
      // A set drops duplicates, so equal sizes mean that no two workouts on the device share a
      // title.
      for (const device of [bryton, magene]) {
        const titles = workoutsOn(device).map(({ title }) => title);
        expect(new Set(titles).size, about).toBe(titles.length);
      }
    }
  },
  60_000,
);
