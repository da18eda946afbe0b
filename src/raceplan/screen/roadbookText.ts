import { fixed, wholeNumber } from '../../base/figures.ts';
import type { ControlWeather } from '../engine/controlWeather.ts';
import type { ResupplyAnalysis } from '../engine/resupply.ts';
import type { TimelineControl } from '../engine/timeline.ts';
import { clockChangeText } from './clockChange.ts';
import { clockOf, fmtDur, signedDur } from './planFigures.ts';
import type { RidePlan } from './ridePlan.ts';
import { isEarly, verdictText } from './verdict.ts';

const HEADER = 'checkpoint            km   opens   arrive   ride    km/h  stop   margin   temp  wind';

/** The plan as a text in columns, to send on or to print. */
export function roadbookText(eventName: string, plan: RidePlan, places: ResupplyAnalysis | null): string {
  const { timeline, weather, sleepPlan, alerts } = plan;
  const { distance_km, total_ascent_m, start_dt, controls } = timeline;
  const sleep = timeline.sleep_time_s > 0 ? `  ·  sleep ${fmtDur(timeline.sleep_time_s)}` : '';
  const clockChange = clockChangeText(timeline);
  return [
    `${eventName || 'Race'} — ${distance_km} km, ${total_ascent_m} m climb`,
    `Start: ${(start_dt ?? '').replace('T', ' ').slice(0, 16)}`,
    verdictText(timeline),
    ...(clockChange ? [clockChange] : []),
    `Moving ${fmtDur(timeline.moving_time_s)}  ·  stops ${fmtDur(timeline.stop_time_s)}${sleep}  ·  elapsed ${fmtDur(timeline.elapsed_time_s)}`,
    '',
    HEADER,
    ...controls.map((control, i) => controlLine(control, weather?.controls[i])),
    ...part('Resupply:', places?.summary ?? []),
    ...part(
      'Sleep:',
      (sleepPlan?.windows ?? []).map(
        ({ start_local, end_local, duration_s, km, reason }) =>
          `${start_local}–${end_local} (~${fixed(duration_s / 3600, 1)}h) near km ${km} — ${reason}`,
      ),
    ),
    ...part(
      'Critical points:',
      (alerts?.alerts ?? []).map(({ severity, km, text }) => `[${severity}] km ${wholeNumber(km)} — ${text}`),
    ),
  ].join('\n');
}

const part = (title: string, lines: readonly string[]) =>
  lines.length ? ['', title, ...lines.map((line) => `  ${line}`)] : [];

function controlLine(control: TimelineControl, weather: ControlWeather | undefined): string {
  const columns = [
    (control.label ?? '').padEnd(20),
    ' ',
    String(control.distance_km).padStart(5),
    '  ',
    clockOf(control.opens_dt).padStart(5),
    '  ',
    clockOf(control.arrival_dt).padEnd(7),
    ' ',
    fmtDur(control.moving_time_s).padStart(6),
    '  ',
    String(control.avg_speed_kmh).padStart(5),
    ' ',
    `${wholeNumber(control.stop_s / 60)}m`.padStart(5),
    ' ',
    signedDur(control.margin_s).padStart(7),
  ];
  if (weather) {
    const { temp_c, wind_rel, is_dark } = weather;
    columns.push('  ', `${wholeNumber(temp_c)}°`.padStart(4), '  ', wind_rel, is_dark ? ' (dark)' : '');
  }
  if (isEarly(control)) columns.push(`  [too early: wait ${fmtDur(control.early_s)}]`);
  return columns.join('');
}
