import { isFrench } from '../../base/language.ts';
import { type Answer, asRecord, firstText, isRecord, records } from '../../phone/answers.ts';
import { httpWithin } from '../../phone/httpWithin.ts';
import { listOf, preference } from '../../phone/preferences.ts';
import { keepSecret, readSecret } from '../../phone/secrets.ts';
import { agentWithContact, serverHoldsSecret, serviceAddress } from '../../phone/serviceAddresses.ts';
import { type FoodItem, foodFromOff, foodFromUsda, rankFoods } from './foods.ts';

const KEY_SERVICE = 'glimra.usdaApiKey';
/** The server replaces this text with the build's key, which the page never sees. */
const BUILD_KEY = '{{USDA_API_KEY}}';
const OFF_FIELDS = 'fields=code,product_name,brands,nutriments,serving_quantity';

/** The user's own key for FoodData Central; "" when there is none. */
export const getUsdaApiKey = (): Promise<string> => readSecret(KEY_SERVICE);

/** Without a user's key, the installation's key is used if there is one. */
export const setUsdaApiKey = (key: string): Promise<void> => keepSecret(KEY_SERVICE, 'usda', key.trim());

export const isBarcode = (text: string): boolean => /^[0-9]{8,14}$/.test(text.trim());

const LIMIT_MS = 6000;

/**
 * Returns null when the database can't be reached in time, refuses, or sends something unusable. Returns "busy" when it
 * has had too many requests.
 */
async function ask(url: string): Promise<Answer | 'busy' | null> {
  try {
    const response = await httpWithin(LIMIT_MS, {
      url,
      headers: { 'User-Agent': agentWithContact('dravik/0.2'), Accept: 'application/json' },
    });
    // The answer for an unknown barcode.
    if (response.status === 404) return {};
    if (response.status === 429) return 'busy';
    return response.ok ? asRecord(await response.json()) : null;
  } catch {
    return null;
  }
}

/** What a database found. Null when it didn't answer. */
type Found = readonly (FoodItem | null)[] | 'busy' | null;

async function lookupBarcode(code: string): Promise<Found> {
  const path = `/api/v2/product/${encodeURIComponent(code)}.json?${OFF_FIELDS}`;
  const answer = await ask(serviceAddress('openFoodFacts') + path);
  if (!answer || answer === 'busy') return answer;
  const { status, product } = answer;
  if (status !== 1 || !isRecord(product)) return [];
  return [foodFromOff({ ...product, code: firstText(product.code, code) })];
}

/** Adds what the search by name leaves out: the maker, and the serving size, which is 0 when there is none. */
export async function wholeProduct(food: FoodItem): Promise<FoodItem> {
  if (food.source !== 'off' || food.servingG !== undefined || !isBarcode(food.id)) return food;
  const found = await lookupBarcode(food.id);
  const product = Array.isArray(found) ? found[0] : null;
  return product ? { ...food, brand: product.brand ?? food.brand, servingG: product.servingG ?? 0 } : food;
}

export interface FoodsFound {
  /** The best match comes first. */
  foods: readonly FoodItem[];
  /** Names of the databases that didn't answer. They may know more foods. */
  silent: readonly string[];
  /** Whether a database has had too many requests and needs a minute's pause. */
  isBusy?: boolean;
}

/** Only one of the databases knows barcodes. */
export const databasesFor = (query: string): readonly string[] =>
  isBarcode(query) ? ['Open Food Facts'] : ['Open Food Facts', 'USDA FoodData Central'];

/**
 * Finds foods by text or barcode. Never fails. `onFound` gets the first results while another database is still
 * searching.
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

/** Both databases treat the text as a query language. Without its operators, it means what the user typed. */
const plainWords = (typed: string): string =>
  typed
    .replace(/[-+=&|<>!(){}[\]^"~*?:\\/]+/g, ' ')
    .replace(/\b(AND|OR|NOT)\b/g, (word) => word.toLowerCase())
    .replace(/\s+/g, ' ')
    .trim();

/** The languages in which names are searched: the reader's, the product's own, and English. */
const LANGUAGES = isFrench ? 'fr,main,en' : 'en,main';

async function searchOff(query: string): Promise<Found> {
  const path = `/search?q=${encodeURIComponent(query)}&langs=${LANGUAGES}&page_size=20&${OFF_FIELDS}`;
  const answer = await ask(serviceAddress('openFoodFactsSearch') + path);
  if (answer === 'busy') return answer;
  // A failed search has no list of hits.
  return answer && Array.isArray(answer.hits) ? records(answer.hits).map(foodFromOff) : null;
}

/** Tries the user's key first. If there is none or it fails, tries the installation's key. */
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

/** The foods that were logged last, with the latest first. */
export const recentFoods = recent.get;

export async function rememberFood(food: FoodItem): Promise<void> {
  const isOther = ({ source, id }: FoodItem) => source !== food.source || id !== food.id;
  await recent.change((foods) => [food, ...foods.filter(isOther)].slice(0, MOST_RECENT)).catch(() => {});
}
