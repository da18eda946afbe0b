import { useEffect, useMemo, useState } from 'react';
import { ActivityIndicator, ScrollView, StyleSheet, Text, useWindowDimensions, View } from 'react-native';
import { useStore } from '../../app/store.ts';
import { t } from '../../app/texts/texts.ts';
import { useV3Theme, v3Spacing, v3Type } from '../../app/theme.tsx';
import { DefaultGearCard, DefaultGearDialog } from './DefaultGear.tsx';
import { GearCard } from './GearCard.tsx';
import { dialogOpener, type GearDialog, type OpenDialog } from './gearDialogs.ts';
import { gearKindOf, gearKinds } from './gearKinds.ts';
import { createGearShelf, type GearShelf } from './gearShelf.ts';
import { ReminderDialog } from './ReminderDialog.tsx';
import { TextDialog } from './TextDialog.tsx';
import { TextLink } from './TextLink.tsx';

const addTexts: Readonly<Record<string, string>> = {
  Bike: t.gearAddBike,
  Shoes: t.gearAddShoes,
  Board: t.gearAddBoard,
  Sail: t.gearAddSail,
  Wing: t.gearAddWing,
  Foil: t.gearAddFoil,
  Fin: t.gearAddFin,
};

export function GearScreen() {
  const colors = useV3Theme();
  const [shelf] = useState(createGearShelf);
  const [dialog, show] = useState<GearDialog | null>(null);
  const open = useMemo(() => dialogOpener(shelf, show), [shelf]);
  const { loading, gear } = useStore(shelf);
  useEffect(() => {
    shelf.open();
  }, [shelf]);

  if (loading)
    return <ActivityIndicator style={styles.spinner} color={colors.primary} aria-label={t.loading} />;
  return (
    <>
      <ScrollView contentContainerStyle={styles.page}>
        {!gear.length && <Text style={[styles.empty, { color: colors.mutedText }]}>{t.gearEmpty}</Text>}
        {gearKinds().map(({ type, label }) => (
          <KindSection key={type} type={type} label={label} shelf={shelf} open={open} />
        ))}
        {gear.length > 0 && <DefaultGearCard shelf={shelf} open={open} />}
      </ScrollView>
      {dialog?.kind === 'text' && <TextDialog {...dialog} onClose={() => show(null)} />}
      {dialog?.kind === 'reminder' && (
        <ReminderDialog owner={dialog.owner} shelf={shelf} onClose={() => show(null)} />
      )}
      {dialog?.kind === 'defaults' && (
        <DefaultGearDialog sport={dialog.sport} shelf={shelf} onClose={() => show(null)} />
      )}
    </>
  );
}

interface KindSectionProps {
  type: string;
  label: string;
  shelf: GearShelf;
  open: OpenDialog;
}

/** From this width on two cards stand side by side. */
const WIDE = 760;

function KindSection({ type, label, shelf, open }: KindSectionProps) {
  const colors = useV3Theme();
  const { width } = useWindowDimensions();
  const { gear } = useStore(shelf);
  const ofKind = gear.filter((entry) => !entry.parentId && gearKindOf(entry.type)?.type === type);
  const addText = addTexts[type] ?? '';
  return (
    <View role="region" aria-label={label}>
      <View style={styles.heading}>
        <Text
          role="heading"
          aria-level={2}
          style={[styles.kind, { color: ofKind.length ? colors.text : colors.mutedText }]}
        >
          {label}
        </Text>
        <TextLink label={`＋ ${addText}`} onPress={() => open.add(addText, type)} />
      </View>
      <View style={styles.cards}>
        {ofKind.map((entry) => (
          <View key={entry.id} style={width >= WIDE ? styles.half : styles.whole}>
            <GearCard
              gear={entry}
              parts={gear.filter(({ parentId }) => parentId === entry.id)}
              shelf={shelf}
              open={open}
            />
          </View>
        ))}
      </View>
    </View>
  );
}

const GAP = 12;

const styles = StyleSheet.create({
  spinner: { flex: 1 },
  page: { width: '100%', maxWidth: 960, alignSelf: 'center', padding: v3Spacing.medium, gap: 6 },
  empty: { fontSize: v3Type.bodyLarge, textAlign: 'center', paddingVertical: v3Spacing.medium },
  heading: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' },
  kind: { fontSize: v3Type.heading, fontWeight: '700' },
  cards: { flexDirection: 'row', flexWrap: 'wrap', marginHorizontal: -GAP / 2 },
  whole: { width: '100%', paddingHorizontal: GAP / 2, paddingBottom: GAP },
  half: { width: '50%', paddingHorizontal: GAP / 2, paddingBottom: GAP },
});
