/** The foods that the stand-ins for both food databases know. Brands and barcodes are made up. */
export interface Food {
  /**
   * More than a label: FRENCH compares whole names, and products cut off a final ", raw" or ",
   * cooked". Check both when renaming a food.
   */
  name: string;
  /** Per 100 g. */
  kcal: number;
  /**
   * In grams per 100 g, like carbs and fat below.
   */
  protein: number;
  carbs: number;
  fat: number;
  /** A usual serving in grams. */
  serving: number;
}

/** One food a line: name, then kcal, protein, carbohydrates and fat per 100 g, and a serving. */
const TABLE = `
Apple, raw|52|0.3|14|0.2|150
Apricot, raw|48|1.4|11|0.4|35
Avocado, raw|160|2|8.5|14.7|100
Banana, raw|89|1.1|22.8|0.3|120
Blackberries, raw|43|1.4|9.6|0.5|80
Blueberries, raw|57|0.7|14.5|0.3|80
Cherries, sweet, raw|63|1.1|16|0.2|100
Clementine, raw|47|0.9|12|0.2|75
Dates, medjool|277|1.8|75|0.2|24
Figs, dried|249|3.3|63.9|0.9|40
Grapefruit, raw|42|0.8|10.7|0.1|200
Grapes, raw|69|0.7|18.1|0.2|100
Kiwi, raw|61|1.1|14.7|0.5|75
Lemon, raw|29|1.1|9.3|0.3|60
Mango, raw|60|0.8|15|0.4|150
Melon, raw|34|0.8|8.2|0.2|150
Orange, raw|47|0.9|11.8|0.1|150
Peach, raw|39|0.9|9.5|0.3|150
Pear, raw|57|0.4|15.2|0.1|170
Pineapple, raw|50|0.5|13.1|0.1|120
Plum, raw|46|0.7|11.4|0.3|65
Pomegranate, raw|83|1.7|18.7|1.2|90
Raisins|299|3.1|79.2|0.5|30
Raspberries, raw|52|1.2|11.9|0.7|80
Strawberries, raw|32|0.7|7.7|0.3|120
Watermelon, raw|30|0.6|7.6|0.2|200
Artichoke, cooked|53|2.9|12|0.3|120
Asparagus, cooked|22|2.4|4.1|0.2|120
Aubergine, cooked|35|0.8|8.7|0.2|120
Beetroot, cooked|44|1.7|10|0.2|100
Broccoli, cooked|35|2.4|7.2|0.4|120
Brussels sprouts, cooked|36|2.6|7.1|0.5|120
Cabbage, raw|25|1.3|5.8|0.1|80
Carrots, raw|41|0.9|9.6|0.2|80
Cauliflower, cooked|23|1.8|4.1|0.5|120
Celery, raw|16|0.7|3|0.2|60
Courgette, cooked|15|1.1|2.7|0.4|120
Cucumber, raw|15|0.7|3.6|0.1|80
Fennel, raw|31|1.2|7.3|0.2|100
Garlic, raw|149|6.4|33.1|0.5|4
Green beans, cooked|35|1.9|7.9|0.3|120
Kale, raw|35|2.9|4.4|1.5|50
Leek, cooked|31|0.8|7.6|0.2|100
Lettuce, raw|15|1.4|2.9|0.2|50
Mushrooms, raw|22|3.1|3.3|0.3|80
Olives, green|145|1|3.8|15.3|30
Onion, raw|40|1.1|9.3|0.1|60
Peas, cooked|84|5.4|15.6|0.2|100
Pepper, red, raw|31|1|6|0.3|100
Potatoes, boiled|87|1.9|20.1|0.1|200
Pumpkin, cooked|20|0.7|4.9|0.1|150
Spinach, cooked|23|3|3.8|0.3|120
Sweet potato, baked|90|2|20.7|0.2|180
Sweetcorn, cooked|96|3.4|21|1.5|80
Tomatoes, raw|18|0.9|3.9|0.2|100
Chickpeas, cooked|164|8.9|27.4|2.6|130
Kidney beans, cooked|127|8.7|22.8|0.5|130
Lentils, cooked|116|9|20.1|0.4|150
Soybeans, cooked|172|18.2|8.4|9|100
Tofu, firm|144|17.3|2.8|8.7|100
Barley, cooked|123|2.3|28.2|0.4|180
Bulgur, cooked|83|3.1|18.6|0.2|180
Couscous, cooked|112|3.8|23.2|0.2|180
Oat flakes|379|13.2|67.7|6.5|50
Pasta, cooked|158|5.8|30.9|0.9|220
Pasta, whole wheat, cooked|149|6|30.1|1.7|220
Polenta, cooked|70|1.5|15|0.4|200
Quinoa, cooked|120|4.4|21.3|1.9|180
Rice, brown, cooked|123|2.7|25.6|1|180
Rice, white, cooked|130|2.7|28.2|0.3|180
Rice noodles, cooked|108|1.8|24|0.2|180
Baguette|270|9|56|1.4|80
Bagel|257|10.5|50.9|1.6|90
Bread, rye|259|8.5|48.3|3.3|40
Bread, white|266|8.9|49.4|3.3|40
Bread, whole wheat|247|13|41.3|3.4|40
Brioche|372|8|48|16|50
Croissant|406|8.2|45.8|21|60
Crispbread|366|7.9|82.2|1.3|20
Muesli|366|10|66|6|50
Pancakes|227|6.4|28.3|9.7|120
Pizza, cheese|266|11.4|33.3|9.7|300
Tortilla, wheat|312|8.2|51|8|60
Waffle|291|7.9|32.9|14.1|75
Butter|717|0.9|0.1|81.1|10
Buttermilk|40|3.3|4.8|0.9|200
Cheese, brie|334|20.8|0.5|27.7|30
Cheese, cheddar|403|24.9|1.3|33.1|30
Cheese, emmental|382|28.4|1.4|29.5|30
Cheese, feta|264|14.2|4.1|21.3|40
Cheese, goat|364|21.6|0.1|29.8|30
Cheese, gouda|356|24.9|2.2|27.4|30
Cheese, mozzarella|280|27.5|3.1|17.1|60
Cheese, parmesan|392|35.8|3.2|25.8|15
Cottage cheese|98|11.1|3.4|4.3|100
Cream|340|2.8|2.7|36.1|20
Fromage blanc|74|7.3|3.6|3.2|100
Kefir|41|3.8|4.5|0.9|200
Milk, semi-skimmed|47|3.4|4.8|1.6|200
Milk, whole|61|3.2|4.8|3.3|200
Quark, low fat|67|12|4|0.2|150
Ricotta|174|11.3|3|13|60
Skyr, plain|63|11|4|0.2|150
Yoghurt, Greek|97|9|3.9|5|150
Yoghurt, plain|61|3.5|4.7|3.3|125
Egg, boiled|155|12.6|1.1|10.6|50
Egg, fried|196|13.6|0.8|14.8|50
Omelette|154|10.6|0.6|11.7|120
Bacon, fried|541|37|1.4|41.8|20
Beef, minced, cooked|250|26|0|15|120
Beef, steak, grilled|217|26.1|0|11.8|150
Chicken breast, roasted|165|31|0|3.6|150
Chicken thigh, roasted|209|26|0|10.9|120
Duck breast, roasted|201|23.5|0|11.2|150
Ham, cooked|145|21|1.5|5.5|45
Lamb, roasted|258|25.6|0|16.5|120
Pork chop, grilled|231|25.7|0|13.9|150
Salami|407|22.6|1.6|33.7|25
Sausage, grilled|301|18.5|1.6|24.5|100
Turkey breast, roasted|135|30|0|0.7|120
Anchovies, in oil|210|28.9|0|9.7|15
Cod, baked|105|22.8|0|0.9|150
Herring, pickled|262|14.2|9.6|18|60
Mackerel, smoked|305|19|0|25|80
Mussels, cooked|172|23.8|7.4|4.5|120
Prawns, cooked|99|24|0.2|0.3|100
Salmon, baked|206|22.1|0|12.4|150
Sardines, in oil|208|24.6|0|11.5|90
Trout, baked|190|26.6|0|8.5|150
Tuna, in water|116|25.5|0|0.8|100
Almonds|579|21.2|21.6|49.9|30
Cashews|553|18.2|30.2|43.9|30
Hazelnuts|628|15|16.7|60.8|30
Peanut butter|588|25|20|50|20
Peanuts, roasted|585|23.7|21.5|49.7|30
Pistachios|560|20.2|27.2|45.3|30
Sunflower seeds|584|20.8|20|51.5|20
Walnuts|654|15.2|13.7|65.2|30
Chocolate, dark|598|7.8|45.9|42.6|20
Chocolate, milk|535|7.7|59.4|29.7|20
Cereal bar|390|6|66|11|25
Honey|304|0.3|82.4|0|20
Ice cream, vanilla|207|3.5|23.6|11|70
Jam, strawberry|250|0.4|63|0.1|20
Maple syrup|260|0|67|0.1|20
Rice pudding|118|3.3|18.4|3|150
Shortbread|502|6.1|64.5|24.1|25
Sugar|387|0|100|0|5
Apple pie|237|1.9|34|11|125
Cheesecake|321|5.5|25.5|22.5|110
Energy gel|260|0|65|0|40
Sports drink|26|0|6.4|0|500
Apple juice|46|0.1|11.3|0.1|200
Beer|43|0.5|3.6|0|330
Cola|42|0|10.6|0|330
Orange juice|45|0.7|10.4|0.2|200
Soy drink|43|2.6|4.9|1.5|200
Wine, red|85|0.1|2.6|0|125
Crisps, salted|536|7|53|34.6|30
Falafel|333|13.3|31.8|17.8|100
French fries|312|3.4|41.4|14.7|150
Hummus|166|7.9|14.3|9.6|50
Lasagne|135|8|13|5.7|350
Lentil soup|56|3.4|8.6|0.9|300
Mayonnaise|680|1|0.6|74.9|15
Mustard|66|4.4|5.8|4|5
Olive oil|884|0|0|100|10
Pesto|418|5|6|42|30
Pumpkin soup|34|0.8|5.6|1|300
Quiche lorraine|311|10|20|21|150
Ratatouille|53|1.1|5.4|2.7|250
Sushi roll|143|5|28|1|180
Tomato sauce|50|1.4|7.5|1.5|100
Vegetable soup|32|1|5.6|0.6|300
`;

