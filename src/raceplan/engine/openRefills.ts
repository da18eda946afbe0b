import { either } from '../../base/language.ts';
import { type OpenStatus, openStatus, parseHours } from './openingHours.ts';
import { attempt, type Outcome, refusal } from './outcome.ts';
import { type EtaPoint, etaAt, knownPassings } from './passings.ts';
import { type GapSummary, gaps } from './refillGaps.ts';
import type { ResupplyAnalysis, ResupplyPoi } from './resupply.ts';
import { fixedText } from './rounding.ts';
import { fields, hhmm, type NaiveDateTime, weekdayName } from './wallClock.ts';

/** Which refills are open when the rider comes by. */

export interface OpenRefillReport {
  lines: string[];
  /** Between places that are sure to be open, and between those that may be. */
  refill: GapSummary;
  refill_if_unknown_open: GapSummary;
  food: GapSummary;
  food_if_unknown_open: GapSummary;
  counts: Record<OpenStatus, number>;
  note: string;
}

/** Water runs at any hour, unless hours are told for it. */
function refillOpenStatus({ hours = '' }: ResupplyPoi, isWater: boolean, time: NaiveDateTime): OpenStatus {
  if (isWater && !hours.trim()) return 'open';
  const opening = parseHours(hours);
  return opening ? openStatus(opening, time) : 'unknown';
}

export const openRefillAnalysis = (
  { categories, total_km }: ResupplyAnalysis,
  eta: readonly EtaPoint[],
): Outcome<OpenRefillReport> =>
  attempt(() => {
    const passings = knownPassings(eta);
    if (passings.length < 2) return refusal('need at least two ETA points (start + a control)');
    const totalKm = total_km || passings.at(-1)!.km;
    const withStatus = (pois: readonly ResupplyPoi[] = [], isWater = false) =>
      pois.map((poi) => ({ km: poi.km, status: refillOpenStatus(poi, isWater, etaAt(poi.km, passings)) }));
    const food = withStatus(categories.food.pois);
    const refills = [
      ...withStatus(categories.water.pois, true),
      ...withStatus(categories.cemetery?.pois),
      ...food,
    ];
    const gapsBetween = (places: typeof refills, ...statuses: OpenStatus[]) =>
      gaps(
        places.filter(({ status }) => statuses.includes(status)).map(({ km }) => km),
        totalKm,
      );
    const count = (status: OpenStatus) => refills.filter((place) => place.status === status).length;
    const counts = { open: count('open'), closed: count('closed'), unknown: count('unknown') };
    const report = {
      refill: gapsBetween(refills, 'open'),
      refill_if_unknown_open: gapsBetween(refills, 'open', 'unknown'),
      food: gapsBetween(food, 'open'),
      food_if_unknown_open: gapsBetween(food, 'open', 'unknown'),
    };

    const after = ({ longest_gap_after_km: km }: GapSummary) => {
      const time = etaAt(km, passings);
      const when = `${weekdayName(fields(time).weekday)} ${hhmm(time)}`;
      return either(`(after km ${fixedText(km)}, ~${when})`, `(après le km ${fixedText(km)}, ~${when})`);
    };
    const length = ({ longest_gap_km }: GapSummary) => `${fixedText(longest_gap_km)} km`;
    const lines: string[] = [];
    if (refills.length) {
      const [sure, likely] = [report.refill, report.refill_if_unknown_open];
      lines.push(
        either(
          `At your planned times: longest stretch with no CONFIRMED-open refill ${length(sure)} ${after(sure)}; ` +
            `if places with unknown hours are open, ${length(likely)}. ` +
            `Of ${refills.length} refill points: ${counts.open} open, ${counts.closed} closed, ${counts.unknown} unknown hours.`,
          `À vos heures de passage : plus longue distance sans ravitaillement ouvert À COUP SÛR, ${length(sure)} ${after(sure)} ; ` +
            `${length(likely)} si les lieux aux horaires inconnus sont ouverts. ` +
            `Sur ${refills.length} points de ravitaillement : ${counts.open} ouverts, ${counts.closed} fermés, ${counts.unknown} aux horaires inconnus.`,
        ),
      );
    }
    if (food.length) {
      const [sure, likely] = [report.food, report.food_if_unknown_open];
      lines.push(
        either(
          `Food: ${length(sure)} with none confirmed open ${after(sure)}; ${length(likely)} if unknown-hours places are open.`,
          `Nourriture : ${length(sure)} sans lieu ouvert à coup sûr ${after(sure)} ; ${length(likely)} si les lieux aux horaires inconnus sont ouverts.`,
        ),
      );
    }
    const note = either(
      "Opening hours are OpenStreetMap's, where published (none are guessed); public holidays are not considered.",
      'Les horaires sont ceux d’OpenStreetMap, là où ils sont publiés (aucun n’est deviné) ; les jours fériés ne sont pas pris en compte.',
    );
    return { ok: true, lines, ...report, counts, note };
  });
