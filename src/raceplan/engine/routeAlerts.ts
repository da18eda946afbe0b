import { written } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import { findClimbs } from './climbs.ts';
import type { RaceWeather } from './controlWeather.ts';
import { fmtDur } from './durationText.ts';
import { attempt, type Outcome, refusal } from './outcome.ts';
import type { ResupplyAnalysis } from './resupply.ts';
import { fixedText, roundHalfEven } from './rounding.ts';
import { type GivenRoute, pointsOf, type RoutePoint } from './routePoints.ts';
import { isEarly, type RideTimeline } from './timeline.ts';

/** Something that a rider should know before the start. */
export interface RouteAlert {
  km: number;
  kind: 'climb' | 'cutoff' | 'early' | 'dark' | 'water' | 'food';
  severity: Severity;
  text: string;
}

type Severity = 'critical' | 'warn' | 'info';

export interface RouteAlertReport {
  /** The most severe first, then in route order. */
  alerts: RouteAlert[];
  counts: Record<Severity, number>;
}

export interface AlertsRequest extends GivenRoute {
  timeline?: RideTimeline | null;
  weather?: Pick<RaceWeather, 'controls'> | null;
  pois?: ResupplyAnalysis | null;
}

const SEVERITIES: readonly Severity[] = ['critical', 'warn', 'info'];
const HOUR_S = 3600;

export const alertsFromBody = (body: AlertsRequest): Outcome<RouteAlertReport> =>
  attempt(() => {
    const points = pointsOf(body);
    if (points.length < 2) return refusal('route needs >= 2 points');
    const alerts = [
      ...climbAlerts(points),
      ...(body.timeline?.controls ?? []).flatMap(cutoffAlert),
      ...(body.timeline?.controls ?? []).filter(isEarly).map(earlyAlert),
      ...(body.weather?.controls ?? []).flatMap(darkAlert),
      ...(body.pois ? supplyAlerts(body.pois) : []),
    ];
    const rank = ({ severity }: RouteAlert) => SEVERITIES.indexOf(severity);
    const count = (severity: Severity) => alerts.filter((alert) => alert.severity === severity).length;
    return {
      ok: true,
      alerts: alerts.sort((a, b) => rank(a) - rank(b) || a.km - b.km),
      counts: { critical: count('critical'), warn: count('warn'), info: count('info') },
    };
  });

const climbAlerts = (points: readonly RoutePoint[]) =>
  findClimbs(points).map(({ start_km, gain_m, avg_grade }): RouteAlert => {
    const title =
      avg_grade >= 6
        ? either('Steep climb', 'Montée raide')
        : gain_m >= 400
          ? either('Big climb', 'Longue montée')
          : either('Climb', 'Montée');
    const [gain, grade] = [written(gain_m), fixedText(avg_grade, 1)];
    return {
      km: roundHalfEven(start_km, 1),
      kind: 'climb',
      severity: avg_grade >= 5 || gain_m >= 600 ? 'warn' : 'info',
      text: title + either(`: ${gain} m up at ${grade}%`, ` : ${gain} m à ${grade}\u00a0%`),
    };
  });

type Control = RideTimeline['controls'][number];

const about = (label: string | null, km: number): string =>
  (label || `km ${written(km)}`) + either(': ', ' : ');

function cutoffAlert({ label, distance_km: km, margin_s }: Control): RouteAlert[] {
  if (margin_s === null || margin_s >= HOUR_S) return [];
  const isMissed = margin_s < 0;
  const size = fmtDur(Math.abs(margin_s));
  const what = isMissed
    ? either(`${size} TOO LATE`, `HORS DÉLAI de ${size}`)
    : either(`tight, only ${size} to spare`, `délai serré, seulement ${size} de marge`);
  const severity = isMissed ? 'critical' : 'warn';
  return [{ km: roundHalfEven(km, 1), kind: 'cutoff', severity, text: about(label, km) + what }];
}

function earlyAlert({ label, distance_km: km, early_s }: Control): RouteAlert {
  const wait = fmtDur(early_s);
  const text =
    about(label, km) + either(`you arrive ${wait} before it opens`, `vous arrivez ${wait} avant l’ouverture`);
  const severity = (early_s ?? 0) >= HOUR_S ? 'warn' : 'info';
  return { km: roundHalfEven(km, 1), kind: 'early', severity, text };
}

function darkAlert({ label, km, is_dark }: RaceWeather['controls'][number]): RouteAlert[] {
  if (!is_dark) return [];
  const text = about(label, km) + either('reached in the dark', 'de nuit');
  return [{ km, kind: 'dark', severity: 'info', text }];
}

function supplyAlerts({ categories: { water, food } }: ResupplyAnalysis): RouteAlert[] {
  const alerts: RouteAlert[] = [];
  if (!water.count) {
    const text = either(
      'No refill (water, café, shop) known on this route: carry enough, or look for some',
      'Aucun ravitaillement (eau, café, magasin) connu sur cet itinéraire : emportez de quoi boire, ou cherchez-en',
    );
    alerts.push({ km: 0, kind: 'water', severity: 'critical', text });
  } else if (water.longest_gap_km >= 40) {
    const { longest_gap_km, longest_gap_after_km: km, longest_gap_litres, carry_l } = water;
    const [litres, carried] = [fixedText(longest_gap_litres, 1), fixedText(carry_l, 1)];
    const need = either(
      `: you need ~${litres} L, and carry ${carried}`,
      ` : il faut ~${litres} L, et vous en emportez ${carried}`,
    );
    const [length, after] = [written(longest_gap_km), written(km)];
    const text = either(
      `${length} km without a refill after km ${after}`,
      `${length} km sans ravitaillement après le km ${after}`,
    );
    alerts.push(
      water.longest_gap_over_carry
        ? { km, kind: 'water', severity: 'critical', text: text + need }
        : { km, kind: 'water', severity: 'warn', text },
    );
  }
  if (food.longest_gap_km >= 80) {
    const { longest_gap_km, longest_gap_after_km: km } = food;
    const [length, after] = [written(longest_gap_km), written(km)];
    const text = either(
      `No food for ${length} km after km ${after}`,
      `Rien à manger pendant ${length} km après le km ${after}`,
    );
    alerts.push({ km, kind: 'food', severity: 'warn', text });
  }
  return alerts;
}
