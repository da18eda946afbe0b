/*
 * Shows which gear each sport in a fixed list falls back to, and lets the user change it. The card
 * and the dialog both read the gear and the defaults from the same shelf through `useStore`. A tap
 * on a sport in the card calls `open.chooseDefaults`, and the dialog for that sport writes each
 * change back with `shelf.setDefaults`. Neither component keeps a copy of the choice, so the shelf
 * is the one place where it lives.
 */
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { Icon } from '../../app/Icon.tsx';
import { Section } from '../../app/kit/Section.tsx';
import { t } from '../../app/texts/texts.ts';
import { useV3Theme, v3Radius, v3Type } from '../../app/theme.tsx';
import { useStore } from '../../base/store.ts';
import { colorForName } from '../sports/sportNames.ts';
import { CheckRow } from './CheckRow.tsx';
import { Dialog } from './Dialog.tsx';
import type { OpenDialog } from './gearDialogs.ts';
import type { GearShelf } from './gearShelf.ts';

/**
 * These strings are the keys into `defaults` as well as the text on screen, so rewording one also
 * changes which stored defaults are found.
 */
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

/** Which gear new activities of each sport are credited to. */
export function DefaultGearCard({ shelf, open }: { shelf: GearShelf; open: OpenDialog }) {
  const colors = useV3Theme();
  const { gear, defaults } = useStore(shelf);
  // The defaults hold ids. An id without an entry on the shelf yields an empty list, which
  // `flatMap` drops: for two ids of which one is known, one name comes back.
  const namesFor = (sport: string) =>
    (defaults.get(sport) ?? []).flatMap((id) => gear.find((entry) => entry.id === id)?.name ?? []);
  return (
    <Section title={t.gearDefaultFor}>
      <View style={styles.sports}>
        {SPORTS.map((sport) => {
          const names = namesFor(sport);
          return (
            <Pressable
              key={sport}
              role="button"
              onPress={() => open.chooseDefaults(sport)}
              style={({ pressed, hovered }) => [
                styles.sport,
                hovered && { backgroundColor: colors.cardNested },
                pressed && styles.pressed,
              ]}
            >
              <View style={[styles.dot, { backgroundColor: colorForName(sport) }]} />
              <Text style={[styles.text, { color: colors.text }]}>{sport}</Text>
              <Text
                style={[
                  styles.text,
                  styles.names,
                  { color: names.length ? colors.primary : colors.mutedText },
                ]}
              >
                {names.join(' · ') || t.gearNoDefault}
              </Text>
              <Icon name="chevronRight" size={16} color={colors.mutedText} />
            </Pressable>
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

/**
 * Each tick is stored at once, so "OK" has nothing left to save and merely closes. The other
 * button stores an empty list and leaves the dialog open.
 */
export function DefaultGearDialog({ sport, shelf, onClose }: DefaultGearDialogProps) {
  const { gear, defaults } = useStore(shelf);
  const chosen = defaults.get(sport) ?? [];
  // `setDefaults` takes the sport's whole list. With a and b chosen, toggling a stores b, and
  // toggling a again stores b, a.
  const toggle = (id: string) =>
    shelf.setDefaults(sport, chosen.includes(id) ? chosen.filter((other) => other !== id) : [...chosen, id]);
  return (
    <Dialog
      title={sport}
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

/**
 * The negative margin of the list cancels the padding of its rows.
 */
const styles = StyleSheet.create({
  sports: { marginTop: 6, marginHorizontal: -8 },
  sport: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    minHeight: 44,
    paddingHorizontal: 8,
    borderRadius: v3Radius.small,
  },
  pressed: { opacity: 0.7 },
  dot: { width: 10, height: 10, borderRadius: 5 },
  text: { fontSize: v3Type.bodyLarge },
  names: { flex: 1, textAlign: 'right', fontWeight: '600' },
});
