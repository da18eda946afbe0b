import { Row, Stack } from '../../app/kit/layout.tsx';
import { Section } from '../../app/kit/Section.tsx';
import { Stat } from '../../app/kit/Stat.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { either } from '../../app/texts/texts.ts';
import { useStore } from '../../base/store.ts';
import type { RideTimeline } from '../engine/timeline.ts';
import { utcOffsetH } from '../localTime.ts';
import { hasOwnSpeed } from './answers.ts';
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
  const { moving_time_s, stop_time_s, sleep_time_s, elapsed_time_s, worst_margin_s: worstS } = timeline;
  return (
    <Section>
      <Stack gap={2}>
        <Words as="caption" tone="muted">
          {either('FINISH', 'ARRIVÉE')}
        </Words>
        <Words as="figure" style={{ fontSize: 34 }}>
          {fmtClockDay(timeline.finish_eta_dt, either)}
        </Words>
        <Words as="strong" live style={{ color: signals[isOverLimit(timeline) ? 'red' : 'green'] }}>
          {finishText(timeline, either)}{' '}
          <Words as="strong" style={{ color: signals[signalOfMargin(worstS ?? 0)] }}>
            {tightestText(timeline, either)}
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
      <ClockChange timeline={timeline} />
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

/** The plan counts with the clock of the start, whereas the controls close by the clock on the wall. */
function ClockChange({ timeline: { start_dt, finish_eta_dt } }: { timeline: RideTimeline }) {
  const [before, after] = [start_dt ?? '', finish_eta_dt].map((time) => utcOffsetH(Date.parse(time)));
  if (before === undefined || after === undefined || before === after || !start_dt) return null;
  return (
    <SignalNote signal="amber">
      {after > before
        ? either(
            '⏰ The clocks go forward an hour during this ride. After that you arrive an hour later by the clock than shown, with an hour less in hand.',
            "⏰ Les horloges avancent d'une heure pendant ce parcours. Ensuite, vous arrivez une heure plus tard qu'affiché, avec une heure de marge en moins.",
          )
        : either(
            '⏰ The clocks go back an hour during this ride. After that you arrive an hour earlier by the clock than shown, with an hour more in hand.',
            "⏰ Les horloges reculent d'une heure pendant ce parcours. Ensuite, vous arrivez une heure plus tôt qu'affiché, avec une heure de marge en plus.",
          )}
    </SignalNote>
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
