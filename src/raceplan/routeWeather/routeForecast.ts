import { messageOf } from '../../app/errors.ts';
import type { RouteParams } from '../../app/routes.ts';
import { addDays, HOUR_MS, localDate, utcDay } from '../../base/calendarDays.ts';
import { plainNumber, typedNumber } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import { createNewest } from '../../base/runs.ts';
import { createStore } from '../../base/store.ts';
import { keepInLibrary, pickRouteGpx } from '../../navigation/pickedGpx.ts';
import { showAlert } from '../../phone/dialogs.ts';
import { phone } from '../../phone/phone.ts';
import { clocksFrom, otherClockText } from '../clocksOfRide.ts';
import { compute } from '../compute.ts';
import { clockText } from '../engine/dayMinutes.ts';
import { unpackPoints } from '../engine/packedPoints.ts';
import type { RoutePoint } from '../engine/routePoints.ts';
import type { RouteWeather } from '../engine/routeWeather.ts';
import { minuteOfDay } from '../engine/wallClock.ts';
import { nextStart } from '../nextStart.ts';
import { planWeatherRoute } from '../planWeatherRoute.ts';
import type { RideDay, SplitMode } from './daySplit.ts';
import { demoRoute } from './demoRoute.ts';
import { darkRows, type RideHour, rideHours } from './rideHours.ts';

const USUAL_START_H = 9;

interface ShownRoute {
  name: string;
  points: readonly RoutePoint[];
  /** The route is only for trying the screen, so it can't be sent anywhere. */
  isDemo: boolean;
}

/** A forecast, and what it was made for. */
export interface Forecast {
  plan: RouteWeather;
  /** "YYYY-MM-DD". */
  date: string;
  /** The day of a ride over several days, counted from 0; null for the whole route. */
  day: number | null;
  hours: readonly RideHour[];
  /** Says which clock the times follow; null when the phone's clock shows the same. */
  otherClock: string | null;
  /** Whether the sun is down at each row of the plan's profile. */
  dark: readonly boolean[];
}

interface RouteForecastState {
  route: ShownRoute;
  /** As typed. */
  start: string;
  /** As typed, in km/h. */
  pace: string;
  /** Days from today until the ride begins. */
  startsIn: number;
  dayCount: number;
  splitMode: SplitMode;
  selectedDay: number | null;
  isForecasting: boolean;
  isImporting: boolean;
  message: string;
  forecast: Forecast | null;
}

export const MOST_DAYS = 14;
export const WALKING_KMH = 4.5;
const RIDING_KMH = 20;

/** Without a typed speed, the whole route is walked, but one of several days is ridden. */
const paceOr = (typed: string, otherwise: number) => typedNumber(typed) || otherwise;
export const ridingPace = (typed: string): number => paceOr(typed, RIDING_KMH);

/** The weather along one route, at each place for the time when the rider gets there. */
export function createRouteForecast({
  route = [],
  name,
  paceKmh = RIDING_KMH,
}: NonNullable<RouteParams['RouteWeather']> = {}) {
  const demo = demoRoute();
  const given = route.length > 1 ? route : null;
  const { time: start, startsIn } = nextStart(phone().clock.now(), USUAL_START_H);
  const store = createStore<RouteForecastState>({
    route: { name: name || demo.name, points: given ?? demo.points, isDemo: !given },
    start,
    startsIn,
    pace: plainNumber(paceKmh, 1),
    dayCount: 1,
    splitMode: 'distance',
    selectedDay: null,
    isForecasting: false,
    isImporting: false,
    message: '',
    forecast: null,
  });
  // Somebody may tap several days in a row. Only the forecast for the last one may show.
  const runs = createNewest();

  async function forecast(points: readonly RoutePoint[], paceKmh: number, day: number | null): Promise<void> {
    const isNewest = runs.begin();
    store.set({ isForecasting: true, message: '', forecast: null });
    const { start, startsIn } = store.get();
    const inDays = startsIn + (day ?? 0);
    const outcome = await forecastFor(points, { start, paceKmh, inDays }).catch((error) => ({
      message:
        messageOf(error) ||
        either('Forecast failed (no network?)', 'Échec de la prévision (pas de réseau ?)'),
    }));
    if (!isNewest()) return;
    store.set({
      isForecasting: false,
      ...('message' in outcome ? outcome : { forecast: { ...outcome, day } }),
    });
  }

  /** Drops earlier forecasts, including those still being fetched, because they no longer fit what is chosen. */
  const dropForecasts = () => {
    runs.drop();
    return { forecast: null, message: '', isForecasting: false };
  };

  return {
    ...store,
    typeStart: (start: string) => store.set({ start }),
    typePace: (pace: string) => store.set({ pace }),
    startIn: (startsIn: number) => store.set({ startsIn, selectedDay: null, ...dropForecasts() }),
    setDayCount: (dayCount: number) => store.set({ dayCount, selectedDay: null }),
    setSplitMode: (splitMode: SplitMode) => store.set({ splitMode, selectedDay: null }),

    forecastWhole(): Promise<void> {
      const { route, pace } = store.get();
      return forecast(route.points, paceOr(pace, WALKING_KMH), null);
    },
    forecastDay({ index, startIdx, endIdx, distKm, hours }: RideDay): Promise<void> {
      const { route, pace } = store.get();
      store.set({ selectedDay: index });
      const points = route.points.slice(startIdx, endIdx + 1);
      return forecast(points, hours > 0 ? distKm / hours : ridingPace(pace), index);
    },

    /** Takes the route of a file that the user picks, and keeps it in the library. */
    async loadGpx(): Promise<void> {
      if (store.get().isImporting) return;
      store.set({ isImporting: true });
      try {
        const picked = await pickRouteGpx();
        if (picked) {
          const { name, points } = await compute('readRoute', picked.bytes, picked.name);
          const route = { name, points: unpackPoints(points), isDemo: false };
          store.set({ route, selectedDay: null, ...dropForecasts() });
          keepInLibrary(picked).catch(() => {});
        }
      } catch (error) {
        showAlert(
          either('GPX import failed', 'Échec de l’import GPX'),
          messageOf(error) || either('Could not read that file.', 'Impossible de lire ce fichier.'),
        );
      }
      store.set({ isImporting: false });
    },
  };
}

export type RouteForecast = ReturnType<typeof createRouteForecast>;

/** Rejects when the service can't be reached. */
async function forecastFor(
  points: readonly RoutePoint[],
  { start, paceKmh, inDays }: { start: string; paceKmh: number; inDays: number },
): Promise<{ message: string } | Omit<Forecast, 'day'>> {
  const startOn = (day: string) => `${day}T${clockText(minuteOfDay(start) ?? 0)}:00`;
  const now = phone().clock.now();
  const { tz = 0 } = await clocksFrom({ points }, startOn(localDate(now)));
  // On the other side of the earth, today may have another date.
  const date = addDays(utcDay(now + tz * HOUR_MS), inDays);
  const clocks = await clocksFrom({ points }, startOn(date));
  const [y = 0, mo = 0, d = 0] = date.split('-').map(Number);
  const plan = await planWeatherRoute(points, {
    start,
    pace_kmh: paceKmh,
    date: { y, mo, d },
    tzOffsetH: clocks.tz,
    clock_change: clocks.clock_change,
  });
  if (!plan.ok) return { message: plan.error || either('Forecast failed', 'Échec de la prévision') };
  const dark = darkRows(plan);
  return {
    plan,
    date,
    dark,
    hours: rideHours(plan, dark),
    otherClock: otherClockText(clocks, startOn(date)),
  };
}
