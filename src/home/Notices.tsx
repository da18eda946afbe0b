/*
 * Holds two slim notices for the home screen, one about Garmin watches and their cable, the other
 * about worn gear. Each begins hidden and appears only after an asynchronous read: the first asks
 * whether it was seen before, the second counts the gear alerts. The cable notice is closed by
 * hand, whereas the gear banner opens the gear screen and goes away when both counts are zero.
 */
import { useEffect, useState } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { Icon } from '../app/Icon.tsx';
import { Words } from '../app/kit/Words.tsx';
import { useAppNavigation } from '../app/routes.ts';
import { t } from '../app/texts/texts.ts';
import { cornerRadius, textSize, useColors } from '../app/theme.tsx';
import { useReadOnFocus } from '../app/useReadOnFocus.ts';
import { either } from '../base/language.ts';
import { getGearAlerts } from '../library/gear/gearAlerts.ts';
import type { ActivityRow } from '../library/store/activityStore.ts';
import { noticeSeen } from './cableNotice.ts';
import { Column } from './layout.tsx';

/** Shown until it is closed, and never again. */
export function CableNotice({ isConnected }: { isConnected: boolean }) {
  // Two hex digits are appended to mutedText below for its opacity, which works only if the theme
  // gives it as #RRGGBB. 1F is 31 of 255, about 12 %.
  const colors = useColors();
  // Hidden until the stored answer is read, so someone who has seen the notice doesn't see it
  // flash.
  const [isShown, setShown] = useState(false);
  useEffect(() => {
    noticeSeen.get().then((seen) => {
      if (seen) return;
      setShown(true);
      // Kept as soon as the notice is due and not when it is closed. Someone who leaves without
      // closing it doesn't get it again at the next start.
      noticeSeen.keep(true);
    });
  }, []);
  // A connection only hides the notice. isShown stays true, so it comes back when the device is
  // disconnected, unless it was closed before.
  if (!isShown || isConnected) return null;
  return (
    <Column>
      <View role="note" style={[styles.notice, { backgroundColor: colors.card, borderColor: colors.border }]}>
        <Icon name="warning" size={18} color={colors.warning} />
        <View style={{ flex: 1 }}>
          <Words as="strong">{either('Garmin watches', 'Montres Garmin')}</Words>
          <Words as="small" tone="muted">
            {t.garminCableOnly}
          </Words>
        </View>
        <Pressable
          role="button"
          aria-label={t.close}
          onPress={() => setShown(false)}
          style={({ pressed, hovered }) => [
            styles.close,
            (pressed || hovered) && { backgroundColor: `${colors.mutedText}1F` },
          ]}
        >
          <Text style={{ color: colors.mutedText }}>✕</Text>
        </Pressable>
      </View>
    </Column>
  );
}

/** Gear that needs maintenance or replacement, as soon as the activities that wear it have loaded. */
export function GearBanner({ activities }: { activities: readonly ActivityRow[] }) {
  const colors = useColors();
  const navigation = useAppNavigation();
  // Zeros until the first count is in, which keeps the banner away meanwhile.
  const [counts, , readAgain] = useReadOnFocus(countAlerts, { due: 0, soon: 0 });
  // The read on focus can finish before the activities are there, so the alerts are counted again
  // for each new list. An empty list is skipped.
  useEffect(() => {
    if (activities.length) readAgain();
  }, [activities, readAgain]);
  // Gear that is due takes precedence. With 2 due and 3 soon, the banner speaks of the 2 in the
  // error colour and doesn't mention the 3; with 0 due, it speaks of the 3 in the warning colour.
  if (counts.due === 0 && counts.soon === 0) return null;
  return (
    <Column>
      <Pressable
        role="button"
        onPress={() => navigation.navigate('Gear')}
        style={({ pressed, hovered }) => [
          styles.notice,
          {
            backgroundColor: hovered ? colors.cardNested : colors.card,
            borderColor: colors.border,
            opacity: pressed ? 0.75 : 1,
          },
        ]}
      >
        <Icon name="warning" size={18} color={counts.due > 0 ? colors.error : colors.warning} />
        <Text style={[styles.text, styles.strong, { color: colors.text }]}>
          {counts.due > 0 ? t.gearDueCount(counts.due) : t.gearSoonCount(counts.soon)}
        </Text>
        <Icon name="chevronRight" size={16} color={colors.mutedText} />
      </Pressable>
    </Column>
  );
}

/**
 * Reduces the alerts to two numbers, as the banner names no single piece of gear.
 */
async function countAlerts() {
  const { due, soon } = await getGearAlerts();
  return { due: due.length, soon: soon.length };
}

/**
 * The close button is 44 by 44 for the finger, but its negative margins let it count for only 32
 * of height (44 − 6 − 6) and reach 12 into the padding of 16 on the right. Without them it would
 * make the notice taller.
 */
const styles = StyleSheet.create({
  notice: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    minHeight: 48,
    paddingVertical: 10,
    paddingHorizontal: 16,
    borderWidth: 1,
    borderRadius: cornerRadius.card,
  },
  text: { flex: 1, fontSize: textSize.body, lineHeight: 18 },
  strong: { fontWeight: '600' },
  close: {
    width: 44,
    height: 44,
    alignItems: 'center',
    justifyContent: 'center',
    marginVertical: -6,
    marginRight: -12,
    borderRadius: 22,
  },
});
