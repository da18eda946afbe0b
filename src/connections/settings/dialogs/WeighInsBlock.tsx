import { SwitchLine } from '../../../app/kit/SwitchLine.tsx';
import { Words } from '../../../app/kit/Words.tsx';
import { useStoredChoice } from '../../../app/useStoredChoice.ts';
import { either } from '../../../base/language.ts';
import {
  getSendBodyFat,
  getSendWeighIns,
  setSendBodyFat,
  setSendWeighIns,
} from '../../../health/weight/weightOnIntervals.ts';

/** Whether weigh-ins and their body fat are sent to intervals.icu. */
export function WeighInsBlock() {
  const [sends, setSends] = useStoredChoice(getSendWeighIns, setSendWeighIns, true);
  const [sendsFat, setSendsFat] = useStoredChoice(getSendBodyFat, setSendBodyFat, false);
  return (
    <>
      <Words as="heading" level={3}>
        {either('Weigh-ins', 'Pesées')}
      </Words>
      <SwitchLine
        label={either('Send my weigh-ins to intervals.icu', 'Envoyer mes pesées à intervals.icu')}
        value={sends}
        onValueChange={setSends}
      />
      {sends && (
        <SwitchLine
          label={either('Send the estimated body fat too', 'Envoyer aussi la masse grasse estimée')}
          value={sendsFat}
          onValueChange={setSendsFat}
        />
      )}
      <Words as="small" tone="muted">
        {either(
          'Each new weigh-in, from your Bluetooth scale or typed on the Weight screen, is sent to intervals.icu right away. If the service can’t be reached at that moment, the weigh-in isn’t sent later. Body fat from the scale is an estimate, but intervals.icu won’t show it as one.',
          'Chaque nouvelle pesée, venue de votre balance Bluetooth ou saisie sur l’écran Poids, est aussitôt envoyée à intervals.icu. Si le service est injoignable à ce moment-là, elle n’est pas envoyée plus tard. La masse grasse de la balance est une estimation, mais intervals.icu ne le précise pas.',
        )}
      </Words>
    </>
  );
}
