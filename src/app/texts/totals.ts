import { activities, defineTexts } from '../../base/defineTexts.ts';

export const totalsTexts = defineTexts({
  totalsEmptyNoData: [
    'Nothing to add up yet - read your activities off the watch first and this fills in.',
    "Rien à additionner pour l'instant - lisez d'abord vos activités depuis la montre et ceci se remplira.",
  ],
  totalsEmptyYear: ['No activities in this year.', 'Aucune activité cette année.'],
  totalsHoursTitle: ['Hours outside', 'Heures dehors'],
  totalsHoursSubtitle: (count: number) => [
    `Across ${activities(count)[0]} with a GPS track`,
    `Sur ${activities(count)[1]} avec une trace GPS`,
  ],
  totalsDistanceTitle: ['Distance', 'Distance'],
  totalsDistanceDesc: [
    'Activities are grouped by sport automatically. Tap one to feature it.',
    'Les activités sont regroupées par sport automatiquement. Touchez-en une pour la mettre en avant.',
  ],
  totalsActivitiesCount: (count: number) => activities(count),
  totalsEnergyTitle: ['Energy spent', 'Énergie dépensée'],
  totalsEnergySubtitle: (withCalories: number, total: number) => [
    `Across ${withCalories} of ${total} activities (the ones with calories)`,
    `Sur ${withCalories} des ${total} activités (celles qui ont des calories)`,
  ],
  totalsEnergyUnavailable: [
    'No calories recorded for this year. They come with activities from intervals.icu or dravik Sync.',
    "Aucune calorie enregistrée pour cette année. Elles arrivent avec les activités d'intervals.icu ou de dravik Sync.",
  ],
});
