/*
 * Simulates outdoor sports second by second along a course. Each step reads the slope ahead, lets
 * `pedal` or `stride` derive the next speed from the last one, records the moment and then
 * advances the covered distance. All random draws come from the session's one generator, so
 * adding, removing or reordering a draw changes the activities that existing seeds give.
 */
import { walkCourse } from './course.ts';
import { courses } from './places.ts';
import { seeded, wandering } from './random.ts';
import { type Recorded, type Session, startRecorder } from './recorder.ts';

type CourseSport = keyof typeof courses;

interface Pace {
  minutes: number;
  /** Speed on flat ground, in metres per second. */
  speedMs: number;
  /**
   * Null means no automatic laps by distance.
   */
  lapEveryM: number | null;
  effort: number;
  /** The cadence at that speed. */
  cadence: number;
}

const paces: Record<CourseSport, Pace> = {
  run: { minutes: 48, speedMs: 3.2, lapEveryM: 1000, effort: 0.72, cadence: 85 },
  trailRun: { minutes: 105, speedMs: 2.9, lapEveryM: 1000, effort: 0.74, cadence: 82 },
  ride: { minutes: 95, speedMs: 8.3, lapEveryM: 5000, effort: 0.66, cadence: 86 },
  hike: { minutes: 150, speedMs: 1.25, lapEveryM: null, effort: 0.42, cadence: 55 },
  openWaterSwim: { minutes: 35, speedMs: 0.92, lapEveryM: null, effort: 0.62, cadence: 29 },
};

/** Generates runs, rides, hikes and swims on a known course. */
export function generateOnCourse(sport: CourseSport, session: Session): Recorded {
  const { random } = session;
  const pace = paces[sport];
  const seconds = Math.round((session.minutes ?? pace.minutes * random.between(0.8, 1.25)) * 60);
  const form = random.between(0.92, 1.08);
  const intervals = sport === 'run' && random.next() < 0.35;
  const way = walkCourse(random.pick(courses[sport]), seconds * pace.speedMs * form);
  // Interval runs mark their own laps, so the distance laps are switched off.
  const recorder = startRecorder(session, intervals ? null : pace.lapEveryM);

  const mood = wandering(random, 0.05, 90);
  const drift = sport === 'openWaterSwim' ? 4 : 1.5;
  const [offEast, offNorth] = [wandering(random, drift, 80), wandering(random, drift, 80)];
  const pausesAt = pauseMoments(sport, seconds, random);

  let coveredM = 0;
  let speed = 0;
  for (let second = 0; second < seconds; second++) {
    // The recorder moves its clock over the pause, while `second` counts moving time. Speed
    // restarts from 0 and builds up again.
    if (pausesAt.has(second)) {
      recorder.pause(random.whole(25, sport === 'hike' ? 900 : 160));
      speed = 0;
    }
    const part = intervals ? intervalPart(second, seconds) : null;
    if (part?.starts) recorder.lap('manual');
    const here = way.at(coveredM);
    // Looks 15 m ahead: a rise of 0.6 m gives a grade of 0.04.
    const grade = (way.at(coveredM + 15).altitudeM - here.altitudeM) / 15;
    const push = (1 + mood()) * (part?.push ?? 1);

    const moved =
      sport === 'ride'
        ? pedal(speed, grade, push * form, random)
        : stride(pace, speed, grade, push * form, random);
    speed = moved.speedMs;
    // The drift shifts the recorded position but not `coveredM`, so progress along the course is
    // unaffected.
    const offset = { x: here.x + offEast(), y: here.y + offNorth() };
    recorder.second({
      ...way.toDegrees(offset.x, offset.y),
      altitudeM: sport === 'openWaterSwim' ? undefined : here.altitudeM,
      ...moved,
    });
    coveredM += speed;
  }
  return recorder.finish();
}

function pauseMoments(sport: CourseSport, seconds: number, random: Session['random']): Set<number> {
  // Below 900 s there are no pauses, which keeps the range from 300 to `seconds - 300` valid.
  // Equal moments merge in the set, so fewer pauses than `count` can result.
  const count = sport === 'openWaterSwim' ? 0 : seconds < 900 ? 0 : random.whole(1, sport === 'run' ? 2 : 3);
  return new Set(Array.from({ length: count }, () => random.whole(300, seconds - 300)));
}

