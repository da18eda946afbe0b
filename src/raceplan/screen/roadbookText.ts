import { dayText } from '../../base/dates.ts';
import { plainNumber, wholeNumber, written } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import { sumOf } from '../../base/lists.ts';
import { clockChangeText, otherClockText } from '../clocksOfRide.ts';
import type { ControlWeather, RaceWeather } from '../engine/controlWeather.ts';
import { fmtDur } from '../engine/durationText.ts';
import type { ResupplyAnalysis } from '../engine/resupply.ts';
import type { RouteAlert } from '../engine/routeAlerts.ts';
import { isEarly, type TimelineControl } from '../engine/timeline.ts';
import { windText } from '../routeWeather/windText.ts';
import { clockOf, signedDur } from './planFigures.ts';
import type { RidePlan } from './ridePlan.ts';
import { lengthS, type Pause, restsAt, stopsAt, type TimetableRow, timetable } from './timetable.ts';
import { verdictText } from './verdict.ts';

/** Aligns names to the left and figures to the right. */
const columns = (name: string, ...figures: readonly string[]): string =>
  name.padEnd(20) + figures.map((text, i) => text.padStart(WIDTHS[i]!)).join('');
const WIDTHS = [8, 7, 8, 8, 6, 8, 9, 6];

const header = () =>
  either(
    `${columns('control', 'km', 'opens', 'arrive', 'ride', 'km/h', 'stop', 'margin', 'temp')}  wind`,
    `${columns('contrôle', 'km', 'ouvre', 'arrivée', 'selle', 'km/h', 'pause', 'marge', 'temp.')}  vent`,
  );

/** The plan as a text in columns, to share or to print. */
export function roadbookText(title: string, plan: RidePlan, places: ResupplyAnalysis | null): string {
  const { timeline, weather, alerts, refills, request, darkS } = plan;
  const { distance_km, total_ascent_m, start_dt, sleep_time_s } = timeline;
  const notes = [otherClockText(request, start_dt ?? ''), clockChangeText(timeline)];
  const totals = [
    `${either('Moving', 'En selle')} ${fmtDur(timeline.moving_time_s)}`,
    `${either('stops', 'pauses')} ${fmtDur(timeline.stop_time_s)}`,
    ...(sleep_time_s > 0 ? [`${either('sleep', 'sommeil')} ${fmtDur(sleep_time_s)}`] : []),
    `${either('elapsed', 'total')} ${fmtDur(timeline.elapsed_time_s)}`,
    ...(darkS > 0 ? [`${either('in the dark', 'de nuit')} ${fmtDur(darkS)}`] : []),
  ];
  const metres = written(total_ascent_m);
  const climb = total_ascent_m > 0 ? either(`, ${metres} m of climbing`, `, ${metres} m de montée`) : '';
  return [
    `${title} — ${plainNumber(distance_km, 1)} km${climb}`,
    `${either('Start: ', 'Départ : ')}${dayText((start_dt ?? '').slice(0, 10))}, ${clockOf(start_dt)}`,
    verdictText(timeline),
    ...notes.filter((note) => note !== null),
    totals.join('  ·  '),
    '',
    header(),
    ...timetable(timeline).flatMap((row, i, rows) => {
      const day = row.time.slice(0, 10);
      const before = rows[i - 1]?.time ?? start_dt ?? '';
      return [...(before.startsWith(day) ? [] : [dayText(day)]), ...rowLines(row, weather)];
    }),
    ...part(either('Resupply:', 'Ravitaillement :'), [...(places?.summary ?? []), ...(refills?.lines ?? [])]),
    ...part(
      either('Critical points:', 'Points critiques :'),
      (alerts?.alerts ?? []).map(
        ({ severity, km, text }) => `[${severityName(severity)}] km ${written(km)} — ${text}`,
      ),
    ),
  ].join('\n');
}

const severityName = (severity: RouteAlert['severity']): string =>
  ({
    critical: either('critical', 'critique'),
    warn: either('warning', 'attention'),
    info: 'info',
  })[severity];

const part = (title: string, lines: readonly string[]) =>
  lines.length ? ['', title, ...lines.map((line) => `  ${line}`)] : [];

interface Line {
  name: string;
  km?: number;
  opens?: string | null;
  arrives?: string;
  ride?: string;
  speed?: string;
  pauseS: number;
  margin?: string;
}

const line = ({ name, km, opens, arrives, ride = '', speed = '', pauseS, margin = '' }: Line): string =>
  columns(
    name,
    km === undefined ? '' : plainNumber(km, 1),
    opens === undefined ? '' : clockOf(opens),
    arrives ? clockOf(arrives) : '',
    ride,
    speed,
    fmtDur(pauseS),
    margin,
  );

const rowLines = ({ pause, control }: TimetableRow, weather: RaceWeather | null): string[] =>
  pause
    ? [pauseLine(pause)]
    : [
        ...shortStops(control),
        controlLine(control, weather?.controls[control.index]),
        ...[...stopsAt(control), ...restsAt(control)].map(pauseLine),
      ];

/** The line for short stops on the way, if controls are far apart. */
const shortStops = ({ stops_on_the_way_s: pauseS = 0 }: TimelineControl): string[] =>
  pauseS >= 60 ? [line({ name: either('  Short stops', '  Courtes pauses'), pauseS }).trimEnd()] : [];

const pauseLine = (pause: Pause): string =>
  line({
    name: `  ${pause.label}`,
    km: pause.km,
    arrives: pause.start,
    pauseS: lengthS(pause),
  }).trimEnd();

function controlLine(control: TimelineControl, weather: ControlWeather | undefined): string {
  const { label, distance_km, opens_dt, arrival_dt, moving_time_s, avg_speed_kmh, margin_s } = control;
  const parts = [
    line({
      name: label ?? '',
      km: distance_km,
      opens: opens_dt,
      arrives: arrival_dt,
      ride: fmtDur(moving_time_s),
      speed: plainNumber(avg_speed_kmh, 1),
      pauseS: control.stop_s - sumOf(stopsAt(control).map(lengthS)),
      margin: signedDur(margin_s),
    }),
  ];
  if (weather) {
    const { is_dark } = weather;
    const dark = is_dark ? either(' (dark)', ' (nuit)') : '';
    const [degrees, wind] =
      weather.temp_c === null ? ['—', ''] : [`${wholeNumber(weather.temp_c)}°`, windText(weather.wind_rel)];
    parts.push(degrees.padStart(WIDTHS.at(-1)!), '  ', wind, dark);
  }
  if (isEarly(control)) {
    const wait = fmtDur(control.early_s);
    parts.push(either(`  [too early: opens ${wait} later]`, `  [trop tôt : ouvre ${wait} après]`));
  }
  return parts.join('');
}
