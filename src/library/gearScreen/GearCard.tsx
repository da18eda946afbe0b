/*
 * Draws one piece of gear as a card, from its name and distance down to its reminders, its parts
 * and a row of actions. It keeps no state of its own. A press either opens a dialog through the
 * opener or changes the shelf directly, and the result comes back as new props from the parent,
 * which reads the shelf.
 */
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { Card } from '../../app/kit/Card.tsx';
import { IconButton } from '../../app/kit/IconButton.tsx';
import { TextLink } from '../../app/kit/TextLink.tsx';
import { t } from '../../app/texts/texts.ts';
import { textSize, useColors } from '../../app/theme.tsx';
import { written } from '../../base/figures.ts';
import { either, labelled } from '../../base/language.ts';
import type { GearEntry } from '../gear/gearEntries.ts';
import { wholeKm } from '../gear/gearTexts.ts';
import { askToDelete, type OpenDialog } from './gearDialogs.ts';
import type { GearShelf } from './gearShelf.ts';
import { ReminderRow } from './ReminderRow.tsx';

interface GearCardProps {
  gear: GearEntry;
  /**
   * The caller picks these by parentId. A part is drawn without any parts of its own.
   */
  parts: readonly GearEntry[];
  shelf: GearShelf;
  open: OpenDialog;
}

export function GearCard({ gear, parts, shelf, open }: GearCardProps) {
  // Retired gear is only dimmed. Its actions still work, so that it can be brought back. For other
  // gear the style is false, which React Native ignores.
  return (
    <View role="group" aria-label={gear.name} style={gear.retired && styles.retired}>
      <Card>
        <Head gear={gear} shelf={shelf} open={open} />
        {gear.reminders.map((reminder) => (
          <ReminderRow key={reminder.id} owner={gear} reminder={reminder} shelf={shelf} />
        ))}
        {parts.map((part) => (
          <Part key={part.id} part={part} shelf={shelf} open={open} />
        ))}
        <Actions gear={gear} shelf={shelf} open={open} />
      </Card>
    </View>
  );
}

type RowProps = Omit<GearCardProps, 'parts'>;

function Head({ gear, shelf, open }: RowProps) {
  const colors = useColors();
  const { name, isPrimary, retired, total } = gear;
  // Each mark is either its text or false, and the filter drops the false ones. Gear that is both
  // primary and retired shows both marks after its name. The filter doesn't narrow the type, so
  // the key below goes through String.
  const marks = [isPrimary && t.gearPrimaryShort, retired && t.gearRetired].filter(Boolean);
  // The main figure is the full total, starting distance included: 2500 km set by hand and 2000 km
  // ridden make 4500 km. The smaller figure tells how much of that was tracked here, and it is
  // left out when that is zero. The name and the figures form one button that renames the gear,
  // while the check button beside it makes the gear primary.
  return (
    <View style={styles.head}>
      <Pressable role="button" onPress={() => open.rename(gear)} style={styles.name}>
        <Text style={[styles.title, { color: colors.text }]}>
          {name}
          {marks.map((mark) => (
            <Text key={String(mark)} style={[styles.mark, { color: colors.mutedText }]}>
              {` · ${mark}`}
            </Text>
          ))}
        </Text>
        <Text style={[styles.total, { color: colors.text }]}>
          {wholeKm(total.distanceM)}
          {total.addedM > 0 && (
            <Text style={[styles.added, { color: colors.primaryInk }]}>
              {`  ${t.gearTrackedHere(written(total.addedM / 1000), total.addedCount)}`}
            </Text>
          )}
        </Text>
      </Pressable>
      <IconButton
        icon="check"
        label={labelled(t.gearPrimaryShort, name)}
        pressed={isPrimary}
        onPress={() => shelf.makePrimary(gear)}
      />
    </View>
  );
}

/**
 * A part offers less than whole gear does: it can be renamed, given a reminder or deleted. A card
 * may hold several parts with the same buttons, so each label for screen readers also has the
 * part's name. The shelf's remove can be passed on as a bare function because it doesn't use this.
 */