/**
 * Without trim, the line breaks at both ends of the table would become two foods with empty names.
 * The place of a line matters too: ids and barcodes are made from it, so a food inserted in the
 * middle changes those of all the foods after it, while one added at the end changes none.
 */
export const foods: readonly Food[] = TABLE.trim()
  .split('\n')
  .map((line) => {
    // Names contain commas, as in "Pepper, red, raw", which is why the cells are separated by
    // bars.
    const [name = '', ...figures] = line.split('|');
    // The order must match the columns of the table. The zeros stand in for missing cells only: a
    // cell that isn't a number becomes NaN and stays so.
    const [kcal = 0, protein = 0, carbs = 0, fat = 0, serving = 0] = figures.map(Number);
    return { name, kcal, protein, carbs, fat, serving };
  });

/**
 * A food as sold in a package. The nutrients and the serving are copied unchanged, so both makers'
 * versions of a food differ only in brand and code.
 */
export interface Product extends Food {
  /**
   * Thirteen digits, kept as text: 20, then 0 or 1 for the maker, nine digits for the food's place
   * in the table, and the check digit. The maker's digit keeps the two versions of a food apart.
   */
  code: string;
  /**
   * Products of the same maker share one array from BRANDS, so changing it in one product would
   * change it in the others.
   */
  brands: string[];
  /** The language of the name on the package. */
  language: 'en' | 'fr';
}

