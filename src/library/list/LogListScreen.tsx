import { useFocusEffect } from '@react-navigation/native';
import { useCallback, useEffect, useState } from 'react';
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';
import { IconBadge } from '../../app/kit/IconBadge.tsx';
import { t } from '../../app/texts/texts.ts';
import { useV3Theme, v3Spacing, v3Type } from '../../app/theme.tsx';
import { useReadOnFocus } from '../../app/useReadOnFocus.ts';
import { useStore } from '../../base/store.ts';
import { ActivityCards } from './ActivityCards.tsx';
import { type ActivityList, createActivityList } from './activityList.ts';
import { ColumnBar } from './ColumnBar.tsx';
import { useHeaderButtons } from './headerButtons.tsx';
import {
  DEFAULT_COLUMNS,
  getActivityColumns,
  getViewMode,
  setActivityColumns,
  setViewMode,
  type ViewMode,
} from './listPreferences.ts';
import { SportFilter } from './SportFilter.tsx';

export function LogListScreen() {
  const colors = useV3Theme();
  const list = useActivityList();
  const state = useStore(list);
  const [mode, chooseMode] = useReadOnFocus<ViewMode>(() => getViewMode('activities'), 'map');
  const [columns, chooseColumns] = useReadOnFocus<readonly string[]>(getActivityColumns, DEFAULT_COLUMNS);
  useHeaderButtons();

  if (!state.items.length) {
    if (state.isNew) return <Loading />;
    if (!state.sport && !state.progress) return <EmptyLibrary />;
  }
  return (
    <View style={[styles.screen, { backgroundColor: colors.background }]}>
      {state.sports.length > 1 && (
        <SportFilter sports={state.sports} sport={state.sport} onChoose={list.showSport} />
      )}
      <ColumnBar
        mode={mode}
        columns={columns}
        sortKey={state.sortKey}
        descending={state.descending}
        onSort={list.sortBy}
        onMode={(next) => {
          chooseMode(next);
          setViewMode('activities', next);
        }}
        onColumns={(next) => {
          chooseColumns(next);
          setActivityColumns(next);
        }}
      />
      <ActivityCards list={list} state={state} mode={mode} columns={columns} />
    </View>
  );
}

function useActivityList(): ActivityList {
  const [list] = useState(createActivityList);
  useFocusEffect(
    useCallback(() => {
      list.load();
    }, [list]),
  );
  useEffect(() => list.close, [list]);
  return list;
}

function Loading() {
  const colors = useV3Theme();
  return (
    <View style={styles.middle}>
      <ActivityIndicator size="large" color={colors.primary} />
      <Text style={[styles.hint, { color: colors.mutedText }]}>{t.loadingActivities}</Text>
    </View>
  );
}

function EmptyLibrary() {
  const colors = useV3Theme();
  return (
    <View style={styles.middle}>
      <IconBadge icon="list" size={72} />
      <Text style={[styles.title, { color: colors.text }]}>{t.noActivities}</Text>
      <Text style={[styles.hint, { color: colors.mutedText }]}>{t.connectHint}</Text>
    </View>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1, paddingTop: 5 },
  middle: { flex: 1, alignItems: 'center', justifyContent: 'center', gap: 12, padding: v3Spacing.large },
  title: { fontSize: v3Type.title, fontWeight: '700' },
  hint: { fontSize: v3Type.bodyLarge, lineHeight: 21, textAlign: 'center' },
});
