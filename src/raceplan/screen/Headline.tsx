import { Row, Stack } from '../../app/kit/layout.tsx';
import { Section } from '../../app/kit/Section.tsx';
import { Stat } from '../../app/kit/Stat.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { either } from '../../base/language.ts';
import { useStore } from '../../base/store.ts';
import type { RideTimeline } from '../engine/timeline.ts';
import { hasOwnSpeed } from './answers.ts';
import { clockChangeText } from './clockChange.ts';
import { fmtClockDay, fmtDur } from './planFigures.ts';
import type { Planner } from './planner.ts';
import { SignalNote, signalOfMargin, signals } from './signals.tsx';
import { finishText, isOverLimit, tightestText } from './verdict.ts';

/** When the rider arrives, and whether that is in time. */
export function Headline({ planner }: { planner: Planner }) {
  const timeline = useStore(planner, ({ plan }) => plan?.timeline);
  const sleepPlan = useStore(planner, ({ plan }) => plan?.sleepPlan);
  const isOwnSpeed = useStore(planner, ({ answers }) => hasOwnSpeed(answers));
  if (!timeline) return null;
  const clockChange = clockChangeText(timeline);
  const { moving_time_s, stop_time_s, sleep_time_s, elapsed_time_s, worst_margin_s: worstS } = timeline;
  return (
    <Section>
      <Stack gap={2}>
        <Words as="caption" tone="muted">
          {either('FINISH', 'ARRIVÉE')}
        </Words>
        <Words as="figure" style={{ fontSize: 34 }}>
          {fmtClockDay(timeline.finish_eta_dt)}
        </Words>
        <Words as="strong" live style={{ color: signals[isOverLimit(timeline) ? 'red' : 'green'] }}>
          {finishText(timeline)}{' '}
          <Words as="strong" style={{ color: signals[signalOfMargin(worstS ?? 0)] }}>
            {tightestText(timeline)}
          </Words>
        </Words>
      </Stack>
      <Row>
        <Stat label={either('MOVING', 'EN SELLE')} value={fmtDur(moving_time_s)} />
        <Stat label={either('STOPS', 'PAUSES')} value={fmtDur(stop_time_s)} />
        {sleep_time_s > 0 && <Stat label={either('SLEEP', 'SOMMEIL')} value={fmtDur(sleep_time_s)} />}
        <Stat label={either('ELAPSED', 'TOTAL')} value={fmtDur(elapsed_time_s)} />
        <Row wrap={false} style={{ flexGrow: 1, minWidth: 134 }}>
          <Stat
            label={either('TIGHTEST CUTOFF', 'MARGE MINIMALE')}
            value={fmtDur(worstS)}
            color={signals[signalOfMargin(worstS ?? 0)]}
          />
        </Row>
      </Row>
      {!isOwnSpeed && (
        <SignalNote signal="amber">
          {either(
            '⚠ This uses a cautious generic 22 km/h, not your pace — go back and set your speed (or “From a ride”) for your real finish time.',
            "⚠ Calculé avec 22 km/h, une vitesse prudente et non la vôtre : revenez indiquer votre vitesse (ou « D'après une sortie ») pour votre vraie heure d'arrivée.",
          )}
        </SignalNote>
      )}
      {clockChange && <SignalNote signal="amber">{clockChange}</SignalNote>}
      <Words tone="muted">{speedText(timeline)}</Words>
      {timeline.sleep_suggested_s > 0 && sleepPlan?.windows.length === 0 && (
        <Words>
          {either(
            'You can ride this one through — no sleep stop needed.',
            'Vous pouvez rouler sans vous arrêter pour dormir.',
          )}
        </Words>
      )}
    </Section>
  );
}

function speedText({ model_source, confidence }: RideTimeline): string {
  const trust = either(
    `${confidence} confidence`,
    `confiance ${{ low: 'faible', medium: 'moyenne', high: 'forte' }[confidence]}`,
  );
  switch (model_source) {
    case 'personal':
      return either(`Speed: your calibrated pace (${trust}).`, `Vitesse : votre allure calibrée (${trust}).`);
    case 'generic':
      return either(
        'Speed: a generic estimate — enter your typical average or calibrate from a ride for a personal prediction.',
        "Vitesse : une estimation générale. Indiquez votre moyenne habituelle ou calibrez d'après une sortie pour une prévision personnelle.",
      );
    case 'physics':
      return either(
        `Speed: a weight-based estimate (${trust}).`,
        `Vitesse : une estimation d'après le poids (${trust}).`,
      );
    default:
      return either(
        'Speed is a placeholder — set your typical average for a real prediction.',
        'La vitesse est provisoire : indiquez votre moyenne habituelle pour une vraie prévision.',
      );
  }
}
