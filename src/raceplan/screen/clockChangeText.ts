import { either } from '../../base/language.ts';
import type { RideTimeline } from '../engine/timeline.ts';

/** None when summer time neither begins nor ends on the way. */
export function clockChangeText({ clock_change: change }: RideTimeline): string | null {
  if (!change) return null;
  return change.forwardS > 0
    ? either(
        '⏰ The clocks go forward an hour on the way: all times and limits here go by the clock on the wall.',
        '⏰ Les horloges avancent d’une heure en route : toutes les heures et les délais en tiennent compte.',
      )
    : either(
        '⏰ The clocks go back an hour on the way: all times and limits here go by the clock on the wall.',
        '⏰ Les horloges reculent d’une heure en route : toutes les heures et les délais en tiennent compte.',
      );
}
