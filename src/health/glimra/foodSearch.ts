import { isFrench } from '../../base/language.ts';
import { type Answer, asRecord, firstText, isRecord, records } from '../../phone/answers.ts';
import { httpWithin } from '../../phone/httpWithin.ts';
import { listOf, preference } from '../../phone/preferences.ts';
import { keepSecret, readSecret } from '../../phone/secrets.ts';
import { agentWithContact, serverHoldsSecret, serviceAddress } from '../../phone/serviceAddresses.ts';
import { type FoodItem, foodFromOff, foodFromUsda, rankFoods } from './foods.ts';

const KEY_SERVICE = 'glimra.usdaApiKey';
/** The server puts the build's key in place of this text; the page never has it. */
const BUILD_KEY = '{{USDA_API_KEY}}';
const OFF_FIELDS = 'fields=code,product_name,brands,nutriments,serving_quantity';

/** The user's own key for FoodData Central; "" when there is none. */
export const getUsdaApiKey = (): Promise<string> => readSecret(KEY_SERVICE);

/** Without a key, that of this installation serves, where it has one. */
export const setUsdaApiKey = (key: string): Promise<void> => keepSecret(KEY_SERVICE, 'usda', key.trim());

export const isBarcode = (text: string): boolean => /^[0-9]{8,14}$/.test(text.trim());

const LIMIT_MS = 6000;

/** Null when the database can't be reached in time, refuses or answers nonsense; "busy" when it is asked too often. */
async function ask(url: string): Promise<Answer | 'busy' | null> {
  try {
    const response = await httpWithin(LIMIT_MS, {
      url,
      headers: { 'User-Agent': agentWithContact('dravik/0.2'), Accept: 'application/json' },
    });
    // Of a barcode that it doesn't know.
    if (response.status === 404) return {};
    if (response.status === 429) return 'busy';
    return response.ok ? asRecord(await response.json()) : null;
  } catch {
    return null;
  }
}

/** What a database knows; null when it doesn't answer. */
type Found = readonly (FoodItem | null)[] | 'busy' | null;

async function lookupBarcode(code: string): Promise<Found> {
  const path = `/api/v2/product/${encodeURIComponent(code)}.json?${OFF_FIELDS}`;
  const answer = await ask(serviceAddress('openFoodFacts') + path);
  if (!answer || answer === 'busy') return answer;
  const { status, product } = answer;
  if (status !== 1 || !isRecord(product)) return [];
  return [foodFromOff({ ...product, code: firstText(product.code, code) })];
}

/** A found product with what the search by name doesn't tell: its serving, 0 where there is none, and its maker. */
export async function wholeProduct(food: FoodItem): Promise<FoodItem> {
  if (food.source !== 'off' || food.servingG !== undefined || !isBarcode(food.id)) return food;
  const found = await lookupBarcode(food.id);
  const product = Array.isArray(found) ? found[0] : null;
  return product ? { ...food, brand: product.brand ?? food.brand, servingG: product.servingG ?? 0 } : food;
}

export interface FoodsFound {
  /** The best first. */
  foods: readonly FoodItem[];
  /** Names of the databases that gave no answer, and may know more. */
  silent: readonly string[];
  /** Whether one was asked too often, and wants a minute's rest. */
  isBusy?: boolean;
}

/** Only one knows barcodes. */
export const databasesFor = (query: string): readonly string[] =>
  isBarcode(query) ? ['Open Food Facts'] : ['Open Food Facts', 'USDA FoodData Central'];

/**
 * Foods that a text or a barcode stands for. Never fails; `onFound` hears of those that came while a database still
 * searches.
 */
export async function searchFoods(
  typed: string,
  onFound: (foods: readonly FoodItem[]) => void = () => {},
): Promise<FoodsFound> {
  const query = plainWords(typed);
  if (!query) return { foods: [], silent: [] };
  let foods: readonly FoodItem[] = [];
  const databases = databasesFor(query);
  const asked = isBarcode(query) ? [lookupBarcode(query)] : [searchOff(query), searchUsda(query)];
  const answers = await Promise.all(
    asked.map(async (answer) => {
      const found = await answer;
      const items = Array.isArray(found) ? found.filter((item) => item !== null) : [];
      foods = rankFoods([...foods, ...items], query);
      if (items.length) onFound(foods);
      return found;
    }),
  );
  const silent = databases.filter((_, i) => answers[i] === null);
  return { foods, silent, ...(answers.includes('busy') && { isBusy: true }) };
}

/** Both databases read a text as a query language: without its signs and joining words, it is what was typed. */
const plainWords = (typed: string): string =>
  typed
    .replace(/[-+=&|<>!(){}[\]^"~*?:\\/]+/g, ' ')
    .replace(/\b(AND|OR|NOT)\b/g, (word) => word.toLowerCase())
    .replace(/\s+/g, ' ')
    .trim();

/** Whose names are searched: the reader's language, the product's own, and English. */
const LANGUAGES = isFrench ? 'fr,main,en' : 'en,main';

async function searchOff(query: string): Promise<Found> {
  const path = `/search?q=${encodeURIComponent(query)}&langs=${LANGUAGES}&page_size=20&${OFF_FIELDS}`;
  const answer = await ask(serviceAddress('openFoodFactsSearch') + path);
  if (answer === 'busy') return answer;
  // A search that failed has none.
  return answer && Array.isArray(answer.hits) ? records(answer.hits).map(foodFromOff) : null;
}

/** With the user's key, and with that of this installation where the first is missing or fails. */
async function searchUsda(query: string): Promise<Found> {
  let found: Found = [];
  for (const key of [await getUsdaApiKey(), serverHoldsSecret('USDA_API_KEY') && BUILD_KEY]) {
    if (!key) continue;
    const path =
      `/fdc/v1/foods/search?query=${encodeURIComponent(query)}&api_key=${encodeURIComponent(key)}` +
      '&pageSize=10&dataType=Foundation,SR%20Legacy';
    const answer = await ask(serviceAddress('foodDataCentral') + path);
    if (answer !== 'busy' && Array.isArray(answer?.foods)) return records(answer.foods).map(foodFromUsda);
    found = answer === 'busy' ? answer : null;
  }
  return found;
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
