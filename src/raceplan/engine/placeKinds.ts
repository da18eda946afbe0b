/** What a place in the route service's export offers on a long ride. */
export type PlaceCategory = 'water' | 'food' | 'cemetery' | 'bike' | 'shelter' | 'safety' | 'other';

/**
 * Turns lists of a value followed by its names into a map from name to value. A name that is in
 * two lists gets the value of the later one.
 */
const lookUp = <Value>(lists: readonly (readonly [Value, ...string[]])[]) =>
  new Map(lists.flatMap(([value, ...names]) => names.map((name) => [name, value] as const)));

const BY_SUBTYPE = lookUp<PlaceCategory>([
  ['water', 'water'],
  ['food', 'food', 'coffee', 'bar', 'gas', 'convenience_store'],
  ['shelter', 'lodging', 'camping'],
  ['bike', 'bike_shop'],
  ['safety', 'restroom', 'shower', 'hospital', 'first_aid', 'atm'],
]);

/**
 * Consulted only when `BY_SUBTYPE` has no entry. Unlike kinds, symbols are matched with their
 * capitals.
 */
const BY_SYMBOL = lookUp<PlaceCategory>([
  ['water', 'Drinking Water'],
  ['food', 'Restaurant', 'Gas Station', 'Convenience Store'],
  ['shelter', 'Lodging', 'Campground'],
  ['safety', 'Restroom'],
  ['bike', 'Car Repair'],
]);

/** For places whose subtype says nothing, the kind decides. */
const BY_KIND: readonly [RegExp, PlaceCategory][] = [
  [/^(?:alpine|wilderness) hut/, 'shelter'],
  [/^motorway service/, 'food'],
  [/repair station|^compressed air/, 'bike'],
  [/^(?:first aid|emergency phone|emergency ward|lifeguard|mountain rescue)/, 'safety'],
];

/**
 * Beginnings of words, so that "supermerc" covers both "supermercado" and "supermercato".
 */
const GROCER = /^(?:supermarket|supermarch|supermerc|supermarkt|supermärkt|grocer)/;

/**
 * Looks for the two parts separately, so "non-potable" and "non potable" both match.
 */
const isUndrinkable = (kind: string) => kind.includes('non') && kind.includes('potable');

/** Expects the kind in lower case. */
export function categoryOf(subtype: string, kind: string, symbol: string): PlaceCategory {
  // Shops end here, so a symbol can't turn one that isn't a grocer into food.
  if (subtype === 'shopping') return GROCER.test(kind) ? 'food' : 'other';
  if (subtype === 'generic') return BY_KIND.find(([called]) => called.test(kind))?.[1] ?? 'other';
  // This has to precede the lookup, which would class every place with this subtype as water.
  if (subtype === 'water' && isUndrinkable(kind)) return 'other';
  // An unlisted subtype with the symbol "Gas Station" becomes food.
  return BY_SUBTYPE.get(subtype) ?? BY_SYMBOL.get(symbol) ?? 'other';
}

/**
 * Groups are independent of the categories above: a convenience store is food there, but belongs
 * to "Shopping" here.
 */
const GROUPS = lookUp([
  ['Water', 'water'],
  ['Food & Drink', 'food', 'coffee', 'bar', 'gas'],
  ['Accommodation', 'lodging', 'camping'],
  ['Transport', 'transit', 'parking', 'caution'],
  ['Cycling', 'bike_parking', 'bikeshare', 'bike_shop'],
  ['Emergency', 'hospital', 'first_aid'],
  ['Services', 'atm'],
  ['Shopping', 'shopping', 'convenience_store'],
  ['Amenities', 'restroom', 'shower', 'rest_stop'],
  ['Recreation', 'viewpoint', 'park', 'swimming'],
]);

export const groupOf = (subtype: string): string => GROUPS.get(subtype) ?? 'Other';

/**
 * These subtypes are enough on their own, whereas water and food also depend on the kind.
 */
const ON_A_BIKE = [
  'gas',
  'coffee',
  'restroom',
  'bike_parking',
  'bike_shop',
  'bikeshare',
  'convenience_store',
];

/** Expects the kind in lower case. */
export function isForCyclists(subtype: string, kind: string): boolean {
  // Water counts unless its kind marks it as undrinkable or mentions a refill.
  if (subtype === 'water') return !isUndrinkable(kind) && !kind.includes('refill');
  // Other food, such as a kind starting with "fast food", is left out.
  if (subtype === 'food') return kind.startsWith('restaurant');
  return ON_A_BIKE.includes(subtype);
}
