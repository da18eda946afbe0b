import { type Answer, asRecord, firstText, isRecord, records } from '../../phone/answers.ts';
import { phone } from '../../phone/phone.ts';
import { listOf, preference } from '../../phone/preferences.ts';
import { serverHoldsSecret, serviceAddress } from '../../phone/serviceAddresses.ts';
import { type FoodItem, foodFromOff, foodFromUsda, rankFoods } from './foods.ts';

const KEY_SERVICE = 'glimra.usdaApiKey';
/** The server puts the build's key in place of this text; the page never has it. */
const BUILD_KEY = '{{USDA_API_KEY}}';
const OFF_FIELDS = 'fields=code,product_name,brands,nutriments,serving_quantity';

/** The user's own key for FoodData Central; "" when there is none. */
export const getUsdaApiKey = (): Promise<string> =>
  phone()
    .secrets.get(KEY_SERVICE)
    .then(
      (entry) => entry?.password.trim() ?? '',
      () => '',
    );

/** Without a key, that of this installation serves, where it has one. */
export function setUsdaApiKey(typed: string): Promise<void> {
  const key = typed.trim();
  const { secrets } = phone();
  return key ? secrets.set(KEY_SERVICE, 'usda', key) : secrets.remove(KEY_SERVICE);
}

export const isBarcode = (text: string): boolean => /^[0-9]{8,14}$/.test(text.trim());

/** Empty when the database can't be reached, refuses or answers nonsense. */
async function ask(url: string): Promise<Answer | null> {
  try {
    const contact = serviceAddress('contact') || 'no contact address';
    const response = await phone().http({
      url,
      headers: { 'User-Agent': `dravik/0.2 (${contact})`, Accept: 'application/json' },
    });
    return response.ok ? asRecord(await response.json()) : null;
  } catch {
    return null;
  }
}

async function lookupBarcode(typed: string): Promise<FoodItem | null> {
  const code = typed.trim();
  const path = `/api/v2/product/${encodeURIComponent(code)}.json?${OFF_FIELDS}`;
  const answer = await ask(serviceAddress('openFoodFacts') + path);
  if (answer?.status !== 1 || !isRecord(answer.product)) return null;
  return foodFromOff({ ...answer.product, code: firstText(answer.product.code, code) });
}

/** Foods that a text or a barcode stands for, the best first. Never fails: without a network there are none. */
export async function searchFoods(typed: string): Promise<FoodItem[]> {
  const query = typed.trim();
  if (!query) return [];
  if (isBarcode(query)) {
    const food = await lookupBarcode(query);
    return food ? [food] : [];
  }
  const [products, foods] = await Promise.all([searchOff(query), searchUsda(query)]);
  const items = [...products.map(foodFromOff), ...foods.map(foodFromUsda)];
  return rankFoods(
    items.filter((item) => item !== null),
    query,
  );
}

async function searchOff(query: string): Promise<Answer[]> {
  const path = `/search?q=${encodeURIComponent(query)}&page_size=20&${OFF_FIELDS}`;
  return records((await ask(serviceAddress('openFoodFactsSearch') + path))?.hits);
}

/** With the user's key, and with that of this installation where the first is missing or fails. */
async function searchUsda(query: string): Promise<Answer[]> {
  for (const key of [await getUsdaApiKey(), serverHoldsSecret('USDA_API_KEY') && BUILD_KEY]) {
    if (!key) continue;
    const path =
      `/fdc/v1/foods/search?query=${encodeURIComponent(query)}&api_key=${encodeURIComponent(key)}` +
      '&pageSize=10&dataType=Foundation,SR%20Legacy';
    const answer = await ask(serviceAddress('foodDataCentral') + path);
    if (answer) return records(answer.foods);
  }
  return [];
}

const MOST_RECENT = 30;

const recent = preference<FoodItem[]>(
  'glimra.recentFoods',
  listOf((food): food is FoodItem => isRecord(food) && typeof food.name === 'string' && !!food.source),
  [],
);

/** The foods that were logged last, the latest first. */
export const recentFoods = recent.get;

export async function rememberFood(food: FoodItem): Promise<void> {
  const isOther = ({ source, id }: FoodItem) => source !== food.source || id !== food.id;
  await recent.change((foods) => [food, ...foods.filter(isOther)].slice(0, MOST_RECENT)).catch(() => {});
}
