/*
 * Tests the way of a food from the databases' answers to a logged meal: reading and ranking
 * products, working out portions, choosing the key, remembering foods, and the state of the meal
 * search. Requests, secrets and time all go through a test phone that is replaced before each
 * test. A test first sets the answers for the addresses it needs, then searches, and moves the
 * clock itself where waiting matters.
 */
import { beforeEach, expect, test } from 'vitest';
import { applyServedSettings } from '../../phone/serviceAddresses.ts';
import { installTestPhone, type TestPhone } from '../../phone/test/testPhone.ts';
import { recentFoods, rememberFood, searchFoods, setUsdaApiKey } from './foodSearch.ts';
import { type FoodItem, foodFromOff, foodFromUsda, portion, rankFoods } from './foods.ts';
import { createMealSearch } from './mealSearch.ts';

let phone: TestPhone;
// A new phone means that no request, key or remembered food carries over from one test to the
// next. The served setting says that the installation has a key of its own.
beforeEach(() => {
  phone = installTestPhone();
  applyServedSettings({ secrets: ['USDA_API_KEY'] });
});

/**
 * The id equals the name, so foods with different names count as different foods. The fields in
 * `more` come last and replace the defaults.
 */
const food = (name: string, more: Partial<FoodItem> = {}): FoodItem => ({
  source: 'off',
  id: name,
  name,
  kcal100: 52,
  ...more,
});

// In the second row, 418.4 kJ divided by 4.184 is 100 kcal, compared loosely because of the
// rounding in floating-point numbers. Of several brands the first one that isn't empty counts. An
// id loses its prefix and becomes words with capitals. A product without energy is no food at all,
// while an energy of 0 is a valid one.
test.each([
  ['energy as text', { 'energy-kcal_100g': '52.5' }, '', { kcal100: 52.5 }],
  [
    'energy in kJ alone',
    { 'energy-kj_100g': 418.4 },
    ' Acme, Other',
    { kcal100: expect.closeTo(100), brand: 'Acme' },
  ],
  ['brands as a list', { 'energy-kcal_100g': 0 }, ['', 'Acme'], { kcal100: 0, brand: 'Acme' }],
  ['brands as ids', { 'energy-kcal_100g': 0 }, ['xx:moulin-vert'], { brand: 'Moulin Vert' }],
  ['no energy', { proteins_100g: 3 }, '', null],
])('reads a product with %s', (_, nutriments, brands, item) => {
  const read = foodFromOff({ product_name: ' Oats ', nutriments, brands });
  // The null of the last row passes through `item &&`, so that row expects null itself and not an
  // object.
  expect(read).toEqual(item && expect.objectContaining({ name: 'Oats', ...item }));
});

test('a plain food takes its energy from the first of three possible values', () => {
  const read = (...foodNutrients: object[]) => foodFromUsda({ fdcId: 7, description: 'Oats', foodNutrients });
  // 2047 wins although 2048 comes first in the answer, so the choice doesn't depend on the order
  // of the list. Another nutrient alone gives no food.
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
  // Case doesn't matter, a match in the name beats one in the brand, and foods that don't match
  // stay at the end. The words of a query may be beginnings in any order, as in “coc oat”. A query
  // without letters leaves the shorter names first.
  expect(ranked('OAT')).toEqual(['Rolled oats', 'Oat drink with cocoa', 'Bar', 'Rice']);
  expect(ranked('coc oat')[0]).toBe('Oat drink with cocoa');
  expect(ranked('!')).toEqual(['Bar', 'Rice', 'Rolled oats', 'Oat drink with cocoa']);
});

