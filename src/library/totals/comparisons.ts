/** Sentences that make a sum tangible. They are English in both languages of the app. */

const written = (value: number, decimals = 0): string =>
  value.toLocaleString('en-GB', { minimumFractionDigits: decimals, maximumFractionDigits: decimals });

const MOON_M = 384_400_000;
const AROUND_THE_WORLD_M = 40_075_000;
const PORTUGAL_M = 561_000;
const CAMINO_M = 780_000;
const MARATHON_M = 42_195;
const CAR_CO2_KG_PER_M = 0.12 / 1000;
const CAR_YEAR_M = 10_000_000;

/** The first sentence also stands alone, on Home. */
export function distanceLines(metres: number | null | undefined): string[] {
  if (!metres || !(metres > 0)) return [];
  const lines: string[] = [];
  const add = (line: string) => lines.push(line);
  if (metres >= 2 * MOON_M) {
    add(`That is the Moon and back - ${written(metres / (2 * MOON_M), 1)} times over.`);
  } else if (metres >= 0.02 * MOON_M) {
    add(`That is ${written((metres / MOON_M) * 100, 1)}% of the way to the Moon.`);
  }
  if (metres >= AROUND_THE_WORLD_M) {
    add(`You have been around the world ${written(metres / AROUND_THE_WORLD_M, 1)} times.`);
  }
  if (metres >= PORTUGAL_M) {
    add(`That is the length of Portugal ${written(metres / PORTUGAL_M, 1)} times over.`);
  } else {
    add(`That is ${written((metres / PORTUGAL_M) * 100)}% of the length of Portugal.`);
  }
  if (metres >= CAMINO_M / 4) {
    add(`The Camino to Santiago is 780 km - you are at ${written((metres / CAMINO_M) * 100)}% of it.`);
  }
  if (metres >= MARATHON_M) add(`That is ${written(metres / MARATHON_M, 1)} marathons.`);
  add(
    `A car covering that would have put out about ${written(metres * CAR_CO2_KG_PER_M)} kg of CO2 - yours put out none.`,
  );
  add(
    `The average car in Portugal does 10,000 km a year. You did ${written((metres / CAR_YEAR_M) * 100)}% of that under your own power.`,
  );
  return lines;
}

export function energyLines(kcal: number | null | undefined): string[] {
  if (!kcal || !(kcal > 0)) return [];
  return [
    `That is ${written(kcal / 230)} bars of chocolate.`,
    `Or ${written(kcal / 3.5)} gummy bears, if you would rather.`,
    `Or ${written(kcal / 300)} pastéis de nata. You have earned them.`,
    `Or ${written(kcal / 105)} bananas.`,
    `Or ${written(kcal / 285)} slices of pizza.`,
    `Or ${written(kcal / 150)} beers - purely as a unit of measurement.`,
  ];
}

export function hoursLines(hours: number | null | undefined): string[] {
  if (!hours || !(hours > 0)) return [];
  const lines = [
    `That is ${written(hours / 24, 1)} full days outside this year.`,
    `Which is ${written((hours / 8760) * 100, 1)}% of the entire year.`,
  ];
  if (hours >= 8) lines.push(`Or ${written(hours / 8)} working days, if a day were spent well.`);
  return lines;
}
