/*
 * Works out which refills are open at the moment the rider passes, and how long the stretches
 * between them are. Each place gets a status from its opening hours and from the estimated time at
 * its distance. The gaps are then measured between open places alone and again with those of
 * unknown hours, both for all refills and for food. Distance along the route links these steps, so
 * places and passings must count it from the same start. The sentences are written last, from the
 * finished gaps and counts.
 */
import { written } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import { counted } from '../../base/plurals.ts';
import { type OpenStatus, openStatus, parseHours } from './openingHours.ts';
import { attempt, type Outcome, refusal } from './outcome.ts';
import { type EtaPoint, etaAt, knownPassings } from './passings.ts';
import { type GapSummary, gaps } from './refillGaps.ts';
import type { ResupplyAnalysis, ResupplyPoi } from './resupply.ts';
import { type Clocks, rideClock } from './rideClock.ts';
import { fields, hhmm, type NaiveDateTime, weekdayName } from './wallClock.ts';

/** Finds out which refills are open when the rider passes. */

export interface OpenRefillReport {
  lines: string[];
  /** The gaps between places that are surely open, and then between all that may be open. */
  refill: GapSummary;
  refill_if_unknown_open: GapSummary;
  food: GapSummary;
  food_if_unknown_open: GapSummary;
  counts: Record<OpenStatus, number>;
  note: string;
}

/** Water is available at any hour, unless it has opening hours. */
function refillOpenStatus({ hours = '' }: ResupplyPoi, isWater: boolean, time: NaiveDateTime): OpenStatus {
  // Blank hours settle it for water without any parsing. Hours that are given but can't be parsed
  // make even water unknown.
  if (isWater && !hours.trim()) return 'open';
  const opening = parseHours(hours);
  return opening ? openStatus(opening, time) : 'unknown';
}

export const openRefillAnalysis = (
  { categories, total_km }: ResupplyAnalysis,
  eta: readonly EtaPoint[],
  clocks?: Clocks,
): Outcome<OpenRefillReport> =>
  attempt(() => {
    const clock = rideClock(clocks);
    const passings = knownPassings(eta, clock);
    // Opening hours and sentences go by the time that clocks show along the way. This is first
    // called after the check for two passings, and that order must stay, because a single passing
    // gives nothing to estimate between.
    const shownAt = (km: number) => clock.shown(etaAt(km, passings));
    if (passings.length < 2) return refusal('need at least two ETA points (start + a control)');
    // A total of 0 falls back on the last passing too, not only a missing one.
    const totalKm = total_km || passings.at(-1)!.km;
    // The empty default covers an analysis without a cemetery category.
    const withStatus = (pois: readonly ResupplyPoi[] = [], isWater = false) =>
      pois.map((poi) => ({ km: poi.km, status: refillOpenStatus(poi, isWater, shownAt(poi.km)) }));
    // Food counts among the refills and is also kept apart for gaps of its own. Only the water
    // list is marked as water, so a cemetery without hours isn't simply taken as open.
    const food = withStatus(categories.food.pois);
    const refills = [
      ...withStatus(categories.water.pois, true),
      ...withStatus(categories.cemetery?.pois),
      ...food,
    ];
    // Closed places are in neither measure. With open places at km 20 and 80 and an unknown one at
    // km 50, the first measure has a stretch of 60 km between them, and the second splits it into
    // two of 30 km.
    const gapsBetween = (places: typeof refills, ...statuses: OpenStatus[]) =>
      gaps(
        places.filter(({ status }) => statuses.includes(status)).map(({ km }) => km),
        totalKm,
      );
    // Counts over all refills, food included, so the three counts add up to the number in the
    // sentence.
    const count = (status: OpenStatus) => refills.filter((place) => place.status === status).length;
    const counts = { open: count('open'), closed: count('closed'), unknown: count('unknown') };
    const report = {
      refill: gapsBetween(refills, 'open'),
      refill_if_unknown_open: gapsBetween(refills, 'open', 'unknown'),
      food: gapsBetween(food, 'open'),
      food_if_unknown_open: gapsBetween(food, 'open', 'unknown'),
    };

    // The place and the time belong to the longest gap between surely open places, and the time is
    // when the rider sets out on it. The other gap adds only its length, even if it lies
    // elsewhere. The figures are compared as written, so a difference that the text wouldn't show
    // isn't mentioned.
    const longest = (sure: GapSummary, likely: GapSummary) => {
      const time = shownAt(sure.longest_gap_after_km);
      const when = `~${weekdayName(fields(time).weekday)} ${hhmm(time)}`;
      const [from, km, likelyKm] = [
        sure.longest_gap_after_km,
        sure.longest_gap_km,
        likely.longest_gap_km,
      ].map((value) => written(value));
      const place = either(`(after km ${from}, ${when})`, `(après le km ${from}, ${when})`);
      const otherwise = either(
        `, or ${likelyKm} km if places with unknown hours are open`,
        `, ou ${likelyKm} km si les lieux aux horaires inconnus sont ouverts`,
      );
      return { km, where: place + (likelyKm === km ? '' : otherwise) };
    };
    const lines: string[] = [];
    // Without any refill there is no sentence, but the gaps, the counts and the note are still
    // returned.
    if (refills.length) {
      const { km, where } = longest(report.refill, report.refill_if_unknown_open);
      // A count of 0 is falsy and drops out: 3 open, 0 closed and 2 unknown give two parts with a
      // comma between them.
      const states = [
        counts.open && counted(counts.open, 'open|open', 'ouvert'),
        counts.closed && counted(counts.closed, 'closed|closed', 'fermé'),
        counts.unknown &&
          either(`${counts.unknown} with unknown hours`, `${counts.unknown} aux horaires inconnus`),
      ]
        .filter(Boolean)
        .join(', ');
      const all = counted(refills.length, 'refill', 'ravitaillement');
      lines.push(
        either(
          `When you pass: up to ${km} km without a refill that is surely open ${where}. Of ${all}: ${states}.`,
          `À votre passage : jusqu’à ${km} km sans ravitaillement ouvert à coup sûr ${where}. Sur ${all} : ${states}.`,
        ),
      );
    }
    // Food has a sentence of its own, because a tap can end the longest gap between refills and
    // still leave the rider without anything to eat.
    if (food.length) {
      const { km, where } = longest(report.food, report.food_if_unknown_open);
      lines.push(
        either(
          `Food: up to ${km} km with nothing surely open ${where}.`,
          `À manger : jusqu’à ${km} km sans rien d’ouvert à coup sûr ${where}.`,
        ),
      );
    }
    const note = either(
      "Opening hours are OpenStreetMap's, where it knows them. Places may still be closed on public holidays.",
      'Les horaires sont ceux d’OpenStreetMap, là où il les connaît. Les jours fériés, un lieu peut être fermé malgré tout.',
    );
    return { ok: true, lines, ...report, counts, note };
  });