test('a portion has its share of the energy and nutrients', () => {
  // 150 g of 52 kcal per 100 g are 78 kcal, and 13.7 g of carbs become 20.55, rounded to 21.
  // Nutrients that the food doesn't state count as 0, and so does a negative weight.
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
/**
 * Lists the keys in the order of the requests. The empty array drops requests to other addresses.
 */
const usedKeys = () =>
  phone.http.requests.flatMap(({ url }) => (USDA.test(url) ? new URL(url).searchParams.get('api_key') : []));

test('the user’s own key is tried first, then the installation’s', async () => {
  // A request with the user's key is refused, and one with any other key finds a food.
  phone.http.answer(USDA, ({ url }) => (url.includes('own') ? { status: 403 } : found));
  const count = async () => (await searchFoods('oats')).foods.length;
  expect(await count()).toBe(1);
  await setUsdaApiKey(' own ');
  expect(await count()).toBe(1);
  // The first search has the installation's key alone. The second tries the user's key, stored
  // without its spaces, and after the refusal the installation's, which makes three requests.
  expect(usedKeys()).toEqual(['{{USDA_API_KEY}}', 'own', '{{USDA_API_KEY}}']);

  // With the installation's key gone and the user's key cleared by a blank one, no request is
  // sent, so the number stays at 3.
  applyServedSettings({});
  await setUsdaApiKey(' ');
  expect(await count()).toBe(0);
  expect(usedKeys()).toHaveLength(3);

  // A failure of the secret store has to reach the caller, both when a key is saved and when it is
  // removed.
  phone.secrets.fail = true;
  await expect(setUsdaApiKey('new')).rejects.toThrow();
  await expect(setUsdaApiKey('')).rejects.toThrow();
});

test('the last thirty foods are remembered, each once', async () => {
  // Foods 0 to 31 are 32, so the two oldest drop out and 31 to 2 remain. Food 9 is among them:
  // remembering it again moves it to the front and pushes nothing out.
  for (let i = 0; i < 32; i++) await rememberFood(food(`Food ${i}`));
  await rememberFood(food('Food 9'));
  const names = (await recentFoods()).map(({ name }) => name);
  expect([names.length, names[0], names[1], names.at(-1)]).toEqual([30, 'Food 9', 'Food 31', 'Food 2']);
});

const product = (name: string, more = {}) => ({
  product_name: name,
  code: '40063819',
  nutriments: { 'energy-kcal_100g': 52 },
  ...more,
});

test('a food is searched for only on request, and logged with its weight', async () => {
  // The answer repeats the query as the product's name, so the list shows which query was really
  // sent.
  phone.http.answer(/search.openfoodfacts/, ({ url }) => ({
    json: { hits: [product(new URL(url).searchParams.get('q')!)] },
  }));
  await rememberFood(food('Banana', { servingG: 120.4 }));
  const search = createMealSearch();
  const names = () => search.get().foods.map(({ name }) => name);
  await search.open();
  // None of these calls starts a search. The second that passes afterwards would reveal one that
  // was merely delayed.
  for (const query of ['a', 'ap', 'apple']) search.type(query);
  await phone.clock.advance(1000);
  expect([names(), phone.http.requests.length]).toEqual([['Banana'], 0]);
  await search.search();
  expect(search.get()).toMatchObject({ foods: [{ name: 'apple' }], asked: 'apple', isSearching: false });

  // An emptied field brings back the remembered foods, so the first one is the banana again.
  await search.type('');
  await search.pick(search.get().foods[0]!);
  // The serving of 120.4 g is rounded before the energy is worked out: 120 g give 62.4, so 62
  // kcal, whereas 120.4 g would give 62.6 and thus 63.
  expect(search.pickedMeal()).toEqual({ name: 'Banana (120 g)', kcal: 62, protein: 0, carbs: 0, fat: 0 });
  // The comma is a decimal sign here, and the name shows the weight rounded to 13 g.
  search.weigh('12,5');
  expect(search.pickedMeal()?.name).toBe('Banana (13 g)');
  search.weigh('0');
  // Asking for the meal comes first in the list because that is what sets `isMissing`; typing
  // another weight clears it.
  expect([search.pickedMeal(), search.get().isMissing]).toEqual([null, true]);
  search.weigh('10');
  expect(search.get().isMissing).toBe(false);
});

test('a product found by name gets its serving size by barcode, unless a weight was typed in the meantime', async () => {
  const whole = product('Bar', { serving_quantity: '45', brands: 'Acme' });
  phone.http.answer(/api.v2.product.40063819/, { json: { status: 1, product: whole } });
  const search = createMealSearch();
  const found = foodFromOff(product('Bar', { brands: ['xx:acme-sa'] }))!;
  // Picking asks for the whole product by its code. The serving size, given as text, becomes the
  // weight, and the brand's proper spelling replaces the one made from the id.
  await search.pick(found);
  expect(search.get()).toMatchObject({ grams: '45', picked: { brand: 'Acme', servingG: 45 } });
  // Not awaited on purpose: the weight is typed while the request is under way. The answer may
  // then still correct the brand, but not the weight.
  const picking = search.pick(found);
  search.weigh('30');
  await picking;
  expect(search.get()).toMatchObject({ grams: '30', picked: { brand: 'Acme' } });
});

// Signs that a search could read as syntax go away, and “AND” gets small letters so that it is a
// plain word. The comma in “7,5” and the curved apostrophes belong to the text and stay.
test.each([
  ['coca-cola (light', 'coca cola light'],
  ['pain AND beurre: 7,5 %', 'pain and beurre 7,5 %'],
  ['l’été "bio" d’Oréo*', 'l’été bio d’Oréo'],
])('the databases are asked for "%s" in plain words, and in the reader’s language', async (typed, asked) => {
  phone.http.answer(/search.openfoodfacts/, { json: { hits: [] } });
  await searchFoods(typed);
  const queries = phone.http.requests.map(({ url }) => new URL(url).searchParams);
  // The two databases name their parameter differently, so whichever is present is compared. Both
  // must get the same words.
  expect(queries.map((query) => query.get('q') ?? query.get('query'))).toEqual([asked, asked]);
  expect(queries[0]!.get('langs')).toBe('en,main');
});

test('a database that has had too many requests differs from a silent one', async () => {
  // Status 429 sets `isBusy` and leaves `silent` empty, and the foods of the other database still
  // arrive.
  phone.http.answer(/search.openfoodfacts/, { status: 429 });
  phone.http.answer(USDA, found);
  expect(await searchFoods('oats')).toMatchObject({
    foods: [{ name: 'Oats' }],
    silent: [],
    isBusy: true,
  });
});

test('an answer without a list doesn’t count as “nothing found”', async () => {
  // The request itself succeeds, but neither database sends its list, so both count as silent.
  phone.http.answer(/./, { json: { errors: ['out of service'] } });
  expect((await searchFoods('oats')).silent).toHaveLength(2);
});

test('a silent database delays neither the other one’s results nor the end of the search', async () => {
  // This promise never settles, so only the search's own time limit can end the wait. The call
  // below isn't awaited, because the clock has to be moved first.
  phone.http.answer(/search.openfoodfacts/, () => new Promise(() => {}));
  phone.http.answer(USDA, { json: { foods: [plainFood('Oats')] } });
  const search = createMealSearch();
  search.search('oats');
  // Moving the clock by 0 lets the answer that is ready come in. After 6 more seconds the search
  // has given up on the other database and names it as silent.
  await phone.clock.advance(0);
  expect(search.get()).toMatchObject({ foods: [{ name: 'Oats' }], isSearching: true });
  await phone.clock.advance(6000);
  expect(search.get()).toMatchObject({
    foods: [{ name: 'Oats' }],
    isSearching: false,
    silent: ['Open Food Facts'],
  });
});

test('a meal can be logged by its calories alone', () => {
  const search = createMealSearch();
  expect(search.bareMeal()).toBeNull();
  // The text of the search field, trimmed, becomes the meal's name.
  search.type('pasta ');
  search.typeKcal('450');
  expect(search.bareMeal()).toEqual({ name: 'pasta', kcal: 450, protein: 0, carbs: 0, fat: 0 });
  // Unlike in a weight, the comma separates thousands here.
  search.typeKcal('1,200');
  expect(search.bareMeal()?.kcal).toBe(1200);
  // 400 nines are beyond the largest number that JavaScript can hold and become infinite, which is
  // no valid energy.
  search.typeKcal('9'.repeat(400));
  expect(search.bareMeal()).toBeNull();
});
