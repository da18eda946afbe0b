import { Row } from '../../app/kit/layout.tsx';
import { Section } from '../../app/kit/Section.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { hoursAndMinutes, plainNumber, withUnit, written } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import { counted } from '../../base/plurals.ts';
import { FigureTile } from '../FigureTile.tsx';
import type { NightResult } from './nightAnalysis.ts';

const figure = (value: number | null, unit?: string) =>
  value === null ? '—' : withUnit(plainNumber(value), unit);

/** What the night that was just fetched tells. */
export function LastNight({ result }: { result: NightResult }) {
  const { overnight, beatsUsed, beatsDroppedMotion } = result;
  const { nWindows, recordingSpanMin } = overnight;
  const stretches = counted(nWindows, 'stretch|stretches', 'tranche');
  const span = hoursAndMinutes(recordingSpanMin * 60);
  return (
    <Section title={either('Last night', 'La nuit dernière')}>
      <Row wrap={false}>
        <FigureTile
          label={either('Overnight HRV', 'VFC nocturne')}
          value={figure(overnight.overnightRmssdMs, 'ms')}
        />
        <FigureTile
          label={either('Resting HR', 'FC au repos')}
          value={figure(overnight.restingHrBpm, 'bpm')}
        />
      </Row>
      <Row wrap={false}>
        <FigureTile label={either('Lowest HR', 'FC minimale')} value={figure(overnight.minHrBpm, 'bpm')} />
        <FigureTile
          label={either('HRV score', 'Score de VFC')}
          value={figure(overnight.overnightLnRmssdX20)}
        />
      </Row>
      <Words as="small" tone="muted">
        {either(
          `From ${stretches} of five minutes in ${span}: ${written(beatsUsed)} heartbeats, without the ${written(beatsDroppedMotion)} during which you moved.`,
          `D’après ${stretches} de cinq minutes en ${span} : ${written(beatsUsed)} battements, sans les ${written(beatsDroppedMotion)} pendant lesquels vous bougiez.`,
        )}
      </Words>
    </Section>
  );
}
