import { typedNumber, wholeNumber } from '../../base/figures.ts';
import { createNewest } from '../../base/runs.ts';
import { createStore } from '../../base/store.ts';
import { phone } from '../../phone/phone.ts';
import { isBarcode, recentFoods, rememberFood, searchFoods } from './foodSearch.ts';
import { type FoodItem, type FoodPortion, portion } from './foods.ts';

/** What the log takes. */
export interface Meal extends FoodPortion {
  name: string;
}

interface MealSearchState {
  query: string;
  /** What the query found, or what was logged lately while there is none. */
  foods: readonly FoodItem[];
  isSearching: boolean;
  /** Whether a database gave no answer. */
  isPartial: boolean;
  picked: FoodItem | null;
  /** As typed. */
  grams: string;
  kcal: string;
}

/** Typing rests that long before a search begins. */
const REST_MS = 450;

export const isQuery = (query: string): boolean => query.trim().length > 1;

/** The steps from a name or a barcode to a meal. */
export function createMealSearch() {
  const store = createStore<MealSearchState>({
    query: '',
    foods: [],
    isSearching: false,
    isPartial: false,
    picked: null,
    grams: '100',
    kcal: '',
  });
  const newest = createNewest();
  let cancelRest = () => {};

  const search = (query: string) => {
    cancelRest();
    const isNewest = newest.begin();
    const show = (found: Partial<MealSearchState>) => {
      if (isNewest()) store.set(found);
    };
    store.set({ query, foods: [], isSearching: isQuery(query), isPartial: false });
    if (!isQuery(query)) {
      recentFoods().then((foods) => show({ foods }));
      return;
    }
    const begin = () =>
      searchFoods(query, (foods) => show({ foods })).then((found) => show({ ...found, isSearching: false }));
    cancelRest = phone().clock.after(isBarcode(query) ? 0 : REST_MS, begin);
  };

  return {
    ...store,
    search,
    /** Everything anew but the weight. */
    open() {
      store.set({ picked: null, kcal: '' });
      search('');
    },
    /** Many products tell a serving of 0. */
    pick: (food: FoodItem) =>
      store.set({ picked: food, grams: String(wholeNumber(food.servingG ?? 0) || 100) }),
    goBack: () => store.set({ picked: null }),
    weigh: (grams: string) => store.set({ grams }),
    typeKcal: (kcal: string) => store.set({ kcal }),
    /** The picked food in its weight; null until both are there. */
    pickedMeal(): Meal | null {
      const { picked, grams } = store.get();
      const food = portionOf(picked, grams);
      if (!picked || !food) return null;
      rememberFood(picked);
      return { name: `${picked.name} (${wholeNumber(typedNumber(grams))} g)`, ...food };
    },
    /** A meal of which only the energy is known; null until it is there. */
    bareMeal(): Meal | null {
      const { query, kcal } = store.get();
      // "1,200" and "1 200" are thousands: nobody logs a single kcal.
      const energy = wholeNumber(typedNumber(kcal.replace(/(\d)[\s.,](?=\d{3}\b)/g, '$1')));
      return energy > 0 ? { name: query.trim() || 'Meal', kcal: energy, protein: 0, carbs: 0, fat: 0 } : null;
    },
  };
}

export type MealSearch = ReturnType<typeof createMealSearch>;

/** Null without a food, or with a weight that is none. */
export function portionOf(food: FoodItem | null, grams: string): FoodPortion | null {
  const weight = typedNumber(grams);
  return food && weight > 0 ? portion(food, weight) : null;
}
