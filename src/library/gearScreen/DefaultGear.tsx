/*
 * Lets the user see and change which gear is credited with new activities, sport by sport. The
 * card lists a fixed set of sports and opens the dialog for the one that is pressed. The dialog
 * stores each tap through the shelf straight away. Both read the shelf with useStore, so a choice
 * made in the dialog also shows on the card behind it.
 */
import { View } from 'react-native';
import { CheckRow } from '../../app/kit/CheckRow.tsx';
import { Dialog } from '../../app/kit/Dialog.tsx';
import { ListRow } from '../../app/kit/ListRow.tsx';
import { Section } from '../../app/kit/Section.tsx';
import { sportTitle } from '../../app/texts/sportTitles.ts';
import { t } from '../../app/texts/texts.ts';
import { either } from '../../base/language.ts';
import { useStore } from '../../base/store.ts';
import { colorForName } from '../sports/sportNames.ts';
import type { OpenDialog } from './gearDialogs.ts';
import type { GearShelf } from './gearShelf.ts';

const SPORTS = [
  'Windsurfing',
  'Cycling',
  'Mountain biking',
  'Running',
  'Trail running',
  'Walking',
  'Hiking',
  'Orienteering',
];

/** The gear that new activities of each sport are credited to. */
export function DefaultGearCard({ shelf, open }: { shelf: GearShelf; open: OpenDialog }) {
  const { gear, defaults } = useStore(shelf);
  // Turns the stored ids into names. An id whose gear is missing or retired gives an empty array,
  // which flatMap drops: with defaults [a, b] and b retired, only the name of a is left.
  const namesFor = (sport: string) =>
    (defaults.get(sport) ?? []).flatMap(
      (id) => gear.find((entry) => entry.id === id && !entry.retired)?.name ?? [],
    );
  return (
    <Section
      title={t.gearDefaultFor}
      description={either(
        'Applies to new activities. For earlier ones, choose the gear on their page.',
        'S’applique aux nouvelles activités. Pour les autres, choisissez le matériel sur leur page.',
      )}
    >
      <View>
        {SPORTS.map((sport) => {
          const names = namesFor(sport);
          return (
            <ListRow
              key={sport}
              dot={colorForName(sport)}
              title={sportTitle(sport)}
              value={names.join(' · ') || t.gearNoDefault}
              isSet={names.length > 0}
              onPress={() => open.chooseDefaults(sport)}
            />
          );
        })}
      </View>
    </Section>
  );
}

interface DefaultGearDialogProps {
  sport: string;
  shelf: GearShelf;
  onClose(): void;
}

export function DefaultGearDialog({ sport, shelf, onClose }: DefaultGearDialogProps) {
  const { gear, defaults } = useStore(shelf);
  const chosen = defaults.get(sport) ?? [];
  // Builds the sport's whole list, because setDefaults replaces it. Order is kept and a new id
  // goes last: with [a, b], tapping a stores [b], and tapping it again stores [b, a].
  const toggle = (id: string) =>
    shelf.setDefaults(sport, chosen.includes(id) ? chosen.filter((other) => other !== id) : [...chosen, id]);
  // OK and closing do the same, since there is nothing left to store by then.
  return (
    <Dialog
      title={sportTitle(sport)}
      onClose={onClose}
      onOk={onClose}
      other={{ label: t.gearNoDefault, onPress: () => shelf.setDefaults(sport, []) }}
    >
      <View>
        {gear
          .filter(({ parentId, retired }) => !parentId && !retired)
          .map(({ id, name }) => (
            <CheckRow key={id} label={name} checked={chosen.includes(id)} onPress={() => toggle(id)} />
          ))}
      </View>
    </Dialog>
  );
}
