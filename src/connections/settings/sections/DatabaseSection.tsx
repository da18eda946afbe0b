/*
 * Edits, tests and stores the address and token of a sync server, starts exchanges with it and
 * reports on them in one status line. Typed text and stored config are kept apart: Test uses what
 * is typed, while an exchange takes no arguments and so needs the config stored first. Saving
 * therefore runs store(), then exchange(), and the outcome is turned into text by the functions at
 * the end.
 */
import { useState } from 'react';
import { messageOf } from '../../../app/errors.ts';
import { Button } from '../../../app/kit/Button.tsx';
import { Row } from '../../../app/kit/layout.tsx';
import { StatusLine } from '../../../app/kit/StatusLine.tsx';
import { Words } from '../../../app/kit/Words.tsx';
import { t } from '../../../app/texts/texts.ts';
import { useBusy } from '../../../app/useBusy.ts';
import { useReadOnFocus } from '../../../app/useReadOnFocus.ts';
import { either } from '../../../base/language.ts';
import { counted } from '../../../base/plurals.ts';
import { exchangeWithServer } from '../../talvor/exchange.ts';
import type { TalvorSyncResult } from '../../talvor/talvorProtocol.ts';
import {
  getTalvorSyncCfg,
  setTalvorSyncCfg,
  type TalvorSyncCfg,
  testTalvorSync,
} from '../../talvor/talvorServer.ts';
import { type SectionFrame, SettingsSection } from '../SettingsSection.tsx';
import { NO_SERVER, ServerFields, serverOf, useTypedServer } from './ServerFields.tsx';
import { yesOrNo } from './yesOrNo.ts';

/** The user's own sync server. */
export function DatabaseSection(frame: SectionFrame) {
  // Null means that no server is set, and is also the value before the first read. The summary,
  // the Sync now button and the Stop syncing row all depend on it.
  const [config, setConfig] = useReadOnFocus<TalvorSyncCfg | null>(getTalvorSyncCfg, null);
  // The draft in the two fields. It reaches config only through store().
  const [typed, type] = useTypedServer(config);
  // Shared by testing, saving, syncing and stopping, so the latest message replaces the one
  // before. An empty string hides the line.
  const [status, setStatus] = useState('');
  const [saving, save] = useBusy();
  // Separate from the saving flag, so that the Save button isn't shown as loading during a long
  // exchange.
  const [syncing, sync] = useBusy();

  // Writes first and updates the screen afterwards, so a failed write leaves config as it was. The
  // result is null when the typed fields amount to no server, and onSave reads that as sync turned
  // off.
  const store = async () => {
    const next = serverOf(typed);
    await setTalvorSyncCfg(next);
    setConfig(next);
    return next;
  };
  // Tests the typed values without storing them, so an address can be tried out before it replaces
  // the current one.
  const onTest = async () => {
    setStatus(either('Testing…', 'Test en cours…'));
    setStatus((await testTalvorSync(typed.url, typed.token)).message);
  };
  /** `done`: what the status says first, such as "Saved. ". */
  const exchange = (done = '') =>
    sync(async () => {
      // With done "Saved. " this reads "Saved. Syncing…"; when Sync now passes nothing, done is ''
      // and it reads "Syncing…".
      setStatus(`${done}${either('Syncing…', 'Synchronisation…')}`);
      try {
        // Works with the stored server, so store() must have finished before this is called.
        const outcome = await exchangeWithServer();
        // Read again because the exchange may take a while, and the outer config, which this one
        // shadows, is still the value from the render that started it.
        const config = await getTalvorSyncCfg();
        // Null when the user has stopped syncing meanwhile.
        if (config) setStatus(`${done}${await resultText(outcome, config)}`);
      } catch (error) {
        // The error may have no text of its own; the general sentence then keeps the status line
        // from vanishing.
        setStatus(messageOf(error) || either('Sync failed', 'Échec de la synchronisation'));
      }
    });
  // Serves both Save and Sync now, so Sync now also stores whatever is in the fields before it
  // syncs. Only Save passes done.
  const onSave = (done?: string) =>
    save(async () => {
      try {
        // Throws when storing fails, and the catch below then skips the exchange.
        const isOn = (await store()) !== null;
        // When sync is on, the exchange soon puts its own status in place of this one. That is why
        // "Saved. " is also handed on through done.
        setStatus(isOn ? either('Saved.', 'Enregistré.') : either('Sync turned off.', 'Synchro désactivée.'));
        // Not awaited, so that the user can correct the address and save again meanwhile.
        if (isOn) exchange(done);
      } catch (error) {
        setStatus(messageOf(error) || either('Saving failed', 'Échec de l’enregistrement'));
      }
    });
  // Stores null before it clears the screen, so if that fails the config and the typed fields
  // stay.
  const onStop = async () => {
    try {
      await setTalvorSyncCfg(null);
      setConfig(null);
      // Resets the fields too; otherwise the next Save would store the old server again.
      type(NO_SERVER);
      setStatus(either('Stopped syncing.', 'Synchro arrêtée.'));
    } catch (error) {
      setStatus(messageOf(error));
    }
  };
  return (
    <SettingsSection
      title={either('Your own server', 'Votre propre serveur')}
      icon="sync"
      summary={either(
        `Sync between devices: ${yesOrNo(config !== null)}`,
        `Synchro entre appareils : ${yesOrNo(config !== null)}`,
      )}
      {...frame}
    >
      <Words tone="muted">
        {either(
          'Shares your activities and your gear with your other phones and computers, through your own server or NAS. Nothing else is sent there: for routes, workouts, race plans, health data and settings, make a backup. Everything stays on this device too, and works offline.',
          'Partage vos activités et votre matériel avec vos autres téléphones et ordinateurs, par votre propre serveur ou NAS. Rien d’autre n’y est envoyé : pour les itinéraires, séances, plans de course, données de santé et paramètres, faites une sauvegarde. Tout reste aussi sur cet appareil et marche hors ligne.',
        )}
      </Words>
      <ServerFields
        typed={typed}
        onType={type}
        example="https://my-nas.local/talvor/sync.php"
        addressName={either('Server address', 'Adresse du serveur')}
        tokenName={either('Token', 'Jeton')}
      />
      <Row>
        <Button label={either('Test', 'Tester')} variant="outline" onPress={onTest} />
        <Button
          label={t.saveBtn}
          loading={saving}
          onPress={() => onSave(either('Saved. ', 'Enregistré. '))}
        />
        <Button
          label={either('Sync now', 'Synchroniser maintenant')}
          variant="outline"
          loading={syncing}
          disabled={!config}
          onPress={() => onSave()}
        />
      </Row>
      {config && (
        <Row>
          <Button
            label={either('Stop syncing', 'Arrêter la synchro')}
            variant="outline"
            grow={false}
            onPress={onStop}
          />
        </Row>
      )}
      {!!status && <StatusLine text={status} />}
    </SettingsSection>
  );
}

