/*
 * Shows the sheet in which a meal is put together and handed to its owner. One search store holds
 * the query, the foods found, the picked food, its weight and the bare calories. The views read
 * that store and call its methods, and the sheet switches from the search to the weight as soon as
 * a food is picked. Both ways end in the same `log` step, which logs and closes only if there is a
 * meal.
 */
import { useEffect, useRef, useState } from 'react';
import { ScrollView, type TextInput, View } from 'react-native';
import { BusyLine } from '../../app/kit/BusyLine.tsx';
import { Button } from '../../app/kit/Button.tsx';
import { FieldRow } from '../../app/kit/FieldRow.tsx';
import { ListRow } from '../../app/kit/ListRow.tsx';
import { Row } from '../../app/kit/layout.tsx';
import { Problem } from '../../app/kit/Problem.tsx';
import { TitledSheet } from '../../app/kit/TitledSheet.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { written } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import { useStore } from '../../base/store.ts';
import { databasesFor } from './foodSearch.ts';
import { GlimraBarcodeScanner } from './GlimraBarcodeScanner.tsx';
import {
  createMealSearch,
  isQuery,
  type Meal,
  type MealSearch,
  type MealSearchState,
  portionOf,
} from './mealSearch.ts';

interface GlimraMealModalProps {
  visible: boolean;
  /** Whether a fast is running, which the meal will end. */
  fasting: boolean;
  /**
   * Also called right after `onLog`, so the owner needn't close the sheet when it logs the meal.
   */
  onClose(): void;
  onLog(meal: Meal): void;
}

/** Logs a meal by the name of a food, by its barcode, or by its calories alone. */
export function GlimraMealModal({ visible, fasting, onClose, onLog }: GlimraMealModalProps) {
  // The store is made once for each mounted modal, so it outlives closing and reopening the sheet.
  const [search] = useState(createMealSearch);
  const picked = useStore(search, (state) => state.picked);
  const title = picked?.name ?? either('Log a meal', 'Noter un repas');
  // Runs when the sheet turns visible. Closing it tells the store nothing.
  useEffect(() => {
    if (visible) search.open();
  }, [visible, search]);
  const log = (meal: Meal | null) => {
    // Null means that the calories or the weight are missing. The sheet then stays open, so that
    // the view can show what to enter.
    if (!meal) return;
    onLog(meal);
    onClose();
  };
  return (
    <TitledSheet visible={visible} title={title} onClose={onClose}>
      {picked ? (
        <PickedFood search={search} fasting={fasting} onLog={log} />
      ) : (
        <FoodSearch search={search} onLog={log} />
      )}
      <Words as="small" tone="muted">
        {either(
          'Food data: Open Food Facts contributors (ODbL) and USDA FoodData Central.',
          'Données : contributeurs d’Open Food Facts (ODbL) et USDA FoodData Central.',
        )}
      </Words>
    </TitledSheet>
  );
}

interface ViewProps {
  /**
   * The views hand over `type`, `typeKcal`, `weigh` and `goBack` as bare functions, so these must
   * work without `this`.
   */
  search: MealSearch;
  /**
   * Takes null because the views pass on the store's answer unchecked; the modal sorts it out.
   */
  onLog(meal: Meal | null): void;
}

function FoodSearch({ search, onLog }: ViewProps) {
  const state = useStore(search);
  const { query, asked, foods, isSearching, silent, isBusy, kcal, isMissing } = state;
  const [isScanning, setScanning] = useState(false);
  const field = useRef<TextInput>(null);
  // The sheet takes the focus when it opens, so the field has to take it back.
  useEffect(() => field.current?.focus(), []);
  // True while the field holds a usable query that differs from the one last asked. Once that
  // query is asked, the button can go back to scanning.
  const isTyped = isQuery(query) && query !== asked;
  // The outcome belongs to the last query asked, so it is hidden as soon as another one is typed
  // and while answers are still coming in.
  const outcome = asked && !isTyped && !isSearching ? outcomeText(state) : '';
  // Names the databases once something was asked, and otherwise says that the foods are recent
  // ones. The single space keeps a text in the line when there is neither.
  const source = asked ? databasesFor(asked).join(' · ') : foods.length ? either('Recent', 'Récents') : ' ';
  // The one button has three roles. It searches when there is a new query, or when the last one is
  // worth repeating because a database was silent or busy. Otherwise it opens the scanner, and
  // while that is open it stops it, whatever the field holds.
  return (
    <>
      <Row wrap={false}>
        <View style={{ flex: 1 }}>
          <FieldRow
            ref={field}
            value={query}
            onChangeText={search.type}
            returnKeyType="search"
            submitBehavior="submit"
            onSubmitEditing={() => search.search()}
            placeholder={either('Food or barcode', 'Aliment ou code-barres')}
            autoCorrect={false}
          />
        </View>
        {(isTyped || (asked && (silent.length > 0 || isBusy))) && !isScanning ? (
          <Button label={either('Search', 'Rechercher')} grow={false} onPress={() => search.search()} />
        ) : (
          <Button
            label={isScanning ? either('Stop', 'Arrêter') : either('Scan', 'Scanner')}
            icon="camera"
            grow={false}
            onPress={() => setScanning(!isScanning)}
          />
        )}
      </Row>
      {isScanning && (
        <GlimraBarcodeScanner
          onCode={(code) => {
            // The scanner goes away first. The code is passed along because nobody typed it:
            // without an argument, the search takes the text of the field.
            setScanning(false);
            search.search(code);
          }}
        />
      )}
      <Words as="small" tone="muted">
        {source}
      </Words>
      <ScrollView style={{ maxHeight: 320 }} keyboardShouldPersistTaps="handled">
        <FoodList search={search} />
        {outcome && (
          <Words tone="muted" live>
            {outcome}
          </Words>
        )}
      </ScrollView>
      <Row wrap={false}>
        <View style={{ flex: 1 }}>
          <FieldRow
            value={kcal}
            onChangeText={search.typeKcal}
            placeholder={either('Calories only', 'Calories seules')}
            inputMode="numeric"
            unit="kcal"
          />
        </View>
        <Button label={either('Log', 'Noter')} grow={false} onPress={() => onLog(search.bareMeal())} />
      </Row>
      {isMissing && <Problem text={either('Enter the calories first.', 'Saisissez d’abord les calories.')} />}
    </>
  );
}

