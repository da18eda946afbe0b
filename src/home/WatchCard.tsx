/*
 * Shows the linked watch: its name, versions, battery and connection, with links to sync the time,
 * update the orbit data and open the manual. The card holds no state; presses go to the hub, and
 * the outcome returns through the state, which sets the labels, icons and progress bar. A watch in
 * its bootloader gets a hint about firmware in place of the two jobs.
 */
import { StyleSheet, Text, View } from 'react-native';
import { Icon } from '../app/Icon.tsx';
import { Chip } from '../app/kit/Chip.tsx';
import { t } from '../app/texts/texts.ts';
import { textSize, useColors } from '../app/theme.tsx';
import { percentText } from '../base/figures.ts';
import { either } from '../base/language.ts';
import type { DeviceInfo } from '../devices/watch/connector.ts';
import { manualUrlFor } from '../devices/watch/manuals.ts';
import { isInBootloader } from '../devices/watch/models.ts';
import { phone } from '../phone/phone.ts';
import { BesideChips, CardLine, CardLinks, CardRow, CardTitle } from './DeviceLines.tsx';
import type { HomeHub } from './homeHub.ts';
import { type HomeState, isDeviceBusy } from './homeState.ts';
import { LinkButton } from './LinkButton.tsx';
import { DeviceCard } from './layout.tsx';
import { orbitLabel, shareDone, timeLabel } from './progressTexts.ts';
import { WatchSwitcher } from './WatchSwitcher.tsx';

interface WatchCardProps {
  watch: DeviceInfo;
  state: HomeState;
  hub: HomeHub;
  onPair(): void;
}

export function WatchCard({ watch, state, hub, onPair }: WatchCardProps) {
  const { fwVersion, hwVersion, serial, battery, model, name } = watch;
  // A missing or empty version drops out before the join, so a watch with only a firmware version
  // shows no stray separator, and one with neither shows no line.
  const versions = [
    fwVersion && `${t.garminFirmwareLabel} ${fwVersion}`,
    hwVersion && `${t.homeHwLabel} ${hwVersion}`,
  ].filter(Boolean);
  // Blocks both jobs together, so that neither can be started while the other, or another device
  // job, is running.
  const isBlocked = isDeviceBusy(state) || state.isTimeSyncing;
  // Hides the time and orbit links and shows the firmware hint. The manual stays within reach, as
  // it needs nothing from the watch.
  const isWaiting = isInBootloader(watch);
  // The time link gets its check mark when timeSyncResult equals the translated success text, so
  // the state has to hold that very text and not a code. A negative battery value leaves the
  // battery out, while 0 is shown as a real level.
  return (
    <DeviceCard>
      <View style={styles.head}>
        <CardTitle>{name}</CardTitle>
        <WatchSwitcher state={state} onSelect={hub.selectWatch} onPair={onPair} />
      </View>
      {versions.length > 0 && <CardLine>{versions.join('  ·  ')}</CardLine>}
      {!!serial && <CardLine>{`${t.homeSerialLabel} ${serial}`}</CardLine>}
      {isWaiting && (
        <CardLine>
          {either(
            'This watch needs its firmware. Install it under “Firmware” in the menu.',
            'Cette montre attend son firmware. Installez-le sous « Firmware » dans le menu.',
          )}
        </CardLine>
      )}
      <CardRow>
        {battery >= 0 && <Battery percent={battery} />}
        <Chip icon="check" label={t.homeDeviceConnectedStatus} />
        <Chip
          icon={state.overBle ? 'link' : 'check'}
          label={t.homeConnVia(state.overBle ? t.homeConnViaBle : t.homeConnViaUsb)}
        />
      </CardRow>
      <CardLinks>
        {!isWaiting && (
          <>
            <LinkButton
              icon={state.timeSyncResult === t.homeTimeSyncOk ? 'check' : 'sync'}
              label={timeLabel(state)}
              disabled={isBlocked}
              onPress={hub.syncTime}
            />
            <LinkButton
              icon={state.orbit.phase === 'done' ? 'check' : 'satellite'}
              label={orbitLabel(state.orbit)}
              disabled={isBlocked}
              onPress={hub.updateOrbit}
            />
          </>
        )}
        <LinkButton
          icon="info"
          label={t.homeManualLink}
          outside
          onPress={() => phone().links.open(manualUrlFor(model))}
        />
      </CardLinks>
      <ProgressEdge state={state} />
    </DeviceCard>
  );
}

/**
 * Gets only values from 0 up, because the card checks that before rendering it.
 */
function Battery({ percent }: { percent: number }) {
  const colors = useColors();
  return (
    <BesideChips>
      <Icon name="battery" size={18} color={colors.mutedText} />
      <Text style={[styles.percent, { color: colors.text }]}>{percentText(percent)}</Text>
    </BesideChips>
  );
}

/** A bar that shows the progress of a running job; the status line says it in words. */
function ProgressEdge({ state }: { state: HomeState }) {
  // The track is the primary colour with 26 appended as its opacity, 38 of 255 or about 15 %, so
  // the theme has to give that colour as #RRGGBB.
  const colors = useColors();
  // Asks isDeviceBusy alone, while the links are also blocked by isTimeSyncing.
  if (!isDeviceBusy(state)) return null;
  // Can be missing when the job has no known share; the bar then stands at 8 % to show that
  // something is running. A real 0 stays 0 %, because ?? replaces only null and undefined. A share
  // of 0.456 becomes 46 %.
  const share = shareDone(state);
  return (
    <View aria-hidden style={[styles.edge, { backgroundColor: `${colors.primary}26` }]}>
      <View
        style={[
          styles.done,
          { width: `${Math.round((share ?? 0.08) * 100)}%`, backgroundColor: colors.primary },
        ]}
      />
    </View>
  );
}

/**
 * The edge is placed absolutely along the bottom of the card, so its coming and going doesn't move
 * the content. The transition on width turns jumps between two shares into a short glide.
 */
const styles = StyleSheet.create({
  head: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: 8,
    marginBottom: 8,
  },
  percent: { fontSize: textSize.body, fontWeight: '600', fontVariant: ['tabular-nums'] },
  edge: {
    position: 'absolute',
    left: 16,
    right: 16,
    bottom: 0,
    height: 3,
    borderTopLeftRadius: 2,
    borderTopRightRadius: 2,
    overflow: 'hidden',
  },
  done: { height: 3, transitionProperty: 'width', transitionDuration: '250ms' },
});
