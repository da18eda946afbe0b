import { written } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import { counted } from '../../base/plurals.ts';

/** Sentences that make a sum tangible. */

const MOON_M = 384_400_000;
const AROUND_THE_WORLD_M = 40_075_000;
const PORTUGAL_M = 561_000;
const CAMINO_M = 780_000;
const MARATHON_M = 42_195;
const CAR_CO2_KG_PER_M = 0.12 / 1000;
const CAR_YEAR_M = 10_000_000;

/** "41% of", or "6.8 times" if the ratio is 1 or more. */
const share = (ratio: number, decimals = 0): string =>
  ratio < 1
    ? either(`${written(ratio * 100, decimals)}% of`, `${written(ratio * 100, decimals)} % de`)
    : either(`${written(ratio, 1)} times`, `${written(ratio, 1)} fois`);

/** Leaves out sentences such as "0 kg" and "0.0%", which compare nothing. */
const withoutZeros = (lines: readonly string[]): string[] =>
  lines.filter((line) => !/(?:^|\s)0(?:[.,]0)?(?:%|\s)/.test(line));

/**
 * Home shows only the first sentence for a year. Years are compared with the length of Portugal, single sports aren't.
 * Indoor sports aren't compared with a car.
 */
export function distanceLines(
  metres: number | null | undefined,
  of: 'year' | 'sport' | 'indoors' = 'year',
): string[] {
  if (!metres || !(metres > 0)) return [];
  const byPortugal = of === 'year';
  const lines: string[] = [];
  const add = (line: string) => lines.push(line);
  if (metres >= 2 * MOON_M) {
    add(
      either(
        `That is the way to the Moon and back, ${written(metres / (2 * MOON_M), 1)} times over.`,
        `C’est ${written(metres / (2 * MOON_M), 1)} fois l’aller-retour jusqu’à la Lune.`,
      ),
    );
  } else if (metres >= 0.02 * MOON_M) {
    const part = share(metres / MOON_M, 1);
    add(either(`That is ${part} the way to the Moon.`, `C’est ${part} la distance jusqu’à la Lune.`));
  }
  if (metres >= AROUND_THE_WORLD_M) {
    add(
      either(
        `You have been around the world ${written(metres / AROUND_THE_WORLD_M, 1)} times.`,
        `Vous avez fait ${written(metres / AROUND_THE_WORLD_M, 1)} fois le tour du monde.`,
      ),
    );
  }
  if (byPortugal) {
    const part = share(metres / PORTUGAL_M);
    add(either(`That is ${part} the length of Portugal.`, `C’est ${part} la longueur du Portugal.`));
  }
  if (metres >= CAMINO_M / 4) {
    const part = share(metres / CAMINO_M);
    add(
      either(
        `The Camino to Santiago is 780 km: you have done ${part} that.`,
        `Le chemin de Saint-Jacques fait 780 km : vous avez fait ${part} cette distance.`,
      ),
    );
  }
  if (metres >= MARATHON_M) {
    const marathons = counted(metres / MARATHON_M, 'marathon', 'marathon', 1);
    add(either(`That is ${marathons}.`, `Cela fait ${marathons}.`));
  }
  if (of === 'indoors') return withoutZeros(lines);
  add(
    either(
      `A car would have emitted about ${written(metres * CAR_CO2_KG_PER_M)} kg of CO₂ over that distance. You emitted none.`,
      `Une voiture aurait émis environ ${written(metres * CAR_CO2_KG_PER_M)} kg de CO₂ sur cette distance ; vous, rien.`,
    ),
  );
  const part = share(metres / CAR_YEAR_M);
  add(
    either(
      `The average car does 10,000 km a year. You did ${part} that under your own power.`,
      `Une voiture fait en moyenne 10 000 km par an. Vous avez fait ${part} cette distance à la force de vos muscles.`,
    ),
  );
  return withoutZeros(lines);
}

export function energyLines(kcal: number | null | undefined): string[] {
  if (!kcal || !(kcal > 0)) return [];
  const of = (kcalEach: number, english: string, french: string) => counted(kcal / kcalEach, english, french);
  const chocolate = of(230, 'bar of chocolate|bars of chocolate', 'barre de chocolat|barres de chocolat');
  const bears = of(3.5, 'gummy bear', 'ourson en gélatine|oursons en gélatine');
  const natas = of(300, 'pastel de nata|pastéis de nata', 'pastel de nata|pastéis de nata');
  const pizza = of(285, 'slice of pizza|slices of pizza', 'part de pizza|parts de pizza');
  const beers = of(150, 'beer', 'bière');
  return withoutZeros([
    either(`That is ${chocolate}.`, `Cela fait ${chocolate}.`),
    either(`Or ${bears}, if you would rather.`, `Ou ${bears}, si vous préférez.`),
    either(`Or ${natas}. You have earned them.`, `Ou ${natas}. Vous les avez mérités.`),
    `${either('Or', 'Ou')} ${of(105, 'banana', 'banane')}.`,
    either(`Or ${pizza}.`, `Ou ${pizza}.`),
    either(`Or ${beers}, purely as a unit of measurement.`, `Ou ${beers}, comme simple unité de mesure.`),
  ]);
}

export function hoursLines(hours: number | null | undefined): string[] {
  if (!hours || !(hours > 0)) return [];
  const days = counted(hours / 24, 'day', 'jour', 1);
  const lines = [
    either(`That is ${days} outside this year.`, `Cela fait ${days} dehors cette année.`),
    either(
      `Which is ${written((hours / 8760) * 100, 1)}% of the entire year.`,
      `Soit ${written((hours / 8760) * 100, 1)} % de toute l’année.`,
    ),
  ];
  if (hours >= 8) {
    const shifts = counted(
      hours / 8,
      'working day',
      'journée de travail bien employée|journées de travail bien employées',
    );
    lines.push(either(`Or ${shifts}, well spent.`, `Ou ${shifts}.`));
  }
  return withoutZeros(lines);
}
