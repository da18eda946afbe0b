import { Row } from '../../app/kit/layout.tsx';
import { Section } from '../../app/kit/Section.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { either } from '../../base/language.ts';
import { FigureTile } from '../FigureTile.tsx';
import type { NightResult } from './nightAnalysis.ts';

const withUnit = (value: number | null, unit = '') => (value === null ? '—' : `${value}${unit}`);

/** What the night that was just fetched tells. */
export function LastNight({ result }: { result: NightResult }) {
  const { overnight, beatsUsed, beatsDroppedMotion } = result;
  const { nWindows, recordingSpanMin } = overnight;
  return (
    <Section title={either('Last night', 'Cette nuit')}>
      <Row wrap={false}>
        <FigureTile
          label={either('Overnight HRV', 'VFC nocturne')}
          value={withUnit(overnight.overnightRmssdMs, ' ms')}
        />
        <FigureTile
          label={either('Resting HR', 'FC au repos')}
          value={withUnit(overnight.restingHrBpm, ' bpm')}
        />
      </Row>
      <Row wrap={false}>
        <FigureTile label={either('Lowest HR', 'FC minimale')} value={withUnit(overnight.minHrBpm, ' bpm')} />
        <FigureTile label="ln(RMSSD)×20" value={withUnit(overnight.overnightLnRmssdX20)} />
      </Row>
      <Words as="small" tone="muted">
        {either(
          `${nWindows} five-minute windows over ${recordingSpanMin} min · ${beatsUsed} beats used, ${beatsDroppedMotion} dropped for movement.`,
          `${nWindows} fenêtres de cinq minutes sur ${recordingSpanMin} min · ${beatsUsed} battements utilisés, ${beatsDroppedMotion} écartés pour mouvement.`,
        )}
      </Words>
    </Section>
  );
}
