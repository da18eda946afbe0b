import { defineTexts } from '../../base/defineTexts.ts';
import { activities } from '../../base/plurals.ts';

export const calendarTexts = defineTexts({
  unknownActivity: ['Activity', 'Activité'],
  calendarActivities: (count: number) => activities(count),
  calendarToday: ['Today', 'Aujourd’hui'],
  calendarLegendRest: ['Rest day', 'Jour de repos'],
});
