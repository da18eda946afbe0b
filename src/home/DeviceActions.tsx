/*
 * Offers the one sync that fits the linked device and shows its progress on the tile, with a
 * status line below. Garmin storage has its own job and label; other devices use the general sync,
 * which can also download everything again. Taps go straight to the hub, and the result returns
 * through `state`.
 */
import { StyleSheet, View } from 'react-native';
import { ActionTile } from '../app/kit/ActionTile.tsx';
import { IconButton } from '../app/kit/IconButton.tsx';
import { Stack } from '../app/kit/layout.tsx';
import { StatusLine } from '../app/kit/StatusLine.tsx';
import { either } from '../base/language.ts';
import { isUnderWay } from '../devices/watch/reportedJob.ts';
import type { HomeHub } from './homeHub.ts';
import { type HomeState, isDeviceBusy, isGarminStorageLinked } from './homeState.ts';
import { countOf, garminLabel, statusOf, syncLabel } from './progressTexts.ts';

/** What can be done with the linked device, and its progress. */
export function DeviceActions({ state, hub }: { state: HomeState; hub: HomeHub }) {
  const { sync, garminSync } = state;
  // One flag disables every button here, so no second job starts while the device is busy or its
  // clock is being set.
  const isBlocked = isDeviceBusy(state) || state.isTimeSyncing;
  return (
    <Stack>
      <View style={{ flexDirection: 'row' }}>
        {isGarminStorageLinked(state) ? (
          <ActionTile
            grow
            icon="sync"
            label={garminLabel(garminSync)}
            progress={garminSync.phase === 'writing' ? countOf(garminSync) : undefined}
            busy={isUnderWay(garminSync)}
            disabled={isBlocked}
            onPress={hub.syncGarmin}
          />
        ) : (
          <>
            <ActionTile
              grow
              icon="sync"
              label={syncLabel(sync)}
              progress={countOf(sync)}
              busy={isUnderWay(sync)}
              disabled={isBlocked}
              onPress={hub.sync}
              onLongPress={hub.confirmRedownload}
            />
            <View style={styles.more}>
              <IconButton
                icon="more"
                label={either('Download the activities again', 'Retélécharger les activités')}
                disabled={isBlocked}
                onPress={hub.confirmRedownload}
              />
            </View>
          </>
        )}
      </View>
      <StatusLine {...statusOf(state)} />
    </Stack>
  );
}

/**
 * The absolute position takes the button out of the row, so the tile keeps the full width. It
 * calls the same `confirmRedownload` as a long press on the tile.
 */
const styles = StyleSheet.create({
  // In the corner of the tile, because it is another way to do the same.
  more: { position: 'absolute', top: 0, right: 16 },
});
