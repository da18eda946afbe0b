/*
 * Turns one analysed night into a titled section with four figures and a line on how much data is
 * behind them. The night carries the results already, so nothing is measured here, only formatted.
 */
import { Row } from '../../app/kit/layout.tsx';
import { Section } from '../../app/kit/Section.tsx';
import { Stat } from '../../app/kit/Stat.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { useToday } from '../../app/useToday.ts';
import { dayText } from '../../base/dates.ts';
import { hoursAndMinutes, plainNumber, withUnit, written } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import type { SleepNight } from './polarSleep.ts';

/**
 * Only null becomes a dash. A measured 0 is still shown as a number.
 */
const figure = (value: number | null, unit?: string) =>
  value === null ? '—' : withUnit(plainNumber(value), unit);

/** Shows the figures of the latest night. */
export function LastNight({ night }: { night: SleepNight }) {
  const { date, beatsUsed, windows } = night;
  // Each window stands for 300 seconds, so 96 windows make 28,800 seconds, or 8 hours.
  const span = hoursAndMinutes(windows.length * 300);
  // A night is dated by the day on which it ends, so last night carries today's date.
  const title =
    date === useToday()
      ? either('Last night', 'La nuit dernière')
      : either(`Night ending ${dayText(date)}`, `La nuit terminée le ${dayText(date)}`);
  return (
    <Section title={title}>
      <Row wrap={false}>
        <Stat label={either('Overnight HRV', 'VFC nocturne')} value={figure(night.overnightRmssdMs, 'ms')} />
        <Stat label={either('Resting HR', 'FC au repos')} value={figure(night.restingHrBpm, 'bpm')} />
      </Row>
      <Row wrap={false}>
        <Stat label={either('Lowest HR', 'FC minimale')} value={figure(night.minHrBpm, 'bpm')} />
        <Stat label={either('HRV score', 'Score de VFC')} value={figure(night.overnightLnRmssdX20)} />
      </Row>
      <Words as="small" tone="muted">
        {either(
          `From ${written(beatsUsed)} heartbeats in ${span} of sleep.`,
          `D’après ${written(beatsUsed)} battements en ${span} de sommeil.`,
        )}
      </Words>
    </Section>
  );
}
