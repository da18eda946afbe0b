import { useFocusEffect } from '@react-navigation/native';
import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { ConnectionsButton } from '../../app/ConnectionsButton.tsx';
import { EmptyFace, LoadingFace } from '../../app/kit/faces.tsx';
import { t } from '../../app/texts/texts.ts';
import { useColors } from '../../app/theme.tsx';
import { useIsIntervalsConnected } from '../../app/useIsIntervalsConnected.ts';
import { useStoredChoice } from '../../app/useStoredChoice.ts';
import { either } from '../../base/language.ts';
import { useStore } from '../../base/store.ts';
import { phone } from '../../phone/phone.ts';
import { FileImport } from '../import/FileImport.tsx';
import { ActivityCards } from './ActivityCards.tsx';
import { type ActivityList, createActivityList } from './activityList.ts';
import { ColumnBar } from './ColumnBar.tsx';
import { useHeaderButtons } from './headerButtons.tsx';
import { DEFAULT_COLUMNS, getActivityColumns, setActivityColumns } from './listPreferences.ts';
import { SportFilter } from './SportFilter.tsx';
import { useViewMode } from './useViewMode.ts';

export function LogListScreen() {
  const colors = useColors();
  const list = useActivityList();
  const state = useStore(list);
  const [mode, chooseMode] = useViewMode('activities');
  const [columns, chooseColumns] = useStoredChoice<readonly string[]>(
    getActivityColumns,
    setActivityColumns,
    DEFAULT_COLUMNS,
  );
  useHeaderButtons();

  if (!state.items.length) {
    if (state.isNew) return <LoadingFace text={t.loadingActivities} />;
    if (!state.sport && !state.progress) return <NoActivities onImport={list.load} />;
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
        onMode={chooseMode}
        onColumns={chooseColumns}
      />
      <ActivityCards list={list} state={state} mode={mode} columns={columns} />
    </View>
  );
}

function NoActivities({ onImport }: { onImport(): void }) {
  const isConnected = useIsIntervalsConnected();
  const hints = [
    phone().drives && t.connectHint,
    !isConnected &&
      either(
        'To bring in years of activities at once, connect intervals.icu.',
        'Pour récupérer des années d’activités d’un coup, connectez intervals.icu.',
      ),
  ];
  return (
    <EmptyFace icon="list" title={t.noActivities} hint={hints.filter(Boolean).join(' ')}>
      <FileImport onDone={onImport} />
      {!isConnected && <ConnectionsButton />}
    </EmptyFace>
  );
}

function useActivityList(): ActivityList {
  const [list] = useState(createActivityList);
  useFocusEffect(list.open);
  useEffect(() => list.close, [list]);
  return list;
}

const styles = StyleSheet.create({
  screen: { flex: 1, paddingTop: 5 },
});
