import { found, type Product, products } from './foods.ts';
import type { StandIn } from './types.ts';

export default {
  name: 'open-food-facts',
  about: 'Packaged foods by barcode and by name. No key.',
  services: { openFoodFacts: '', openFoodFactsSearch: '' },
  begin: () => null,
  handle({ path, query }) {
    const wanted = query.get('fields')?.split(',') ?? [];
    const answer = (product: Product) =>
      Object.fromEntries(Object.entries(fieldsOf(product)).filter(([name]) => wanted.includes(name)));
    if (path === '/search') {
      const hits = found(products, query.get('q') ?? '', Number(query.get('page_size')));
      return { json: { hits: hits.map(answer), count: hits.length } };
    }
    const code = /^\/api\/v2\/product\/(\d+)\.json$/.exec(path)?.[1];
    const product = products.find((one) => one.code === code);
    return product
      ? {
          json: {
            code,
            status: 1,
            status_verbose: 'product found',
            product: { ...answer(product), brands: product.brands.join() },
          },
        }
      : { status: 404, json: { code, status: 0, status_verbose: 'product not found' } };
  },
} satisfies StandIn<null>;

const fieldsOf = ({ code, name, brands, kcal, protein, carbs, fat, serving }: Product) => ({
  code,
  product_name: name,
  brands,
  serving_quantity: String(serving),
  nutriments: {
    // Some products tell only one of the two.
    ...(Number(code) % 3 ? { 'energy-kcal_100g': kcal } : { 'energy-kj_100g': kcal * 4.184 }),
    proteins_100g: protein,
    carbohydrates_100g: carbs,
    fat_100g: fat,
  },
});
