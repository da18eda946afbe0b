/*
 * Shows the card of a Bryton connected by cable: where its settings are, how the last import went,
 * and buttons to import rides or pair something else. It holds no state; the import's progress and
 * the running Magene action both come from the shared bike state, and presses go back through the
 * callbacks.
 */
import { Button } from '../../app/kit/Button.tsx';
import { Chip } from '../../app/kit/Chip.tsx';
import { Stack } from '../../app/kit/layout.tsx';
import { StatusLine } from '../../app/kit/StatusLine.tsx';
import { settingsOf } from '../../app/screenTitles.ts';
import { t } from '../../app/texts/texts.ts';
import { either } from '../../base/language.ts';
import type { SyncProgress } from '../../library/import/syncProgress.ts';
import { ejectHint } from '../../phone/drives.ts';
import { CardLine, CardRow, CardTitle } from '../DeviceLines.tsx';
import { DeviceCard } from '../layout.tsx';
import { type BikeState, isImportingBryton } from './bikeState.ts';
import { ridesText, syncRidesLabel } from './ridesText.ts';

interface BrytonCardProps {
  state: BikeState;
  onSync(): void;
  /** Null while another device's card offers it, and where nothing can be reached over Bluetooth. */
  onPair: (() => void) | null;
}

export function BrytonCard({ state, onSync, onPair }: BrytonCardProps) {
  const { brytonRides, mageneAction } = state;
  const isImporting = isImportingBryton(state);
  // The search is the Magene's, not the Bryton's. It blocks the pairing button here because the
  // two devices share one state.
  const isSearching = mageneAction === 'scan';
  return (
    <DeviceCard>
      <Stack>
        <Stack gap={0}>
          <CardTitle>Bryton Aero 60</CardTitle>
          <CardLine>
            {either(
              `“${settingsOf('Bryton')}” and “${t.experimentalWorkoutCalendar}” are in the menu.`,
              `« ${settingsOf('Bryton')} » et « ${t.experimentalWorkoutCalendar} » sont dans le menu.`,
            )}
          </CardLine>
          {ejectHint('bryton') !== '' && <CardLine>{ejectHint('bryton')}</CardLine>}
          <CardRow>
            <Chip icon="check" label={t.homeDeviceConnectedStatus} />
            <Chip icon="check" label={t.homeConnVia(t.homeConnViaUsb)} />
          </CardRow>
        </Stack>
        {brytonRides && (
          <StatusLine
            text={importText(brytonRides)}
            tone={brytonRides.phase === 'error' ? 'alert' : 'muted'}
          />
        )}
        <Button icon="sync" label={syncRidesLabel(isImporting)} disabled={isImporting} onPress={onSync} />
        {onPair && (
          <Button
            variant="text"
            tone="primary"
            label={
              isSearching
                ? either('Searching…', 'Recherche…')
                : either('Pair another device via Bluetooth', 'Associer un autre appareil en Bluetooth')
            }
            disabled={isSearching}
            onPress={onPair}
          />
        )}
      </Stack>
    </DeviceCard>
  );
}

/**
 * Turns the progress of an import into one line. The phases error, reading and writing return
 * early; what remains, such as done, gets the summary of the rides found.
 */
function importText(progress: SyncProgress): string {
  const { phase, error, current, total } = progress;
  // An error phase can come with an empty message; the general text then keeps the line from being
  // blank.
  if (phase === 'error') return error || either('Sync failed', 'La synchronisation a échoué');
  if (phase === 'reading') return t.fetching;
  // Here current counts the rides already finished, so one is added to name the ride in progress:
  // current 0 of 3 reads "Importing 1/3…".
  if (phase === 'writing')
    return either(`Importing ${current + 1}/${total}…`, `Import ${current + 1}/${total}…`);
  return ridesText(progress);
}
