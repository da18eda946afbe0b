import { useCallback, useEffect, useMemo, useRef, useState } from 'react';
import {
  ActivityIndicator,
  FlatList,
  StyleSheet,
  Text,
  useWindowDimensions,
  View,
  type ViewStyle,
} from 'react-native';
import { PullToRefresh } from '../../app/kit/PullToRefresh.tsx';
import { prepareScreen } from '../../app/prepareScreen.ts';
import { useAppNavigation } from '../../app/routes.ts';
import { t } from '../../app/texts/texts.ts';
import { textSize, useColors } from '../../app/theme.tsx';
import { mapProviderOf, useMapProvider } from '../../maps/mapProvider.ts';
import { phone } from '../../phone/phone.ts';
import type { ListActivity } from '../store/metrics.ts';
import { ActivityCard } from './ActivityCard.tsx';
import type { ActivityList, ActivityListState } from './activityList.ts';
import { CARD, layOutCards, placeRows, type RowPlace, showsThumbnail } from './cardLayout.ts';
import { askToDelete } from './deleteListed.ts';
import type { ViewMode } from './listPreferences.ts';
import { setActivityList } from './listSnapshot.ts';

interface ActivityCardsProps {
  list: ActivityList;
  state: ActivityListState;
  mode: ViewMode;
  columns: readonly string[];
}

/**
 * A busy phone may report a long press before it notices that the finger has long been scrolling. After this time and
 * two drawn frames, it has noticed.
 */
const STILL_MS = 120;
const onceScrollingShows = (action: () => void) =>
  phone().clock.after(STILL_MS, () => requestAnimationFrame(() => requestAnimationFrame(action)));

/** The cards of the list, as many side by side as the window has room for. */
export function ActivityCards({ list, state, mode, columns }: ActivityCardsProps) {
  const colors = useColors();
  const { items, sport, sortKey, descending } = state;
  const window = useWindowDimensions();
  const layout = useMemo(() => layOutCards(window, mode, columns), [window, mode, columns]);
  const places = useMemo(() => placeRows(items, layout), [items, layout]);
  const cards = useRef<FlatList<ListActivity>>(null);
  const [isRefreshing, setRefreshing] = useState(false);
  const navigation = useAppNavigation();

  // A new sport or order starts at the top of the list.
  const choice = `${sport} ${sortKey} ${descending}`;
  const shownChoice = useRef(choice);
  useEffect(() => {
    if (choice === shownChoice.current) return;
    shownChoice.current = choice;
    cards.current?.scrollToOffset({ offset: 0, animated: false });
  }, [choice]);

  // Loads the activity's screen in advance, so that the first tap on a card needn't wait for its code.
  useEffect(() => {
    prepareScreen('Map');
  }, []);

  const { update, seen } = useScrolling(list, places);
  const open = useCallback(
    (activity: ListActivity) => {
      setActivityList(list.get().items, activity.id, async () => {
        await list.loadMore();
        return list.get().items;
      });
      navigation.navigate('Map', { activity });
    },
    [list, navigation],
  );
  const askForDeletion = useCallback(
    (activity: ListActivity) => {
      const { offset } = seen.current;
      onceScrollingShows(() => {
        if (seen.current.offset === offset) askToDelete(activity, list.load);
      });
    },
    [list, seen],
  );
  const refresh = () => {
    setRefreshing(true);
    list.load().finally(() => setRefreshing(false));
  };
  return (
    <PullToRefresh refreshing={isRefreshing} onRefresh={refresh} label={t.loadingActivities}>
      <FlatList
        ref={cards}
        key={layout.across}
        data={items}
        keyExtractor={({ id }) => id}
        numColumns={layout.across}
        getItemLayout={(_, index) => ({ length: 0, offset: 0, ...places[index], index })}
        renderItem={({ item }) => (
          <View style={{ width: layout.cardWidth, marginLeft: CARD.gap, marginBottom: CARD.gap }}>
            <ActivityCard item={item} layout={layout} onOpen={open} onLongPress={askForDeletion} />
          </View>
        )}
        ListHeaderComponent={
          <View style={styles.head}>
            <Text role="status" style={[styles.progress, { color: colors.mutedText }]}>
              {state.progress}
            </Text>
            {items.some((item) => showsThumbnail(item, mode)) && <MapCredit />}
          </View>
        }
        ListEmptyComponent={<Note text={t.noFilter} />}
        ListFooterComponent={state.isLoadingMore ? <MoreSpinner /> : <Note text={t.deleteHint} />}
        // Draws a screen and a half at once, then three more on either side in small steps.
        initialNumToRender={4}
        windowSize={7}
        updateCellsBatchingPeriod={16}
        style={[steady, styles.list]}
        onLayout={({ nativeEvent }) => update({ height: nativeEvent.layout.height })}
        onScroll={({ nativeEvent }) => update({ offset: nativeEvent.contentOffset.y })}
      />
    </PullToRefresh>
  );
}

/**
 * The browser would keep whatever is in view in place while the content around it changes. Where cards aren't drawn
 * yet, that is empty space, and the list would run away from the finger, page after page.
 */
const steady = { overflowAnchor: 'none' } as ViewStyle;

/**
 * Tells the list how far it is scrolled, and loads the next page when the end is less than twice the visible height
 * away. The view's own `onEndReached` fires once for each length, and not again if that was too early.
 */
function useScrolling(list: ActivityList, places: readonly RowPlace[]) {
  const seen = useRef({ offset: 0, height: 0 });
  const last = places.at(-1);
  const end = last ? last.offset + last.length : 0;
  const update = (changes: Partial<typeof seen.current> = {}) => {
    Object.assign(seen.current, changes);
    const { offset, height } = seen.current;
    list.scrolledTo(offset);
    if (height && end - offset - height < 2 * height) list.loadMore();
  };
  // One new page may not be enough.
  useEffect(update, [places]);
  return { update, seen };
}

/** Names the source of the maps on the cards, which are too small to name it themselves. */
function MapCredit() {
  const colors = useColors();
  const provider = useMapProvider();
  return (
    <Text numberOfLines={1} style={[styles.credit, { color: colors.mutedText }]}>
      {provider && mapProviderOf(provider).attribution}
    </Text>
  );
}

const Note = ({ text }: { text: string }) => (
  <Text style={[styles.note, { color: useColors().mutedText }]}>{text}</Text>
);

const MoreSpinner = () => (
  <ActivityIndicator color={useColors().primary} aria-label={t.loading} style={styles.spinner} />
);

const styles = StyleSheet.create({
  // The cards leave room only for a thin scroll bar.
  list: { scrollbarWidth: 'thin' },
  // The height is fixed, so that the cards stay where they are if there is no text.
  head: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    height: 20,
    paddingHorizontal: 16,
    marginBottom: 2,
  },
  progress: { flexGrow: 1, fontSize: textSize.label, lineHeight: 16, fontVariant: ['tabular-nums'] },
  credit: { flexShrink: 1, fontSize: 10, lineHeight: 12 },
  note: { padding: 14, fontSize: textSize.body, lineHeight: 19, textAlign: 'center' },
  spinner: { height: 47 },
});