/**
 * An unfinished sync counts as a result even if ok is false, because part of the data may have got
 * through and its counts are worth showing. Only the other failures lead to a second request for
 * the reason.
 */
const resultText = async (outcome: TalvorSyncResult, config: TalvorSyncCfg): Promise<string> =>
  outcome.ok || outcome.isUnfinished ? outcomeText(outcome) : reasonText(config);

/** Short, because the user has already waited for the server. */
const REASON_LIMIT_MS = 5000;

/** Why the sync failed. The user may have to correct the address or the token. */
async function reasonText({ url, token }: TalvorSyncCfg): Promise<string> {
  // Contacts the server again, for at most the short limit. If this test passes, the address and
  // token aren't to blame, so the general text is shown; if not, the test's own message says what
  // is wrong.
  const { ok, message } = await testTalvorSync(url, token, REASON_LIMIT_MS);
  return ok
    ? either(
        'The server didn’t accept everything. The app will try again later.',
        'Le serveur n’a pas tout accepté. L’app réessaiera plus tard.',
      )
    : message;
}

/**
 * Builds all the sentences first and then joins those that apply with spaces. The two counts with
 * a default of 0 may be absent from the result, and their sentences then stay out.
 */
function outcomeText({
  pulled,
  pushed,
  isWithoutFits,
  tooLarge = 0,
  withoutTrack = 0,
  isUnfinished,
}: TalvorSyncResult): string {
  // The two halves are singular and plural. They are equal because "received" and "sent" don't
  // change in English.
  const received = counted(pulled, 'received|received', 'reçu');
  const sent = counted(pushed, 'sent|sent', 'envoyé');
  const synced = either(`Synced: ${received}, ${sent}.`, `Synchronisé : ${received}, ${sent}.`);
  const withoutFits = either(
    'This server doesn’t accept FIT files, so the power and zones of your rides stay on this device.',
    'Ce serveur n’accepte pas les fichiers FIT : la puissance et les zones de vos sorties restent sur cet appareil.',
  );
  const withoutLarge = either(
    `Files that stay on this device because they are too large for this server: ${tooLarge}.`,
    `Fichiers qui restent sur cet appareil, car trop gros pour ce serveur : ${tooLarge}.`,
  );
  const missing = either(
    `Activities whose track isn’t on this server: ${withoutTrack}. A device that still has the track sends it at its next sync.`,
    `Activités dont la trace n’est pas sur ce serveur : ${withoutTrack}. Un appareil qui a encore la trace l’enverra à sa prochaine synchro.`,
  );
  const unfinished = either(
    'Not everything got through. The app will try the rest again at the next sync.',
    'Tout n’est pas passé. L’app réessaiera le reste à la prochaine synchro.',
  );
  // The order is fixed: counts first, then what stays behind. For tooLarge 1 and withoutTrack 4,
  // the user reads the synced, too-large and missing-track sentences. If isUnfinished is also set,
  // the last one gives way to the unfinished sentence, since a later sync may still change that
  // count. Conditions that fail leave false or undefined, which filter(Boolean) removes before the
  // join.
  return [
    synced,
    isWithoutFits && withoutFits,
    tooLarge > 0 && withoutLarge,
    isUnfinished ? unfinished : withoutTrack > 0 && missing,
  ]
    .filter(Boolean)
    .join(' ');
}
