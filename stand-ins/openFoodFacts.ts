/*
 * Finds packaged foods by text, at most ten searches in 60 seconds, or by barcode without a limit.
 * Both ways build a product's fields with fieldsOf, keep those that the query names through
 * wantedOf, and add the brands in their own form: an array of ids for a search, one
 * comma-separated string for a barcode.
 */
import { found, type Product, products } from './foods.ts';
import { limit } from './limits.ts';
import type { Answer, StandIn } from './types.ts';

interface State {
  /** Whether one more search is allowed now. */
  maySearch(): boolean;
}

/** The search reads its text as a query language, in which these characters have a meaning. */
const SIGNS = /[-()"/:~*?]/;

/** Searches products in the requested languages, and returns brands only as ids. */
function searchAnswer(query: URLSearchParams): Answer {
  const text = query.get('q') ?? '';
  const languages = (query.get('langs') ?? 'en').split(',');
  // Asking for "main" lets products of every language through; otherwise a product's own language
  // must be in the list.
  const readable = products.filter(({ language }) =>
    [language, 'main'].some((one) => languages.includes(one)),
  );
  // A text with one of the SIGNS gives an empty result, not an error: "semi-skimmed" finds nothing
  // because of its hyphen.
  const hits = SIGNS.test(text) ? [] : found(readable, text, Number(query.get('page_size') ?? 10));
  return {
    json: {
      hits: hits.map((product) => {
        // Taken out here, so a search doesn't return the serving even when the query asks for it.
        const { serving_quantity: _, ...fields } = wantedOf(product, query);
        return {
          ...fields,
          brands: product.brands.map((brand) => `xx:${brand.toLowerCase().replace(/ /g, '-')}`),
        };
      }),
      count: hits.length,
    },
  };
}

/**
 * Without a fields parameter nothing is wanted, and the callers' own additions are all that
 * remains.
 */
function wantedOf(product: Product, query: URLSearchParams): Partial<ReturnType<typeof fieldsOf>> {
  const wanted = query.get('fields')?.split(',') ?? [];
  return Object.fromEntries(Object.entries(fieldsOf(product)).filter(([name]) => wanted.includes(name)));
}

export default {
  name: 'open-food-facts',
  about: 'Packaged foods by barcode and by name. No key.',
  services: { openFoodFacts: '', openFoodFactsSearch: '' },
  begin: () => ({ maySearch: limit(10, 60_000) }),
  handle({ path, query }, state) {
    if (path === '/search') {
      return state.maySearch() ? searchAnswer(query) : { status: 429, text: 'Too Many Requests' };
    }
    // Another form of path leaves code undefined and ends in the 404 below, where JSON drops the
    // undefined code.
    const code = /^\/api\/v2\/product\/(\d+)\.json$/.exec(path)?.[1];
    const product = products.find((one) => one.code === code);
    return product
      ? {
          json: {
            code,
            status: 1,
            status_verbose: 'product found',
            product: { ...wantedOf(product, query), brands: product.brands.join() },
          },
        }
      : { status: 404, json: { code, status: 0, status_verbose: 'product not found' } };
  },
} satisfies StandIn<State>;

/**
 * A code divisible by 3 gets kilojoules only: 100 kcal becomes 418.4.
 */
const fieldsOf = ({ code, name, kcal, protein, carbs, fat, serving }: Product) => ({
  code,
  product_name: name,
  serving_quantity: String(serving),
  nutriments: {
    // Some products have only one of the two.
    ...(Number(code) % 3 ? { 'energy-kcal_100g': kcal } : { 'energy-kj_100g': kcal * 4.184 }),
    proteins_100g: protein,
    carbohydrates_100g: carbs,
    fat_100g: fat,
  },
});
