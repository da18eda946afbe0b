/*
 * Answers food searches from the table of plain foods, in the shape of the FoodData Central API. A
 * request needs the right path and a key before its query is looked up, and each hit is then
 * converted by fieldsOf.
 */
import { type Food, foods, found, plainFoods } from './foods.ts';
import { notFound } from './requests.ts';
import type { StandIn } from './types.ts';

export default {
  name: 'food-data-central',
  about: 'Plain foods by name. Any key but "wrong".',
  services: { foodDataCentral: '' },
  environment: { USDA_API_KEY: 'shared' },
  begin: () => null,
  handle({ path, query }) {
    if (path !== '/fdc/v1/foods/search') return notFound();
    const key = query.get('api_key');
    if (!key || key === 'wrong') return { status: 403, json: { error: { code: 'API_KEY_INVALID' } } };
    // Without a pageSize the number is 0 and the list stays empty.
    const hits = found(plainFoods, query.get('query') ?? '', Number(query.get('pageSize')));
    return { json: { totalHits: hits.length, foods: hits.map(fieldsOf) } };
  },
} satisfies StandIn<null>;

/** Each food has its energy under one of these three nutrient numbers. */
const ENERGY = [1008, 2047, 2048];

/**
 * The id and the energy number come from the food's place in the full table, so they don't change
 * with the query: Banana, at 3, gets 170003 and 1008. indexOf compares objects, so this needs the
 * entries of foods themselves, not copies.
 */
const fieldsOf = (food: Food) => ({
  fdcId: 170_000 + foods.indexOf(food),
  description: food.name,
  dataType: 'SR Legacy',
  foodNutrients: [
    { nutrientId: 1003, nutrientName: 'Protein', unitName: 'G', value: food.protein },
    { nutrientId: 1004, nutrientName: 'Total lipid (fat)', unitName: 'G', value: food.fat },
    { nutrientId: 1005, nutrientName: 'Carbohydrate, by difference', unitName: 'G', value: food.carbs },
    {
      nutrientId: ENERGY[foods.indexOf(food) % 3],
      nutrientName: 'Energy',
      unitName: 'KCAL',
      value: food.kcal,
    },
  ],
});
