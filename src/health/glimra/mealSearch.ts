import { typedNumber, ungrouped, wholeNumber } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import { createNewest } from '../../base/runs.ts';
import { createStore } from '../../base/store.ts';
import { type FoodsFound, recentFoods, rememberFood, searchFoods, wholeProduct } from './foodSearch.ts';
import { type FoodItem, type FoodPortion, portion } from './foods.ts';

/** What can be logged. */
export interface Meal extends FoodPortion {
  name: string;
}

export interface MealSearchState extends Required<FoodsFound> {
  query: string;
  /** What was searched for last. "" while the list shows recently logged foods. */
  asked: string;
  isSearching: boolean;
  picked: FoodItem | null;
  /** As typed. */
  grams: string;
  kcal: string;
  /** Whether somebody tried to log a meal without its weight or energy. */
  isMissing: boolean;
}

export const isQuery = (query: string): boolean => query.trim().length > 1;

/** The steps from a food's name or barcode to a meal. */
export function createMealSearch() {
  const store = createStore<MealSearchState>({
    query: '',
    asked: '',
    foods: [],
    isSearching: false,
    silent: [],
    isBusy: false,
    picked: null,
    grams: '100',
    kcal: '',
    isMissing: false,
  });
  const newest = createNewest();
  const picks = createNewest();
  let isWeighed = false;

  /** Sets what is shown from now on. The returned function adds results, unless something newer has begun. */
  const begin = (state: Partial<MealSearchState>) => {
    const isNewest = newest.begin();
    store.set({ foods: [], isSearching: false, silent: [], isBusy: false, isMissing: false, ...state });
    return (found: Partial<MealSearchState>) => {
      if (isNewest()) store.set(found);
    };
  };
  const showRecent = async (query: string) => {
    const show = begin({ query, asked: '' });
    show({ foods: await recentFoods() });
  };

  return {
    ...store,
    /** The databases don't allow searching while somebody types. */
    async type(query: string) {
      if (isQuery(query) || !store.get().asked) store.set({ query });
      else await showRecent(query);
    },
    async search(query = store.get().query) {
      if (!isQuery(query)) return;
      const show = begin({ query, asked: query, isSearching: true });
      show({ ...(await searchFoods(query, (foods) => show({ foods }))), isSearching: false });
    },
    /** Resets everything except the weight. */
    async open() {
      store.set({ picked: null, kcal: '', isMissing: false });
      await showRecent('');
    },
    async pick(food: FoodItem) {
      const isNewest = picks.begin();
      isWeighed = false;
      store.set({ picked: food, grams: servingOf(food), isMissing: false });
      const picked = await wholeProduct(food);
      if (picked === food || !isNewest()) return;
      store.set({ picked, ...(!isWeighed && { grams: servingOf(picked) }) });
    },
    goBack() {
      picks.drop();
      store.set({ picked: null, isMissing: false });
    },
    weigh(grams: string) {
      isWeighed = true;
      store.set({ grams, isMissing: false });
    },
    typeKcal: (kcal: string) => store.set({ kcal, isMissing: false }),
    /** Returns the picked food with its weight, or null until both are there. */
    pickedMeal(): Meal | null {
      const { picked, grams } = store.get();
      const food = portionOf(picked, grams);
      store.set({ isMissing: !food });
      if (!picked || !food) return null;
      rememberFood(picked);
      return { name: `${picked.name} (${wholeNumber(typedNumber(grams))} g)`, ...food };
    },
    /** Returns a meal of which only the energy is known, or null until it has been typed. */
    bareMeal(): Meal | null {
      const { query, kcal } = store.get();
      // "1,200" and "1 200" mean thousands: nobody logs a single kcal.
      const energy = wholeNumber(typedNumber(ungrouped(kcal)));
      store.set({ isMissing: !(energy > 0) });
      return energy > 0
        ? { name: query.trim() || either('Meal', 'Repas'), kcal: energy, protein: 0, carbs: 0, fat: 0 }
        : null;
    },
  };
}

/** Many products have a serving of 0. */
const servingOf = ({ servingG = 0 }: FoodItem): string => String(wholeNumber(servingG) || 100);

export type MealSearch = ReturnType<typeof createMealSearch>;

/** Returns null without a food, or when the weight isn't a number above 0. */
export function portionOf(food: FoodItem | null, grams: string): FoodPortion | null {
  const weight = typedNumber(grams);
  return food && weight > 0 ? portion(food, weight) : null;
}