/** Returns "" when all databases answered and something was found. */
function outcomeText({ asked, foods, silent, isBusy }: MealSearchState): string {
  // Being busy comes before the other outcomes, so neither “nothing found” nor a silent database
  // is reported along with it.
  if (isBusy) {
    return either(
      'That was a lot of searches at once. Wait a minute, then search again for more.',
      'Cela fait beaucoup de recherches à la fois. Attendez une minute, puis relancez la recherche pour en voir plus.',
    );
  }
  const nothing = foods.length ? '' : either('Nothing found.', 'Rien trouvé.');
  if (!silent.length) return nothing;
  const names = silent.join(either(' and ', ' et '));
  // When all the databases asked are silent, “Nothing found” would be a claim that nobody checked,
  // so it is left out and the calories are offered instead.
  if (silent.length === databasesFor(asked).length) {
    return either(
      `${names} can’t be reached. You can log just the calories below.`,
      `Impossible de joindre ${names}. Vous pouvez noter uniquement les calories ci-dessous.`,
    );
  }
  const more = either(
    `${names} can’t be reached, so some foods may be missing.`,
    `${names} est injoignable : il manque peut-être des aliments.`,
  );
  // If some foods were found, the first part is empty, and the trim removes the space that it
  // leaves behind.
  return `${nothing} ${more}`.trim();
}

function FoodList({ search }: { search: MealSearch }) {
  // The foods stay on the list while the search is running, with the busy line below them. What
  // one database found can thus be picked before the other one answers.
  const { foods, isSearching } = useStore(search);
  return (
    <>
      {foods.map((food, i) => (
        <ListRow
          key={i}
          title={food.name}
          lines={2}
          detail={food.brand}
          value={`${written(food.kcal100)} kcal/100 g`}
          isSet={false}
          onPress={() => search.pick(food)}
        />
      ))}
      {isSearching && <BusyLine text={either('Searching…', 'Recherche…')} />}
    </>
  );
}

function PickedFood({ search, fasting, onLog }: ViewProps & { fasting: boolean }) {
  const { picked, grams, isMissing } = useStore(search);
  // The portion is worked out anew at each change of the weight. Without one, the line with the
  // calories and nutrients is left out.
  const portion = portionOf(picked, grams);
  // The store's `picked` can be null, so this check is what lets the lines below read the food.
  if (!picked) return null;
  const brand = picked.brand ? `${picked.brand} · ` : '';
  // The problem shows after an attempt to log without a usable weight, such as 0, and goes away
  // when a weight is typed. The warning about the fast doesn't hold up the logging.
  return (
    <>
      <Words tone="muted">
        {brand +
          either(`${written(picked.kcal100)} kcal per 100 g`, `${written(picked.kcal100)} kcal pour 100 g`)}
      </Words>
      <FieldRow
        value={grams}
        onChangeText={search.weigh}
        accessibilityLabel={either('Weight', 'Poids')}
        inputMode="decimal"
        selectTextOnFocus
        unit="g"
      />
      {portion && (
        <Words as="figure">
          {`${written(portion.kcal)} kcal`}
          <Words tone="muted">
            {either(
              `  ·  P ${portion.protein} g · C ${portion.carbs} g · F ${portion.fat} g`,
              `  ·  P ${portion.protein} g · G ${portion.carbs} g · L ${portion.fat} g`,
            )}
          </Words>
        </Words>
      )}
      {isMissing && (
        <Problem
          text={either('Enter the weight in grams first.', 'Saisissez d’abord le poids en grammes.')}
        />
      )}
      {fasting && (
        <Words tone="warning">
          {either('Logging this ends your fast.', 'Ce repas met fin à votre jeûne.')}
        </Words>
      )}
      <Row>
        <Button label={either('Back', 'Retour')} variant="outline" onPress={search.goBack} />
        <Button label={either('Log meal', 'Noter le repas')} onPress={() => onLog(search.pickedMeal())} />
      </Row>
    </>
  );
}
