import { beforeEach, expect, test } from 'vitest';
import { applyServedSettings } from '../../phone/serviceAddresses.ts';
import { installTestPhone, type TestPhone } from '../../phone/test/testPhone.ts';
import { recentFoods, rememberFood, searchFoods, setUsdaApiKey } from './foodSearch.ts';
import { type FoodItem, foodFromOff, foodFromUsda, portion, rankFoods } from './foods.ts';
import { createMealSearch } from './mealSearch.ts';

let phone: TestPhone;
beforeEach(() => {
  phone = installTestPhone();
  applyServedSettings({ secrets: ['USDA_API_KEY'] });
});

const food = (name: string, more: Partial<FoodItem> = {}): FoodItem => ({
  source: 'off',
  id: name,
  name,
  kcal100: 52,
  ...more,
});

test.each([
  ['energy as text', { 'energy-kcal_100g': '52.5' }, '', { kcal100: 52.5 }],
  [
    'energy in kJ alone',
    { 'energy-kj_100g': 418.4 },
    ' Acme, Other',
    { kcal100: expect.closeTo(100), brand: 'Acme' },
  ],
  ['brands as a list', { 'energy-kcal_100g': 0 }, ['', 'Acme'], { kcal100: 0, brand: 'Acme' }],
  ['no energy', { proteins_100g: 3 }, '', null],
])('a product with %s', (_, nutriments, brands, item) => {
  const read = foodFromOff({ product_name: ' Oats ', nutriments, brands });
  expect(read).toEqual(item && expect.objectContaining({ name: 'Oats', ...item }));
});

test('a plain food takes its energy from the first of three reckonings', () => {
  const read = (...foodNutrients: object[]) => foodFromUsda({ fdcId: 7, description: 'Oats', foodNutrients });
  expect(read({ nutrientId: 2048, value: 3 }, { nutrientId: 2047, value: 2 })).toMatchObject({
    id: '7',
    kcal100: 2,
  });
  expect(read({ nutrientId: 1003, value: 3 })).toBeNull();
});

test('the best match comes first', () => {
  const items = [
    food('Oat drink with cocoa'),
    food('Bar', { brand: 'Oatly' }),
    food('Rolled oats'),
    food('Rice'),
  ];
  const ranked = (query: string) => rankFoods(items, query).map(({ name }) => name);
  expect(ranked('OAT')).toEqual(['Rolled oats', 'Oat drink with cocoa', 'Bar', 'Rice']);
  expect(ranked('coc oat')[0]).toBe('Oat drink with cocoa');
  expect(ranked('!')).toEqual(['Bar', 'Rice', 'Rolled oats', 'Oat drink with cocoa']);
});

test('a portion', () => {
  expect(portion(food('Apple', { carbs100: 13.7 }), 150)).toEqual({
    kcal: 78,
    protein: 0,
    carbs: 21,
    fat: 0,
  });
  expect(portion(food('Apple'), -5).kcal).toBe(0);
});

const USDA = /api.nal.usda.gov/;
const plainFood = (description: string) => ({
  description,
  foodNutrients: [{ nutrientId: 1008, value: 379 }],
});
const found = { json: { foods: [plainFood('Oats')] } };
const usedKeys = () =>
  phone.http.requests.flatMap(({ url }) => (USDA.test(url) ? new URL(url).searchParams.get('api_key') : []));

test('the user’s own key is asked first, then that of the installation', async () => {
  phone.http.answer(USDA, ({ url }) => (url.includes('own') ? { status: 403 } : found));
  const count = async () => (await searchFoods('oats')).foods.length;
  expect(await count()).toBe(1);
  await setUsdaApiKey(' own ');
  expect(await count()).toBe(1);
  expect(usedKeys()).toEqual(['{{USDA_API_KEY}}', 'own', '{{USDA_API_KEY}}']);

  applyServedSettings({});
  await setUsdaApiKey(' ');
  expect(await count()).toBe(0);
  expect(usedKeys()).toHaveLength(3);

  phone.secrets.fail = true;
  await expect(setUsdaApiKey('new')).rejects.toThrow();
  await expect(setUsdaApiKey('')).rejects.toThrow();
});

test('the last thirty foods are remembered, each once', async () => {
  for (let i = 0; i < 32; i++) await rememberFood(food(`Food ${i}`));
  await rememberFood(food('Food 9'));
  const names = (await recentFoods()).map(({ name }) => name);
  expect([names.length, names[0], names[1], names.at(-1)]).toEqual([30, 'Food 9', 'Food 31', 'Food 2']);
});

test('a food is found as soon as typing rests, and logged in its weight', async () => {
  const product = (name: string) => ({
    product_name: name,
    code: name,
    nutriments: { 'energy-kcal_100g': 52 },
  });
  phone.http.answer(/search.openfoodfacts/, ({ url }) => ({
    json: { hits: [product(url.match(/q=(\w+)/)![1]!)] },
  }));
  phone.http.answer(/api.v2.product.40063819/, { json: { status: 1, product: product('Bar') } });
  await rememberFood(food('Banana', { servingG: 120.4 }));
  const search = createMealSearch();
  const names = () => search.get().foods.map(({ name }) => name);
  search.open();
  await phone.clock.advance(0);
  expect(names()).toEqual(['Banana']);

  search.search('ap');
  await phone.clock.advance(400);
  search.search('apple');
  await phone.clock.advance(449);
  expect([names(), search.get().isSearching, phone.http.requests.length]).toEqual([[], true, 0]);
  await phone.clock.advance(1);
  expect([names(), search.get().isSearching]).toEqual([['apple'], false]);
  search.search('40063819');
  await phone.clock.advance(0);
  expect(names()).toEqual(['Bar']);

  search.search('');
  await phone.clock.advance(0);
  search.pick(search.get().foods[0]!);
  expect(search.pickedMeal()).toEqual({ name: 'Banana (120 g)', kcal: 62, protein: 0, carbs: 0, fat: 0 });
  search.weigh('12,5');
  expect(search.pickedMeal()?.name).toBe('Banana (13 g)');
  search.weigh('0');
  expect(search.pickedMeal()).toBeNull();
});

test('a silent database keeps back neither what the other one found nor the end of the search', async () => {
  phone.http.answer(/search.openfoodfacts/, () => new Promise(() => {}));
  phone.http.answer(USDA, { json: { foods: [plainFood('Oats')] } });
  const search = createMealSearch();
  search.search('oats');
  await phone.clock.advance(450);
  expect(search.get()).toMatchObject({ foods: [{ name: 'Oats' }], isSearching: true });
  await phone.clock.advance(6000);
  expect(search.get()).toMatchObject({ foods: [{ name: 'Oats' }], isSearching: false, isPartial: true });
});

test('a meal of which only the energy is known', () => {
  const search = createMealSearch();
  expect(search.bareMeal()).toBeNull();
  search.search('pasta ');
  search.typeKcal('450');
  expect(search.bareMeal()).toEqual({ name: 'pasta', kcal: 450, protein: 0, carbs: 0, fat: 0 });
  search.typeKcal('1,200');
  expect(search.bareMeal()?.kcal).toBe(1200);
  search.typeKcal('9'.repeat(400));
  expect(search.bareMeal()).toBeNull();
});
