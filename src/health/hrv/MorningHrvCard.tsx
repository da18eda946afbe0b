/*
 * Lets the user start a strap measurement and shows either its figures or a text that explains
 * what went wrong. A tap clears the previous outcome, waits for the measurement, and then fills in
 * one of the two states, so a result and a problem don't appear together. The functions below the
 * component turn results, troubles and failures into text in English or French.
 */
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

/** Measures two minutes of heartbeats with a strap, and shows the result. Nothing is stored. */
export function MorningHrvCard() {
  // `measuring` disables the button and changes its label, so a second measurement can't be
  // started from here during the first.
  const [measuring, run] = useBusy();
  // Holds only measurements without trouble. It is formatted at each render, whereas `error` holds
  // the finished text.
  const [result, setResult] = useState<StrapHrvResult | null>(null);
  const [error, setError] = useState('');
  const measure = () =>
    run(async () => {
      // Both are cleared before the wait, or an old figure would stand there during the new
      // measurement and stay beside its error.
      setResult(null);
      setError('');
      try {
        // A measurement can fail in two ways: it returns with a `trouble`, which has its own
        // advice, or it throws, which is caught below and shown with the error's message.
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
        'How rested are you? Put on your heart-rate strap, then sit or lie still for two minutes while it records your heartbeats.',
        'Êtes-vous bien reposé ? Mettez votre ceinture cardio, puis restez assis ou allongé sans bouger pendant deux minutes, le temps d’enregistrer vos battements.',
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
  // A missing rate is shown as 0, like a missing RMSSD above.
  const rate = wholeNumber(meanHrBpm ?? 0);
  return either(`HR ${rate} bpm · ${nBeats} beats`, `FC ${rate} bpm · ${nBeats} battements`);
}

/**
 * All four texts are built at each call before one is picked, so `rateOnlyText` also runs for the
 * other troubles and has to cope with any name. A new kind of trouble needs its text here.
 */
const troubleText = (trouble: StrapTrouble, name: string): string =>
  ({
    'no beats': either(
      'The strap detects no heartbeat. Wear it snugly and try again.',
      'La ceinture ne détecte aucun battement. Ajustez-la et réessayez.',
    ),
    cut: either(
      'The strap detected too few heartbeats. Measure again, and keep it on for the full two minutes without moving.',
      'La ceinture a détecté trop peu de battements. Refaites la mesure en la gardant pendant les deux minutes, sans bouger.',
    ),
    uneven: either(
      'Your heartbeats were too irregular to measure HRV. Measure again with the strap snug, and without moving. If they stay irregular, see a doctor: this app can’t judge the cause.',
      'Vos battements étaient trop irréguliers pour mesurer la VFC. Refaites la mesure, la ceinture bien ajustée, sans bouger. S’ils restent irréguliers, parlez-en à un médecin : cette app ne peut pas en juger la cause.',
    ),
    'rate only': rateOnlyText(name),
  })[trouble];

function rateOnlyText(name: string): string {
  // `||` also replaces an empty name, which `??` would let through. The name opens the sentence in
  // both languages, hence the capital in the substitute.
  const strap = name || either('This strap', 'Cette ceinture');
  return either(
    `${strap} only reports your heart rate, not the time between beats, which HRV is based on. Tap Measure again to pick another strap.`,
    `${strap} n’indique que votre fréquence cardiaque, pas le temps entre les battements, sur lequel repose la VFC. Touchez à nouveau Mesurer pour choisir une autre ceinture.`,
  );
}

/**
 * Only the words before the colon depend on the language here; the message is inserted as it
 * comes.
 */
const failureText = (message: string) =>
  either(`Measurement failed: ${message}`, `Échec de la mesure : ${message}`);
