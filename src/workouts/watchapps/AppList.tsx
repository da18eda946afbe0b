/*
 * Shows the app catalogue as a searchable list and passes the tapped app to its owner. The search
 * text lives here, while the apps and the import state come from the props. Positions in the list
 * are calculated rather than measured, so the heights in the styles and the constants have to
 * agree with the layout given to the list.
 */
import { memo, useMemo, useState } from 'react';
import { FlatList, Pressable, StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { Icon } from '../../app/Icon.tsx';
import { FieldRow } from '../../app/kit/FieldRow.tsx';
import { Row, Stack } from '../../app/kit/layout.tsx';
import { TextLink } from '../../app/kit/TextLink.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { t } from '../../app/texts/texts.ts';
import { spacing, useColors } from '../../app/theme.tsx';
import { ACTIVITY_TYPES } from '../../library/sports/activityTypes.ts';
import { type CatalogEntry, searchApps } from './catalogueIndex.ts';

interface AppListProps {
  apps: readonly CatalogEntry[];
  isImporting: boolean;
  onImport(): void;
  onChoose(app: CatalogEntry): void;
}

/** With thousands of apps, the list only knows its length if all rows have the same height. */
const ROW_HEIGHT = 74;

export function AppList({ apps, isImporting, onImport, onChoose }: AppListProps) {
  const colors = useColors();
  const { bottom } = useSafeAreaInsets();
  const [search, setSearch] = useState('');
  // Searching thousands of entries is kept to changes of the apps or the text, so a render for
  // another reason, such as the import state, reuses the last result.
  const found = useMemo(() => searchApps(apps, search), [apps, search]);
  return (
    <View style={{ flex: 1, backgroundColor: colors.background }}>
      <Stack gap={2} style={[styles.column, styles.head]}>
        <FieldRow
          icon="list"
          placeholder={t.appZoneSearchPlaceholder}
          value={search}
          onChangeText={setSearch}
          autoCorrect={false}
        />
        <Row spread wrap={false}>
          <Words as="small" tone="muted" live>
            {t.appZoneAppsCount(found.length)}
          </Words>
          <TextLink label={isImporting ? t.appZoneImporting : t.appZoneReimportBtn} onPress={onImport} />
        </Row>
      </Stack>
      <FlatList
        data={found as CatalogEntry[]}
        keyExtractor={({ ruleId }) => String(ruleId)}
        renderItem={({ item }) => <AppRow app={item} onChoose={onChoose} />}
        getItemLayout={(_, index) => ({
          length: ROW_HEIGHT,
          offset: NOTE_HEIGHT + ROW_HEIGHT * index,
          index,
        })}
        initialNumToRender={20}
        keyboardShouldPersistTaps="handled"
        contentContainerStyle={[styles.column, { paddingBottom: spacing.medium + bottom }]}
        ListHeaderComponent={
          <Words as="small" tone="muted" lines={1} style={styles.note}>
            {t.appZoneInstallNote}
          </Words>
        }
      />
    </View>
  );
}

/**
 * The list makes a new row renderer on every render, so the memo is what spares unchanged rows. It
 * works only while the entry and the onChoose function stay the same objects. An activity without
 * a known type takes the colour of type 1, and an empty description leaves the name alone in a row
 * of unchanged height.
 */
const AppRow = memo(({ app, onChoose }: { app: CatalogEntry; onChoose(app: CatalogEntry): void }) => {
  const colors = useColors();
  return (
    <Pressable
      role="button"
      onPress={() => onChoose(app)}
      style={({ pressed, hovered }) => [
        styles.row,
        { borderTopColor: colors.border },
        hovered && { backgroundColor: colors.cardNested },
        pressed && styles.pressed,
      ]}
    >
      <View
        style={[
          styles.dot,
          { backgroundColor: (ACTIVITY_TYPES[app.activityId] ?? ACTIVITY_TYPES[1])?.color },
        ]}
      />
      <Stack gap={1} style={styles.texts}>
        <Words as="strong" lines={1}>
          {app.name}
        </Words>
        {app.description !== '' && (
          <Words as="small" tone="muted" lines={2}>
            {app.description}
          </Words>
        )}
      </Stack>
      <Icon name="chevronRight" size={16} color={colors.mutedText} />
    </Pressable>
  );
});

/**
 * The note above the first row has to be exactly this high, since each row's offset starts from
 * it: row 0 lies at 28, and row 10 at 28 + 74 × 10 = 768. The note is kept to one line for the
 * same reason.
 */
const NOTE_HEIGHT = 28;

/**
 * The row's negative margin and equal padding cancel out for its content, so the text stays in
 * line with the column while the hover background reaches 8 further on both sides.
 */
const styles = StyleSheet.create({
  column: { width: '100%', maxWidth: 720, alignSelf: 'center', paddingHorizontal: spacing.medium },
  head: { paddingTop: spacing.medium },
  note: { height: NOTE_HEIGHT },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    height: ROW_HEIGHT,
    marginHorizontal: -8,
    paddingHorizontal: 8,
    borderTopWidth: 1,
  },
  dot: { width: 10, height: 10, borderRadius: 5 },
  texts: { flex: 1 },
  pressed: { opacity: 0.7 },
});