/**
 * Anchored at both ends, so only these exact names count as French. They are missing from
 * plainFoods but remain in products, marked "fr". A new French food has to be added here as well
 * as to the table.
 */
const FRENCH = /^(Baguette|Brioche|Fromage blanc|Quiche lorraine|Ratatouille)$/;

/**
 * Each food takes two neighbouring entries, starting one further for each line: the first food
 * gets Moulin Vert and Northfield, the third Casa Luna and, going round, Moulin Vert. There must
 * be at least two entries, or both versions would have the same maker.
 */
const BRANDS = [['Moulin Vert'], ['Northfield', 'Northfield Organic'], ['Casa Luna']];

/** The foods with an English name. */
export const plainFoods = foods.filter(({ name }) => !FRENCH.test(name));

/** Every food from two makers. */
export const products: readonly Product[] = foods.flatMap((food, at) =>
  [0, 1].map((copy) => ({
    ...food,
    name: food.name.replace(/, (raw|cooked)$/, ''),
    brands: BRANDS[(at + copy) % BRANDS.length]!,
    language: FRENCH.test(food.name) ? ('fr' as const) : ('en' as const),
    code: withCheckDigit(`20${String(copy)}${String(at).padStart(9, '0')}`),
  })),
);

/**
 * Adds the last digit of an EAN-13 barcode, so that the codes pass the usual check. Expects the
 * twelve digits before it.
 */
function withCheckDigit(digits: string): string {
  // Counted from 0, digits at even places weigh 1 and those at odd places 3. For 200000000003 the
  // sum is 2 + 3 × 3 = 11, so the check digit is 9. With another number of digits the weights
  // would fall on the wrong places.
  const sum = [...digits].reduce((sum, digit, at) => sum + Number(digit) * (at % 2 ? 3 : 1), 0);
  // The outer remainder matters when the sum ends in 0: 10 - 0 would add two digits, and it makes
  // them a single 0.
  return digits + String((10 - (sum % 10)) % 10);
}

/** The foods whose names or brands have, for each word of the query, a word that starts with it. */
export function found<T extends Food & { brands?: string[] }>(
  all: readonly T[],
  query: string,
  most: number,
): T[] {
  // Spaces at the ends of the query would leave empty words, which are removed. An empty query has
  // no words left, so every food matches and the first ones are returned.
  const words = query.toLowerCase().split(/\s+/).filter(Boolean);
  // The space put before both the text and the word ties a match to the start of a word, even for
  // the first word of the name. "whe" finds "Bread, whole wheat", but "heat" doesn't. Plain foods
  // have no brands, so only their names count.
  const has = ({ name, brands = [] }: T, word: string) =>
    ` ${name} ${brands.join(' ')}`.toLowerCase().includes(` ${word}`);
  // Hits keep the order of the table and aren't ranked: "apple" with a limit of 2 gives "Apple,
  // raw" and "Apple pie" from the plain foods, and leaves out "Apple juice". A limit of 0 or NaN
  // gives an empty list.
  return all.filter((food) => words.every((word) => has(food, word))).slice(0, most);
}
