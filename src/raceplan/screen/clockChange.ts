import { either } from '../../base/language.ts';
import type { RideTimeline } from '../engine/timeline.ts';
import { utcOffsetH } from '../localTime.ts';

/**
 * The plan counts with the clock of the start, whereas the controls close by the clock on the wall. None when both show the
 * same to the end.
 */
export function clockChangeText({ start_dt, finish_eta_dt }: RideTimeline): string | null {
  if (!start_dt) return null;
  const forwardH = utcOffsetH(Date.parse(finish_eta_dt)) - utcOffsetH(Date.parse(start_dt));
  if (!forwardH) return null;
  return forwardH > 0
    ? either(
        '⏰ The clocks go forward an hour during this ride. After that you arrive an hour later by the clock than shown, with an hour less in hand.',
        "⏰ Les horloges avancent d'une heure pendant ce parcours. Ensuite, vous arrivez une heure plus tard qu'affiché, avec une heure de marge en moins.",
      )
    : either(
        '⏰ The clocks go back an hour during this ride. After that you arrive an hour earlier by the clock than shown, with an hour more in hand.',
        "⏰ Les horloges reculent d'une heure pendant ce parcours. Ensuite, vous arrivez une heure plus tôt qu'affiché, avec une heure de marge en plus.",
      );
}
