import { View } from 'react-native';
import { ListRow } from '../../app/kit/ListRow.tsx';
import { TitledSheet } from '../../app/kit/TitledSheet.tsx';
import { either } from '../../base/language.ts';
import type { GlimraLogAction } from './glimraLog.ts';

const drink = (name: string, kcal: number, caffeineMg: number, kind: 'coffee' | 'tea' | 'milky coffee') => ({
  name,
  kcal,
  caffeineMg,
  isCoffee: kind !== 'tea',
  breaksFast: kind === 'milky coffee',
});

export const ESPRESSO = drink('Espresso', 3, 63, 'coffee');

const DRINKS = [
  ESPRESSO,
  drink(either('Black coffee', 'Café noir'), 2, 95, 'coffee'),
  drink('Americano', 3, 95, 'coffee'),
  drink(either('Green tea', 'Thé vert'), 2, 28, 'tea'),
  drink(either('Black tea', 'Thé noir'), 2, 47, 'tea'),
  drink(either('Coffee with milk', 'Café au lait'), 20, 95, 'milky coffee'),
  drink('Latte', 120, 128, 'milky coffee'),
  drink('Cappuccino', 80, 128, 'milky coffee'),
];

const WATERS = [
  { name: either('Glass', 'Verre'), volumeMl: 250 },
  { name: either('Bottle', 'Bouteille'), volumeMl: 500 },
  { name: either('Large bottle', 'Grande bouteille'), volumeMl: 750 },
  { name: either('Sparkling water', 'Eau pétillante'), volumeMl: 250 },
];

interface AddSheetProps {
  onClose(): void;
  onLog(action: GlimraLogAction): void;
}

export const DrinkSheet = (props: AddSheetProps) => (
  <ChoiceSheet
    {...props}
    title={either('Add a drink', 'Ajouter une boisson')}
    choices={DRINKS.map((drink) => ({
      name: drink.name,
      detail:
        either(
          `${drink.kcal} kcal · ${drink.caffeineMg} mg of caffeine`,
          `${drink.kcal} kcal · ${drink.caffeineMg} mg de caféine`,
        ) + (drink.breaksFast ? either(' · ends a fast', ' · rompt le jeûne') : ''),
      isWarning: drink.breaksFast,
      action: { type: 'drink', ...drink },
    }))}
  />
);

export const WaterSheet = (props: AddSheetProps) => (
  <ChoiceSheet
    {...props}
    title={either('Add water', 'Ajouter de l’eau')}
    choices={WATERS.map(({ name, volumeMl }) => ({
      name,
      detail: `${volumeMl} ml`,
      action: { type: 'water', volumeMl },
    }))}
  />
);

interface ChoiceSheetProps extends AddSheetProps {
  title: string;
  choices: readonly { name: string; detail: string; isWarning?: boolean; action: GlimraLogAction }[];
}

const ChoiceSheet = ({ title, choices, onClose, onLog }: ChoiceSheetProps) => (
  <TitledSheet title={title} onClose={onClose}>
    <View>
      {choices.map(({ name, detail, isWarning, action }) => (
        <ListRow
          key={name}
          title={name}
          detail={detail}
          tone={isWarning ? 'warning' : undefined}
          isLink={false}
          onPress={() => {
            onClose();
            onLog(action);
          }}
        />
      ))}
    </View>
  </TitledSheet>
);
