/*
 * Offers two stored switches for what goes to intervals.icu: the weigh-ins, and the body fat with
 * them. It only reads and writes these choices through `useStoredChoice`; the sending itself is
 * done elsewhere.
 */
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
  // Kept here and not inside the conditional part, so hiding the second switch doesn't touch its
  // value. Someone who turns weigh-ins off and on again finds the body fat choice as it was. It
  // can therefore be true while `sends` is false.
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
          'Each new weigh-in from your Bluetooth scale, or typed on the Weight screen, is added to that day in intervals.icu, if it can be reached at that moment: nothing is sent later. Body fat from the scale is an estimate, and intervals.icu won’t show it as one.',
          'Chaque nouvelle pesée de votre balance Bluetooth, ou saisie sur l’écran Poids, s’ajoute à ce jour dans intervals.icu, s’il est joignable à ce moment-là : rien n’est envoyé plus tard. La masse grasse de la balance est une estimation, mais intervals.icu ne le précise pas.',
        )}
      </Words>
    </>
  );
}
