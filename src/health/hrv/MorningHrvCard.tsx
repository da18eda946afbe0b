import { useState } from 'react';
import { messageOf } from '../../app/errors.ts';
import { Button } from '../../app/kit/Button.tsx';
import { Problem } from '../../app/kit/Problem.tsx';
import { Section } from '../../app/kit/Section.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { useBusy } from '../../app/useBusy.ts';
import { wholeNumber } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import { measureHrv, type StrapHrvResult, type StrapTrouble } from './strapHrv.ts';

/** Two minutes of heartbeats from a strap, and what they tell. Nothing of it is kept. */
export function MorningHrvCard() {
  const [measuring, run] = useBusy();
  const [result, setResult] = useState<StrapHrvResult | null>(null);
  const [error, setError] = useState('');
  const measure = () =>
    run(async () => {
      setResult(null);
      setError('');
      try {
        const measured = await measureHrv();
        if (measured.trouble) setError(troubleText(measured.trouble, measured.name));
        else setResult(measured);
      } catch (failure) {
        setError(failureText(messageOf(failure)));
      }
    });
  return (
    <Section
      title={either('Morning HRV (heart-rate strap)', 'VFC du matin (ceinture cardio)')}
      description={either(
        'How rested are you? Put on your heart-rate strap, sit or lie still, and let it follow your heart for two minutes.',
        'Êtes-vous bien reposé ? Mettez votre ceinture cardio, restez assis ou allongé sans bouger, et laissez-la suivre votre cœur pendant deux minutes.',
      )}
    >
      <Button
        label={
          measuring
            ? either('Measuring… stay still', 'Mesure en cours… ne bougez pas')
            : either('Measure HRV', 'Mesurer la VFC')
        }
        disabled={measuring}
        onPress={measure}
      />
      {result && (
        <Words as="title" live>
          {`RMSSD ${wholeNumber(result.rmssdMs ?? 0)} ms`}
          <Words tone="muted">{`  ·  ${detailText(result)}`}</Words>
        </Words>
      )}
      <Problem text={error} />
    </Section>
  );
}

function detailText({ meanHrBpm, nBeats }: StrapHrvResult): string {
  const rate = wholeNumber(meanHrBpm ?? 0);
  return either(`HR ${rate} bpm · ${nBeats} beats`, `FC ${rate} bpm · ${nBeats} battements`);
}

const troubleText = (trouble: StrapTrouble, name: string): string =>
  ({
    'no beats': either(
      'The strap feels no heartbeat. Wear it snugly and try again.',
      'La ceinture ne sent aucun battement. Ajustez-la et réessayez.',
    ),
    cut: either(
      'The strap felt too few heartbeats to tell. Measure again, and keep it on for the whole two minutes, without moving.',
      'La ceinture a senti trop peu de battements. Refaites la mesure en la gardant pendant les deux minutes, sans bouger.',
    ),
    uneven: either(
      'The heartbeats came too unevenly to tell your HRV. Measure again with the strap snug, and without moving. If they stay uneven, show it to a doctor: this app can’t judge it.',
      'Les battements étaient trop irréguliers pour indiquer votre VFC. Refaites la mesure, la ceinture bien ajustée, sans bouger. S’ils le restent, parlez-en à un médecin : cette app ne peut pas en juger.',
    ),
    'rate only': rateOnlyText(name),
  })[trouble];

function rateOnlyText(name: string): string {
  const strap = name || either('This strap', 'Cette ceinture');
  return either(
    `${strap} tells only your heart rate, not the time between two beats, which HRV is made of. Tap Measure again to pick another strap.`,
    `${strap} n’indique que votre fréquence cardiaque, pas le temps entre deux battements, dont la VFC est faite. Touchez à nouveau Mesurer pour choisir une autre ceinture.`,
  );
}

const failureText = (message: string) =>
  either(`Measurement failed: ${message}`, `Échec de la mesure : ${message}`);
