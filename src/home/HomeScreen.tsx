/*
 * Lays out the home screen and decides which cards appear for the current device state. The hub's
 * store supplies the state, useBikeComputers adds the bike computers' cards and pairing entries,
 * and useActivities supplies the library rows that several cards share. Cards send actions back to
 * the hub, or call readAgain once the library may have changed. One pairing menu serves every card
 * that offers pairing, so its visibility is kept here.
 */
import { useEffect, useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { AccessKeyCard } from '../app/AccessKeyCard.tsx';
import { ActionMenu } from '../app/kit/ActionMenu.tsx';
import { NavShell } from '../app/NavShell.tsx';
import { t } from '../app/texts/texts.ts';
import { useReadOnFocus } from '../app/useReadOnFocus.ts';
import { either } from '../base/language.ts';
import { useStore } from '../base/store.ts';
import { getAllActivities } from '../library/store/activityStore.ts';
import { phone } from '../phone/phone.ts';
import { WeatherCard } from '../weather/WeatherCard.tsx';
import { useBikeComputers } from './bikeComputers.tsx';
import { DedozevCards } from './DedozevCards.tsx';
import { DeviceActions } from './DeviceActions.tsx';
import { DeviceFigure } from './DeviceFigure.tsx';
import { GarminStorageCard } from './GarminStorageCard.tsx';
import { Hero } from './Hero.tsx';
import { awaitsFirmware, isDedozev, isGarminStorageLinked, isImporting, isWatchLinked } from './homeState.ts';
import { ImportCard } from './ImportCard.tsx';
import { LastActivityCard, YearCard } from './LibraryCards.tsx';
import { LostLibraryCard } from './LostLibraryCard.tsx';
import { Column, DeviceCards } from './layout.tsx';
import { CableNotice, GearBanner } from './Notices.tsx';
import { OpenAnotherDevice } from './OpenAnotherDevice.tsx';
import { UnfinishedRestoreCard } from './UnfinishedRestoreCard.tsx';
import { useHomeHub } from './useHomeHub.ts';
import { useHomeMenu } from './useHomeMenu.ts';
import { WatchCard } from './WatchCard.tsx';

export function HomeScreen() {
  const hub = useHomeHub();
  const state = useStore(hub.state);
  // The inset is added to the page's own 24 of bottom padding, so an inset of 34 gives 58 and the
  // last card can scroll clear of the system's bar.
  const { bottom } = useSafeAreaInsets();
  const [isPairing, setPairing] = useState(false);
  // Handed to the bike cards, the import card and the watch card, which all open the same menu. It
  // lists the Suunto watch first, then whatever bikes.pairingItems holds.
  const pair = () => setPairing(true);
  // Has to come before the menu and the activities, which use its magene and isImporting.
  const bikes = useBikeComputers(hub.bikes, state, pair);
  const menu = useHomeMenu(state, bikes.magene);
  // Both kinds of import are joined into one flag. If a bike import starts before the other import
  // ends, the flag stays true, and the read that follows an import waits until both are over.
  const { activities, isRead, readAgain } = useActivities(
    isImporting(state) || bikes.isImporting,
    state.arrivals,
  );

  const { watch, garmin, deviceKind } = state;
  // A status of "connecting" counts as not connected, so the import card stays in place meanwhile
  // and disables its own pairing button.
  const isConnected = state.status === 'connected';
  // An open Bryton hides the import card even without a connection. The link to open another
  // device then takes its place, unless a watch is linked.
  const hasImportCard = !isConnected && !state.hasBryton;
  return (
    <NavShell items={menu} selectedId="home">
      <ScrollView
        showsVerticalScrollIndicator={false}
        contentContainerStyle={[styles.page, { paddingBottom: 24 + bottom }]}
      >
        <Column>
          <Hero />
          <AccessKeyCard />
        </Column>
        <UnfinishedRestoreCard />
        <LostLibraryCard count={activities.length} onFound={readAgain} />
        <GearBanner activities={activities} />
        <DeviceFigure state={state} hasBike={bikes.isLinked} />
        <DeviceCards>
          {garmin && isGarminStorageLinked(state) && (
            <GarminStorageCard info={garmin} onCard={hub.linkAgain} />
          )}
          {bikes.cards}
          {hasImportCard && (
            <ImportCard
              state={state}
              onImport={hub.importFromGarminWatch}
              onPair={pair}
              onFileImported={readAgain}
              onOpened={hub.show}
            />
          )}
          {watch && isWatchLinked(state) && <WatchCard watch={watch} state={state} hub={hub} onPair={pair} />}
          {deviceKind === 'ambit' && isDedozev(watch) && (
            <DedozevCards state={state} onExport={hub.exportTrack} />
          )}
        </DeviceCards>
        {!hasImportCard && !isWatchLinked(state) && <OpenAnotherDevice onOpened={hub.show} />}
        {phone().native.get('GarminMtp') && <CableNotice isConnected={isConnected} />}
        <Column>
          {isConnected && !awaitsFirmware(state) && <DeviceActions state={state} hub={hub} />}
          <YearCard activities={activities} />
          {/* Hidden until the card above it is there, which would push it down. It reads its forecast meanwhile. */}
          <View style={{ display: isRead ? 'contents' : 'none' }}>
            <WeatherCard />
          </View>
          <LastActivityCard activities={activities} />
        </Column>
      </ScrollView>
      <ActionMenu
        visible={isPairing}
        title={t.homeBleConnectBtn}
        items={[
          { label: either('Suunto watch', 'Montre Suunto'), onPress: hub.pairWatch },
          ...bikes.pairingItems,
        ]}
        onClose={() => setPairing(false)}
      />
    </NavShell>
  );
}

/** Newest first. Read again when the screen comes back, and after each import. */
function useActivities(isImporting: boolean, arrivals: number) {
  // Goes from false to true once and never back, so later reads don't hide the weather again. It
  // is set in finally, so a failed first read reveals the weather too.
  const [isRead, setRead] = useState(false);
  const [activities, , readAgain] = useReadOnFocus(() => getAllActivities().finally(() => setRead(true)), []);
  // Returns readAgain as the cleanup instead of calling it. React runs the cleanup when
  // isImporting turns false, which is the moment the new activities are there; nothing is read at
  // the start of an import. Leaving the screen in the middle of an import runs it as well.
  useEffect(() => {
    if (isImporting) return readAgain;
  }, [isImporting, readAgain]);
  useEffect(() => {
    // A count of 0 means that nothing has arrived yet, and the read on focus covers that case.
    // Going from 0 to 1, or from 1 to 2, reads again.
    if (arrivals) readAgain();
  }, [arrivals, readAgain]);
  return { activities, isRead, readAgain };
}

const styles = StyleSheet.create({
  page: { alignItems: 'center', gap: 12, padding: 12 },
});
