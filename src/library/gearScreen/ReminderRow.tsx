/*
 * Draws one reminder with its wear bar and the links to finish, snooze or delete it. The status
 * gives icon, text and bar a common colour and makes the text bold. Without a status, the text is
 * muted and the bar has a colour of its own. Finishing and snoozing go to the shelf at once, while
 * deleting asks first.
 */
import { StyleSheet, Text, View } from 'react-native';
import { Icon } from '../../app/Icon.tsx';
import { IconButton } from '../../app/kit/IconButton.tsx';
import { TextLink } from '../../app/kit/TextLink.tsx';
import { useGrown } from '../../app/kit/useGrown.ts';
import { t } from '../../app/texts/texts.ts';
import { type Palette, textSize, useColors } from '../../app/theme.tsx';
import { either, labelled } from '../../base/language.ts';
import { phone } from '../../phone/phone.ts';
import type { GearEntry, WornReminder } from '../gear/gearEntries.ts';
import { statusText, targetText } from '../gear/gearTexts.ts';
import { isSnoozed, type WearStatus } from '../gear/gearUsage.ts';
import { WearBar } from '../gear/WearBar.tsx';
import { askToDelete } from './gearDialogs.ts';
import type { GearShelf } from './gearShelf.ts';

interface ReminderRowProps {
  owner: GearEntry;
  reminder: WornReminder;
  shelf: GearShelf;
}

export function ReminderRow({ owner, reminder, shelf }: ReminderRowProps) {
  const colors = useColors();
  // The width the text asks for before it grows or shrinks. Wrapping goes by this width, so the
  // buttons move to the next line when they don't fit beside it.
  const flexBasis = useGrown(110);
  const { name, status, percent } = reminder;
  const color = statusColor(status, colors);
  // The bar's colour while nothing is due. Snoozing clears the status, so without the muted colour
  // a snoozed reminder would look like one with little wear. The clock is read while drawing, so
  // the end of a snooze shows only when the row is drawn again.
  const rest = isSnoozed(reminder, phone().clock.now()) ? colors.mutedText : colors.success;
  // Empty texts are dropped before joining, so no separator is left hanging.
  const text = [name, targetText(reminder), statusText(status)].filter(Boolean).join(' · ');
  // The shelf needs the owner as well as the reminder, so its method can't be passed on directly
  // as it is for gear.
  const remove = () =>
    askToDelete(reminder, t.gearDeleteReminder, () => shelf.removeReminder(owner, reminder));
  return (
    <View style={styles.reminder}>
      <View style={styles.line}>
        <Icon name="warning" size={15} color={color ?? colors.mutedText} />
        <Text style={[styles.text, { flexBasis, color: color ?? colors.mutedText }, status && styles.urgent]}>
          {text}
        </Text>
        <View style={styles.buttons}>
          <TextLink
            label={either('Done', 'Fait')}
            color={status ? colors.primaryInk : colors.mutedText}
            accessibilityLabel={labelled(either('Done', 'Fait'), name)}
            onPress={() => shelf.finish(owner, reminder)}
          />
          <TextLink
            label={t.gearSnooze}
            color={status ? colors.primaryInk : colors.mutedText}
            accessibilityLabel={labelled(t.gearSnooze, name)}
            onPress={() => shelf.snooze(owner, reminder)}
          />
          <IconButton icon="delete" label={labelled(t.gearDeleteReminder, name)} onPress={remove} />
        </View>
      </View>
      <WearBar label={name} percent={percent} color={color ?? rest} />
    </View>
  );
}

/**
 * Null stands for neither due nor soon. The caller then picks the substitute: muted for icon and
 * text, the resting colour for the bar.
 */
const statusColor = (status: WearStatus, colors: Palette): string | null =>
  status === 'due' ? colors.error : status === 'soon' ? colors.warning : null;

/**
 * The text grows to fill its line, so the alignment to the end matters only for buttons that have
 * wrapped below it.
 */
const styles = StyleSheet.create({
  reminder: { paddingBottom: 8 },
  line: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'flex-end',
    marginBottom: -4,
  },
  // If they don't fit next to the text, all of them wrap below it.
  buttons: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'flex-end', maxWidth: '100%' },
  text: {
    flexGrow: 1,
    flexShrink: 1,
    marginLeft: 6,
    fontSize: textSize.body,
    lineHeight: 18,
  },
  urgent: { fontWeight: '700' },
});