/** A warm-up, then alternating hard and easy parts, then a cool-down. */
function intervalPart(second: number, total: number) {
  const [warmUp, hard, easy] = [600, 240, 120];
  const coolDown = total - 480;
  if (second < warmUp) return { push: 0.88, starts: false };
  // With a total of 3600 s the cool-down starts at 3120. Below 1080 s it would start within the
  // warm-up, so there are no hard parts and no laps from here.
  if (second >= coolDown) return { push: 0.84, starts: second === coolDown };
  const into = (second - warmUp) % (hard + easy);
  return into < hard ? { push: 1.3, starts: into === 0 } : { push: 0.7, starts: into === hard };
}

function stride(pace: Pace, speed: number, grade: number, push: number, random: Session['random']) {
  // Uphill slows, gentle downhill helps and steep downhill slows again. A grade of 0.1 gives 0.59,
  // -0.05 gives 1.05 and -0.2 gives 0.7. The two downhill formulas meet at 1.1 for -0.1.
  const slope = grade > 0 ? 1 / (1 + 7 * grade) : grade > -0.1 ? 1 - grade : Math.max(0.55, 1.5 + 4 * grade);
  const wanted = pace.speedMs * push * slope;
  const speedMs = Math.max(0.2, speed + (wanted - speed) / 6 + random.between(-0.03, 0.03) * pace.speedMs);
  const climbing = Math.min(0.16, Math.max(-0.2, grade * 0.8));
  // Rounding the doubled cadence and halving it gives steps of 0.5.
  return {
    speedMs,
    effort: pace.effort * push ** 1.2 + climbing,
    cadence:
      Math.round(2 * pace.cadence * (0.72 + 0.28 * (speedMs / pace.speedMs)) + random.between(-1, 1)) / 2,
  };
}

const RIDER_KG = 83;

/** Chooses the power first. The speed follows from power, slope, air and tyres. */
function pedal(speed: number, grade: number, push: number, random: Session['random']) {
  const freewheels = grade < -0.035 || speed > 13.5;
  // The slope factor stays between 0.3 and 1.9. A grade of 0.05 gives 1.55, or about 264 W at a
  // push of 1 before the random spread.
  const powerW = freewheels
    ? 0
    : Math.max(
        0,
        Math.round(170 * push * (1 + Math.max(-0.7, Math.min(0.9, grade * 11))) * random.between(0.9, 1.1)),
      );
  const drag = 0.19 * speed * speed + RIDER_KG * 9.81 * (0.005 + grade);
  const braking = speed > 14.5 ? (speed - 14.5) * 60 : 0;
  // Force is power divided by speed. The lower bound of 2.5 avoids dividing by 0 after a pause.
  const thrust = powerW / Math.max(speed, 2.5);
  // One step of a second, with acceleration as force over mass. The minimum of 1.6 keeps the ride
  // moving on steep climbs.
  const speedMs = Math.max(1.6, speed + (thrust - drag - braking) / RIDER_KG);
  return {
    speedMs,
    powerW,
    cadence: freewheels ? 0 : Math.round(86 - Math.max(0, grade) * 220 + random.between(-3, 3)),
    effort: 0.2 + (0.46 * powerW) / 185,
  };
}

/** For callers that need only a line on the map, such as sample routes. */
export function courseLine(sport: CourseSport, seed: number, lengthM: number, everyM: number) {
  const way = walkCourse(seeded(`line ${sport} ${seed}`).pick(courses[sport]), lengthM * 2);
  // Includes the start: 100 m in steps of 30 m give 4 points, at 0, 30, 60 and 90 m.
  return Array.from({ length: Math.floor(lengthM / everyM) + 1 }, (_, i) => {
    const point = way.at(i * everyM);
    return { ...way.toDegrees(point.x, point.y), altitude: Math.round(point.altitudeM) };
  });
}
