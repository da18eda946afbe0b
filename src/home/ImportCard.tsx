/*
 * Offers the ways to bring in activities and shows how a cable import is going. The state's
 * mtpImport picks the heading and decides between a spinner and the choices, while the phone's
 * abilities decide which choices exist. Importing a file is possible on every phone; the others
 * depend on drives, the GarminMtp module or a reachable watch. The card starts nothing by itself
 * except opening a drive: the rest goes to its parent through callbacks.
 */
import type { ComponentProps, ReactNode } from 'react';
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';
import { useExperimental } from '../app/experimental.tsx';
import { Button } from '../app/kit/Button.tsx';
import { Words } from '../app/kit/Words.tsx';
import { t } from '../app/texts/texts.ts';
import { textSize, useColors } from '../app/theme.tsx';
import { either } from '../base/language.ts';
import { reachesWatches } from '../devices/watch/bleLink.ts';
import { FileImport } from '../library/import/FileImport.tsx';
import { phone } from '../phone/phone.ts';
import type { HomeState } from './homeState.ts';
import { DeviceCard } from './layout.tsx';
import { openDrive } from './OpenAnotherDevice.tsx';

interface ImportCardProps {
  state: HomeState;
  /**
   * Starts the import from a Garmin watch on its cable; the progress comes back through
   * state.mtpImport.
   */
  onImport(): void;
  /**
   * Only asks for pairing. HomeScreen answers by opening its menu of devices.
   */
  onPair(): void;
  /**
   * HomeScreen passes its readAgain here, so that the cards below show the imported file.
   */
  onFileImported(): void;
  /** Called when the user has opened a device that the phone can't detect by itself. */
  onOpened(): void;
}

/** Shown while nothing is linked: all the ways to bring in activities. */
export function ImportCard({ state, onImport, onPair, onFileImported, onOpened }: ImportCardProps) {
  // Either can rule out a choice: without drives there is no button for plugged-in devices, and
  // without the GarminMtp module none for a Garmin watch on its cable.
  const { drives, native } = phone();
  const colors = useColors();
  // Changes only the wording of the Bluetooth choice, which mentions bike computers when the
  // magene feature is on. Whether the choice is there depends on reachesWatches.
  const { features } = useExperimental();
  const { isRunning, isDone, summary } = state.mtpImport;
  // While an import runs or after it is done, the summary moves to the smaller line below and the
  // title says what is going on. Otherwise the summary is itself the title and the smaller line is
  // left out, so the same text doesn't appear twice. With no summary either, there is no title.
  // Running wins over done, so the user isn't told to unplug during a load.
  const title = isRunning
    ? either('Loading', 'Chargement en cours')
    : isDone
      ? either('You can unplug your watch.', 'Vous pouvez débrancher votre montre.')
      : summary;
  return (
    <DeviceCard wide>
      <View style={styles.content}>
        {!!title && (
          <Text role="status" style={[styles.title, { color: colors.text }]}>
            {title}
          </Text>
        )}
        {(isRunning || isDone) && !!summary && (
          <Text style={[styles.summary, { color: colors.mutedText }]}>{summary}</Text>
        )}
        {isRunning ? (
          <ActivityIndicator size="small" color={colors.primary} />
        ) : (
          <View style={styles.buttons}>
            <Choice
              from={either('A FIT or GPX file with a GPS track', 'Un fichier FIT ou GPX avec une trace GPS')}
            >
              <FileImport onDone={onFileImported} />
            </Choice>
            {drives && (
              <ChoiceButton
                from={either('A Garmin handheld or a Bryton Aero 60', 'Un GPS Garmin ou un Bryton Aero 60')}
                label={either('Open a plugged-in device', 'Ouvrir un appareil branché')}
                icon="link"
                onPress={() => openDrive(onOpened)}
              />
            )}
            {native.get('GarminMtp') && (
              <ChoiceButton
                from={either('From a Garmin watch on its cable', 'Depuis une montre Garmin, par son câble')}
                label={either('Load your activities', 'Charger vos activités')}
                icon="watch"
                onPress={onImport}
              />
            )}
            {reachesWatches() && (
              <ChoiceButton
                from={
                  features.magene
                    ? either('A Suunto watch, or a bike computer', 'Une montre Suunto, ou un compteur')
                    : either('A Suunto watch', 'Une montre Suunto')
                }
                label={t.homeBleConnectBtn}
                icon="bluetooth"
                disabled={state.status === 'connecting'}
                onPress={onPair}
              />
            )}
          </View>
        )}
      </View>
    </DeviceCard>
  );
}

/** One way to get activities, and the devices it is for. */
const Choice = ({ from, children }: { from: string; children: ReactNode }) => (
  <View style={styles.choice}>
    {children}
    <Words as="small" tone="muted" align="center">
      {from}
    </Words>
  </View>
);

/**
 * Takes "from" out for the caption and passes the rest on to the button. The spread comes last, so
 * a caller can override the variant and grow.
 */
const ChoiceButton = ({ from, ...button }: { from: string } & ComponentProps<typeof Button>) => (
  <Choice from={from}>
    <Button variant="outline" grow={false} {...button} />
  </Choice>
);

/**
 * Each choice starts at 240 wide and grows to fill its row. With the gap of 8, two fit side by
 * side from 488 (240 + 8 + 240), and in a narrower card they stack.
 */
const styles = StyleSheet.create({
  content: { alignItems: 'center', gap: 12 },
  title: { fontSize: textSize.subtitle, fontWeight: '700', textAlign: 'center' },
  summary: { fontSize: textSize.body, lineHeight: 19, textAlign: 'center' },
  buttons: { alignSelf: 'stretch', flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  choice: { flexBasis: 240, flexGrow: 1, gap: 4 },
});
