/*
 * Shows the gear page and whichever dialog is open above it. The screen creates one shelf, opens
 * it after mounting and hands it to the sections, the card and the dialogs, which therefore share
 * the same data. Children ask for a dialog through `open`, which puts its description into the
 * `dialog` state; the `kind` in it selects the component to render. Holding a single description
 * means that one dialog shows at a time.
 */
import { useEffect, useMemo, useState } from 'react';
import { ActivityIndicator, ScrollView, StyleSheet, Text, View } from 'react-native';
import { IconBadge } from '../../app/kit/IconBadge.tsx';
import { t } from '../../app/texts/texts.ts';
import { useV3Theme, v3Spacing, v3Type } from '../../app/theme.tsx';
import { useStore } from '../../base/store.ts';
import { DefaultGearCard, DefaultGearDialog } from './DefaultGear.tsx';
import { dialogOpener, type GearDialog } from './gearDialogs.ts';
import { createGearShelf } from './gearShelf.ts';
import { KindSections } from './KindSections.tsx';
import { ReminderDialog } from './ReminderDialog.tsx';
import { TextDialog } from './TextDialog.tsx';

export function GearScreen() {
  const colors = useV3Theme();
  // React calls the function for the first render and keeps its result, so later renders don't
  // start with a new shelf.
  const [shelf] = useState(createGearShelf);
  const [dialog, show] = useState<GearDialog | null>(null);
  // Tied to the shelf, so that children get the same `open` on each render.
  const open = useMemo(() => dialogOpener(shelf, show), [shelf]);
  const { loading, isRead, gear } = useStore(shelf);
  // A reminder that is stored late must not close the dialog that has come up since.
  const close = () => show((now) => (now === dialog ? null : now));
  useEffect(() => {
    shelf.open();
  }, [shelf]);

  // This return also leaves out the dialogs, so one that is open while loading would be unmounted
  // and lose its input.
  if (loading)
    return <ActivityIndicator style={styles.spinner} color={colors.primary} aria-label={t.loading} />;
  return (
    <>
      <ScrollView contentContainerStyle={styles.page}>
        {isRead && !gear.length && <EmptyShelf />}
        <KindSections shelf={shelf} open={open} />
        {gear.length > 0 && <DefaultGearCard shelf={shelf} open={open} />}
      </ScrollView>
      {dialog?.kind === 'text' && <TextDialog {...dialog} onClose={close} />}
      {dialog?.kind === 'reminder' && <ReminderDialog owner={dialog.owner} shelf={shelf} onClose={close} />}
      {dialog?.kind === 'defaults' && (
        <DefaultGearDialog sport={dialog.sport} shelf={shelf} onClose={close} />
      )}
    </>
  );
}

function EmptyShelf() {
  const colors = useV3Theme();
  return (
    <View style={styles.empty}>
      <IconBadge icon="cycling" size={72} />
      <Text style={[styles.emptyText, { color: colors.text }]}>{t.gearEmpty}</Text>
    </View>
  );
}

const styles = StyleSheet.create({
  spinner: { flex: 1 },
  page: { width: '100%', maxWidth: 960, alignSelf: 'center', padding: v3Spacing.medium, gap: 6 },
  empty: { alignItems: 'center', gap: 12, padding: v3Spacing.large },
  emptyText: { fontSize: v3Type.title, fontWeight: '700', lineHeight: 25, textAlign: 'center' },
});
