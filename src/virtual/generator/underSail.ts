import { localPlane } from './course.ts';
import { sailingWaters } from './places.ts';
import { wandering } from './random.ts';
import { type Recorded, type Session, startRecorder } from './recorder.ts';

interface Craft {
  minutes: number;
  /** Speed by the angle to the wind, in metres a second: close, across, broad. */
  speeds: { close: number; across: number; broad: number };
  closest: number;
  broadest: number;
  /** Half the width of the water it goes to and fro on. */
  reachM: number;
  /** Degrees a second in a turn, and what is left of the speed after it. */
  turnRate: number;
  keeps: number;
  /** Turns towards the wind when it sails close. */
  tacks: boolean;
  effort: number;
}

const crafts: Record<'windsurf' | 'sail', Craft> = {
  windsurf: {
    minutes: 70,
    speeds: { close: 7, across: 12, broad: 14.2 },
    closest: 66,
    broadest: 124,
    reachM: 420,
    turnRate: 26,
    keeps: 0.58,
    tacks: false,
    effort: 0.62,
  },
  sail: {
    minutes: 100,
    speeds: { close: 2.5, across: 3.5, broad: 3.3 },
    closest: 47,
    broadest: 150,
    reachM: 650,
    turnRate: 14,
    keeps: 0.5,
    tacks: true,
    effort: 0.34,
  },
};

const radians = (degrees: number) => (degrees * Math.PI) / 180;

/** To and fro across the wind: fast runs, turns, now and then a fall. */
export function generateUnderSail(sport: 'windsurf' | 'sail', session: Session): Recorded {
  const { random } = session;
  const craft = crafts[sport];
  const water = random.pick(sailingWaters);
  const wind = water.windFrom + random.between(-12, 12);
  const plane = localPlane(water.latitude, water.longitude);
  const recorder = startRecorder(session, null);
  const gusts = wandering(random, 0.07, 25);
  const steering = wandering(random, 2.5, 15);
  const seconds = Math.round((session.minutes ?? craft.minutes * random.between(0.85, 1.2)) * 60);

  // Metres towards the wind and to its right, seen from the middle of the water.
  const upwind = { x: Math.sin(radians(wind)), y: Math.cos(radians(wind)) };
  let [x, y, speed] = [0, 0, 0];
  let side = random.pick([-1, 1]);
  let angle = 95;
  let heading = side * angle;
  let legM = craft.reachM;
  let inWaterS = 12;
  let turning = 0;

  for (let second = 0; second < seconds; second++) {
    const height = x * upwind.x + y * upwind.y;
    const across = x * upwind.y - y * upwind.x;

    if (inWaterS > 0) {
      inWaterS--;
      speed = Math.max(0.3, speed - 2);
    } else if (turning) {
      const left = side * angle - heading;
      const way = turning * craft.turnRate;
      heading += way;
      if (Math.abs(normal(left)) <= craft.turnRate) {
        heading = side * angle;
        turning = 0;
        if (sport === 'windsurf' && random.next() < 0.1) inWaterS = random.whole(12, 40);
      }
      speed += (speed * craft.keeps - speed) / 7;
    } else {
      const top = speedAt(craft, angle) * (1 + gusts());
      speed += Math.max(-1, Math.min(0.9, (top - speed) / 7));
      if (across * side > legM) {
        side = -side;
        legM = craft.reachM * random.between(0.7, 1.15);
        const from = angle;
        angle = nextAngle(craft, height, random.between(-5, 5));
        const throughTheWind = craft.tacks && from < 80;
        // Headings count clockwise from the wind: to the left side is a fall in degrees.
        turning = throughTheWind ? side : -side;
      }
    }
    const course = radians(wind + heading + (turning ? 0 : steering()));
    x += Math.sin(course) * speed;
    y += Math.cos(course) * speed;
    recorder.second({
      ...plane.toDegrees(x, y),
      altitudeM: 0,
      speedMs: speed,
      effort: inWaterS > 0 ? craft.effort * 0.8 : craft.effort,
    });
  }
  return recorder.finish();
}

const normal = (degrees: number) => ((((degrees + 180) % 360) + 360) % 360) - 180;

function speedAt({ speeds, closest, broadest }: Craft, angle: number): number {
  return angle < 95
    ? speeds.close + ((speeds.across - speeds.close) * (angle - closest)) / (95 - closest)
    : speeds.across + ((speeds.broad - speeds.across) * (angle - 95)) / (broadest - 95);
}

/** Back up when it has drifted away, down the wind when it has height to spare. */
function nextAngle(craft: Craft, height: number, whim: number): number {
  if (height < -180) return craft.closest + Math.abs(whim);
  if (height > 160) return craft.broadest - Math.abs(whim);
  return 95 + whim;
}
