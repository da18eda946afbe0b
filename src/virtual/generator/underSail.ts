import { localPlane } from './course.ts';
import { sailingWaters } from './places.ts';
import { wandering } from './random.ts';
import { type Recorded, type Session, startRecorder } from './recorder.ts';

interface Craft {
  minutes: number;
  /** Speed in metres per second by the angle to the wind: close, across, broad. */
  speeds: { close: number; across: number; broad: number };
  closest: number;
  broadest: number;
  /** Half the width of the water that the craft crosses back and forth. */
  reachM: number;
  /** How fast the craft turns, in degrees per second, and which share of its speed remains afterwards. */
  turnRate: number;
  keeps: number;
  /** Whether the craft turns through the wind when it sails close to it. */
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
    turnRate: 32,
    keeps: 0.55,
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

interface Boat {
  /** Metres east and north of the middle of the water. */
  x: number;
  y: number;
  speed: number;
  /** 1 on the right of the wind, -1 on its left. */
  side: number;
  /** The angle to the wind in degrees: the current one, and the one for this leg. */
  angle: number;
  legAngle: number;
  legM: number;
  sinceTurnM: number;
  /** Clockwise from the direction that the wind comes from. */
  heading: number;
  /** The direction of a turn (1 or -1), or 0 when not turning. */
  turning: number;
  inWaterS: number;
}

/** Generates sailing back and forth across the wind: fast runs, turns, and an occasional fall. */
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

  const side = random.pick([-1, 1]);
  const boat: Boat = {
    x: 0,
    y: 0,
    speed: 0,
    side,
    angle: 95,
    legAngle: 95,
    legM: craft.reachM,
    sinceTurnM: 0,
    heading: side * 95,
    turning: 0,
    inWaterS: 12,
  };

  for (let second = 0; second < seconds; second++) {
    if (boat.inWaterS > 0) {
      boat.inWaterS--;
      boat.speed = Math.max(0.3, boat.speed - 2);
    } else if (boat.turning) {
      turn(boat, craft);
      if (!boat.turning && !craft.tacks && random.next() < 0.1) boat.inWaterS = random.whole(12, 40);
    } else {
      sailOn(boat, craft, gusts());
      if (acrossTheWind(boat, wind) > boat.legM) startTurn(boat, craft, wind, random);
    }
    const course = radians(wind + boat.heading + (boat.turning ? 0 : steering()));
    boat.x += Math.sin(course) * boat.speed;
    boat.y += Math.cos(course) * boat.speed;
    boat.sinceTurnM += boat.speed;
    recorder.second({
      ...plane.toDegrees(boat.x, boat.y),
      altitudeM: 0,
      speedMs: boat.speed,
      effort: boat.inWaterS > 0 ? craft.effort * 0.8 : craft.effort,
    });
  }
  return recorder.finish();
}

const acrossTheWind = ({ x, y, side }: Boat, wind: number) =>
  side * (x * Math.cos(radians(wind)) - y * Math.sin(radians(wind)));

const ahead = ({ x, y }: Boat, wind: number) => x * Math.sin(radians(wind)) + y * Math.cos(radians(wind));

/** After a gybe, a windsurfer returns along the old line and bears away only after this distance. */
const CLOSE_M = 240;
const CLOSE_ANGLE = 82;
const angleNow = ({ legAngle, sinceTurnM }: Boat, { tacks }: Craft) =>
  !tacks && sinceTurnM < CLOSE_M ? Math.min(legAngle, CLOSE_ANGLE) : legAngle;

function sailOn(boat: Boat, craft: Craft, gust: number): void {
  boat.angle += Math.max(-3, Math.min(3, angleNow(boat, craft) - boat.angle));
  boat.heading = boat.side * boat.angle;
  const top = speedAt(craft, boat.angle) * (1 + gust);
  boat.speed += Math.max(-1, Math.min(0.9, (top - boat.speed) / 7));
}

function startTurn(boat: Boat, craft: Craft, wind: number, random: Session['random']): void {
  const throughTheWind = craft.tacks && boat.angle < 80;
  boat.side = -boat.side;
  boat.turning = throughTheWind ? boat.side : -boat.side;
  boat.legM = craft.reachM * random.between(0.7, 1.15);
  boat.legAngle = nextAngle(craft, ahead(boat, wind), random.between(-5, 5));
  boat.sinceTurnM = 0;
}

function turn(boat: Boat, craft: Craft): void {
  const target = angleNow(boat, craft);
  boat.heading += boat.turning * craft.turnRate;
  boat.speed += (boat.speed * craft.keeps - boat.speed) / 7;
  if (Math.abs(normal(boat.side * target - boat.heading)) > craft.turnRate) return;
  boat.angle = target;
  boat.heading = boat.side * target;
  boat.turning = 0;
}

const normal = (degrees: number) => ((((degrees + 180) % 360) + 360) % 360) - 180;

function speedAt({ speeds, closest, broadest }: Craft, angle: number): number {
  return angle < 95
    ? speeds.close + ((speeds.across - speeds.close) * (angle - closest)) / (95 - closest)
    : speeds.across + ((speeds.broad - speeds.across) * (angle - 95)) / (broadest - 95);
}

/** Sails upwind after drifting too far down, and downwind when there is height to spare. */
function nextAngle(craft: Craft, height: number, whim: number): number {
  if (height < -180) return craft.closest + Math.abs(whim);
  if (height > 160) return craft.broadest - Math.abs(whim);
  return 95 + whim;
}
