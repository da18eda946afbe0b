import { wholeNumber } from '../../base/figures.ts';
import { type Answer, asRecord, firstText, records } from '../../phone/answers.ts';

/** A food from one of the two databases, with what 100 g of it contain. */
export interface FoodItem {
  /** Open Food Facts, or USDA FoodData Central. */
  source: 'off' | 'usda';
  /** The barcode, or the number in FoodData Central. May be empty. */
  id: string;
  name: string;
  brand?: string;
  kcal100: number;
  /** Grams. */
  protein100?: number;
  carbs100?: number;
  fat100?: number;
  /** Grams. */
  servingG?: number;
}

/** Whole kcal and grams. */
export interface FoodPortion {
  kcal: number;
  protein: number;
  carbs: number;
  fat: number;
}

export function portion(food: FoodItem, grams: number): FoodPortion {
  const part = (amount = 0) => wholeNumber((amount * Math.max(0, grams)) / 100);
  return {
    kcal: part(food.kcal100),
    protein: part(food.protein100),
    carbs: part(food.carbs100),
    fat: part(food.fat100),
  };
}

/** Both databases write some numbers as text. */
function numberIn(value: unknown): number | undefined {
  const number = typeof value === 'string' ? Number(value) : value;
  return typeof number === 'number' && Number.isFinite(number) ? number : undefined;
}

/** The search by name returns ids instead of names: "xx:moulin-vert". */
function brandName(brand: string): string {
  const [, id] = /^\s*[a-z]{2}:(.+)/.exec(brand) ?? [];
  if (!id) return brand.trim();
  const words = id.split('-').filter(Boolean);
  return words.map((word) => word.charAt(0).toUpperCase() + word.slice(1)).join(' ');
}

/** Returns null for a product without a name or energy. */
export function foodFromOff(product: Answer): FoodItem | null {
  const nutrients = asRecord(product.nutriments);
  const kilojoules = numberIn(nutrients['energy-kj_100g']);
  const kcal100 = numberIn(nutrients['energy-kcal_100g']) ?? (kilojoules && kilojoules / 4.184);
  const name = firstText(product.product_name).trim();
  if (kcal100 === undefined || !name) return null;
  const brands = Array.isArray(product.brands) ? product.brands.join() : firstText(product.brands);
  return {
    source: 'off',
    id: firstText(product.code),
    name,
    brand: brands.split(',').map(brandName).find(Boolean),
    kcal100,
    protein100: numberIn(nutrients.proteins_100g),
    carbs100: numberIn(nutrients.carbohydrates_100g),
    fat100: numberIn(nutrients.fat_100g),
    servingG: numberIn(product.serving_quantity),
  };
}

/** The ids of nutrients in FoodData Central. Energy has three ids, one for each method of calculation. */
const ENERGY = [1008, 2047, 2048];
const [PROTEIN, CARBS, FAT] = [1003, 1005, 1004];

/** Returns null for a food without a name or energy. */
export function foodFromUsda(food: Answer): FoodItem | null {
  const nutrients = new Map<unknown, number>();
  for (const { nutrientId, value } of records(food.foodNutrients)) {
    const amount = numberIn(value);
    if (amount !== undefined) nutrients.set(nutrientId, amount);
  }
  const kcal100 = ENERGY.map((id) => nutrients.get(id)).find((amount) => amount !== undefined);
  const name = firstText(food.description).trim();
  if (kcal100 === undefined || !name) return null;
  return {
    source: 'usda',
    id: firstText(food.fdcId),
    name,
    brand: 'USDA',
    kcal100,
    protein100: nutrients.get(PROTEIN),
    carbs100: nutrients.get(CARBS),
    fat100: nutrients.get(FAT),
  };
}

const wordsOf = (text = '') =>
  text
    .toLowerCase()
    .split(/[^\p{L}\p{N}]+/u)
    .filter(Boolean);

/** Foods with words that start like the query's come first. Among equals, shorter names come first. */
export function rankFoods(foods: readonly FoodItem[], query: string): FoodItem[] {
  const tokens = wordsOf(query);
  const scoreOf = ({ name, brand }: FoodItem) => {
    const [names, brands] = [wordsOf(name), wordsOf(brand)];
    const scores = tokens.map((token) => {
      const begins = (word: string) => word.startsWith(token);
      return names.some(begins) ? 1 : brands.some(begins) ? 0.5 : 0;
    });
    return scores.reduce<number>((sum, score) => sum + score, 0);
  };
  return foods
    .map((food) => ({ food, score: scoreOf(food) }))
    .sort((a, b) => b.score - a.score || a.food.name.length - b.food.name.length)
    .map(({ food }) => food);
}
