import { defineTexts } from '../../base/defineTexts.ts';
import { activities } from '../../base/plurals.ts';

export const totalsTexts = defineTexts({
  totalsEmptyNoData: [
    'Nothing to add up before your first activity',
    'Rien à additionner avant votre première activité',
  ],
  totalsEmptyYear: ['No activities in this year', 'Aucune activité cette année-là'],
  totalsHoursTitle: ['Hours outside', 'Heures dehors'],
  totalsHoursSubtitle: (count: number) => [
    `Across ${activities(count)[0]} with a GPS track`,
    `Sur ${activities(count)[1]} avec une trace GPS`,
  ],
  totalsDistanceTitle: ['Distance', 'Distance'],
  totalsDistanceDesc: ['Tap a sport to see it below.', 'Touchez un sport pour le voir ci-dessous.'],
  totalsActivitiesCount: (count: number) => activities(count),
  totalsEnergyTitle: ['Calories burnt', 'Calories dépensées'],
  totalsEnergySubtitle: (withCalories: number, total: number) =>
    withCalories === total
      ? [`Across ${activities(total)[0]}`, `Sur ${activities(total)[1]}`]
      : [
          `Across ${withCalories} of ${total} activities (the ones with calories)`,
          `Sur ${withCalories} des ${total} activités (celles qui ont des calories)`,
        ],
  totalsEnergyUnavailable: [
    'None of this year’s activities has calories.',
    'Aucune activité de cette année n’a de calories.',
  ],
});
