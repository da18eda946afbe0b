/*
 * Shows the card for a Magene in two forms: with a known device it has a status line and buttons
 * to import, connect and forget, and without one it offers another search. All of it is derived
 * from the shared bike state. Two text lines may appear, one worked out from a running import and
 * one that the actions have stored as their result.
 */
import { StyleSheet, View } from 'react-native';
import { Icon } from '../../app/Icon.tsx';
import { Button } from '../../app/kit/Button.tsx';
import { Row, Stack } from '../../app/kit/layout.tsx';
import { StatusLine } from '../../app/kit/StatusLine.tsx';
import { t } from '../../app/texts/texts.ts';
import { useColors } from '../../app/theme.tsx';
import { percentText } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import type { KnownMagene } from '../../devices/bike/bikePreferences.ts';
import { CardLine, CardTitle } from '../DeviceLines.tsx';
import { DeviceCard } from '../layout.tsx';
import type { BikeState } from './bikeState.ts';
import { MAGENE_NAME, type MageneActions } from './mageneActions.ts';
import { syncRidesLabel } from './ridesText.ts';

interface MageneCardProps {
  state: BikeState;
  actions: MageneActions;
}

/** The paired Magene; before that, the progress of the search for one. */
export function MageneCard({ state, actions }: MageneCardProps) {
  // The stored name may be empty, in which case the title falls back to the general name, as it
  // does while no device is known.
  const colors = useColors();
  const { magene, mageneText, mageneRides } = state;
  // Null unless rides are being imported, so a search or a connection adds no progress line of its
  // own.
  const progress = importText(state);
  return (
    <DeviceCard>
      <Stack>
        <Row wrap={false} gap={10}>
          <Icon name="magene" size={26} color={colors.text} />
          <View style={styles.texts}>
            <CardTitle>{magene?.name || MAGENE_NAME}</CardTitle>
            {magene && <CardLine>{statusText(state)}</CardLine>}
          </View>
        </Row>
        {progress && <StatusLine text={progress} />}
        {!!mageneText && (
          <StatusLine text={mageneText} tone={mageneRides?.phase === 'error' ? 'alert' : 'muted'} />
        )}
        {magene ? (
          <Actions magene={magene} action={state.mageneAction} actions={actions} />
        ) : (
          <Button
            variant="outline"
            icon="bluetooth"
            label={either('Search again', 'Rechercher à nouveau')}
            disabled={state.mageneAction !== ''}
            onPress={actions.scanMagene}
          />
        )}
      </Stack>
    </DeviceCard>
  );
}

interface ActionsProps {
  magene: KnownMagene;
  /**
   * The empty string means that nothing is running.
   */
  action: BikeState['mageneAction'];
  actions: MageneActions;
}

/**
 * One running action disables all three buttons, while only the button whose action runs changes
 * its label.
 */
function Actions({ magene, action, actions }: ActionsProps) {
  const isBusy = action !== '';
  return (
    <>
      <Button
        icon="sync"
        label={syncRidesLabel(action === 'rides')}
        disabled={isBusy}
        onPress={actions.syncMagene}
      />
      <Row>
        <Button
          variant="text"
          tone="primary"
          label={action === 'status' ? either('Connecting…', 'Connexion…') : either('Connect', 'Connecter')}
          disabled={isBusy}
          onPress={() => actions.connectMagene(magene)}
        />
        <Button
          variant="text"
          tone="muted"
          label={either('Forget', 'Oublier')}
          disabled={isBusy}
          onPress={actions.forgetMagene}
        />
      </Row>
    </>
  );
}

/**
 * The status exists only after a connection has read it. Until then the line tells the rider to
 * wake the device.
 */
function statusText({ mageneStatus }: BikeState): string {
  if (!mageneStatus) {
    return either('Bluetooth · wake it to connect', 'Bluetooth · réveillez-le pour vous connecter');
  }
  const { battery, firmware } = mageneStatus;
  // The battery is compared with null so that an empty battery, 0, is still shown. Without a
  // battery level, firmware 1.42 gives just "Firmware 1.42".
  const known = [
    battery !== null && `${either('Battery', 'Batterie')} ${percentText(battery)}`,
    firmware && `Firmware ${firmware}`,
  ];
  // The filter drops the parts that are false, null or empty. If both are missing, the joined text
  // is empty and "Bluetooth" takes its place.
  return known.filter(Boolean).join(' · ') || 'Bluetooth';
}

/** Null while no rides are being imported. */
function importText({ mageneAction, mageneRides }: BikeState): string | null {
  // The action is checked too because mageneRides outlives the import: its last progress stays in
  // the state, where the card uses it for the tone of the result.
  if (mageneAction !== 'rides' || !mageneRides) return null;
  const { phase, current, total } = mageneRides;
  // Unlike on the Bryton card, current is shown as it is. A total of 0 doesn't count as writing
  // yet and falls through to "Connecting…".
  if (phase === 'writing' && total > 0) return `Import ${current}/${total}…`;
  return phase === 'reading' ? t.fetching : either('Connecting…', 'Connexion…');
}

const styles = StyleSheet.create({ texts: { flex: 1 } });