function Part({ part, shelf, open }: Omit<RowProps, 'gear'> & { part: GearEntry }) {
  const colors = useColors();
  return (
    <View role="group" aria-label={part.name} style={[styles.part, { borderColor: colors.border }]}>
      <View style={styles.partLine}>
        <Pressable role="button" onPress={() => open.rename(part)} style={styles.partName}>
          <Text style={[styles.partText, { color: colors.text }]}>{`• ${part.name}`}</Text>
        </Pressable>
        <TextLink
          label={t.gearAddReminder}
          color={colors.mutedText}
          accessibilityLabel={labelled(t.gearAddReminder, part.name)}
          onPress={() => open.addReminder(part)}
        />
        <IconButton
          icon="delete"
          label={labelled(t.gearDelete, part.name)}
          onPress={() => askToDelete(part, t.gearDelete, shelf.remove)}
        />
      </View>
      {part.reminders.map((reminder) => (
        <ReminderRow key={reminder.id} owner={part} reminder={reminder} shelf={shelf} />
      ))}
    </View>
  );
}

/**
 * One link both retires gear and brings it back, by storing the opposite of the present flag.
 * Deleting asks first; retiring doesn't, as the same link undoes it.
 */
function Actions({ gear, shelf, open }: RowProps) {
  const colors = useColors();
  return (
    <View style={[styles.actions, { borderColor: colors.border }]}>
      <TextLink
        label={either('Set km', 'Saisir les km')}
        color={colors.text}
        onPress={() => open.setStartingKm(gear)}
      />
      <TextLink label={`＋ ${t.gearAddPart}`} color={colors.text} onPress={() => open.addPart(gear)} />
      <TextLink
        label={`＋ ${t.gearAddReminder}`}
        color={colors.text}
        onPress={() => open.addReminder(gear)}
      />
      <View style={styles.leaving}>
        <TextLink
          label={gear.retired ? t.gearUnretire : t.gearRetire}
          color={colors.text}
          onPress={() => shelf.setRetired(gear, !gear.retired)}
        />
        <TextLink
          label={t.gearDelete}
          color={colors.error}
          onPress={() => askToDelete(gear, t.gearDelete, shelf.remove)}
        />
      </View>
    </View>
  );
}

/**
 * The negative side margins let the hairlines above parts and actions reach 8 beyond the card's
 * content on both sides. A part adds the same 8 as padding, which puts its text back in line with
 * the rest. The minimum heights of 44 keep the names easy to press. The last group of actions
 * grows to fill its line, so its two links stand at opposite ends.
 */
const styles = StyleSheet.create({
  retired: { opacity: 0.55 },
  head: { flexDirection: 'row', alignItems: 'flex-start', gap: 8, marginBottom: 4 },
  name: { flex: 1, gap: 2, minHeight: 44 },
  title: { fontSize: textSize.heading, fontWeight: '700' },
  mark: { fontSize: textSize.body, fontWeight: '500' },
  total: { fontSize: textSize.bodyLarge, fontVariant: ['tabular-nums'] },
  added: { fontSize: textSize.label, fontWeight: '600' },
  part: {
    marginTop: 4,
    marginHorizontal: -8,
    paddingHorizontal: 8,
    borderTopWidth: StyleSheet.hairlineWidth,
  },
  partLine: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', justifyContent: 'flex-end' },
  partName: { flexGrow: 1, flexShrink: 1, flexBasis: 100, minHeight: 44, justifyContent: 'center' },
  partText: { fontSize: textSize.bodyLarge, fontWeight: '600' },
  actions: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    marginTop: 6,
    marginBottom: -10,
    marginHorizontal: -8,
    paddingTop: 4,
    borderTopWidth: StyleSheet.hairlineWidth,
  },
  leaving: {
    flexGrow: 1,
    maxWidth: '100%',
    flexDirection: 'row',
    flexWrap: 'wrap',
    justifyContent: 'space-between',
  },
});
