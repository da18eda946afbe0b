/*
 * Edits the stored intervals.icu account and, once there is one, offers gear import and sync,
 * activity import and the weigh-in switches. The `kept` prop decides what shows: a change to it
 * refills both fields, and null hides the delete button and the blocks below the form. Saving and
 * deleting go through `useKeeping`, which writes to the store first and only then reports the new
 * value through `onKept`. The gear and activity blocks take no props: they call the library
 * directly, keep their own busy flags and pass failures to `showError`.
 */
import { useEffect, useState } from 'react';
import { showError } from '../../../app/errors.ts';
import { Button } from '../../../app/kit/Button.tsx';
import { FieldRow } from '../../../app/kit/FieldRow.tsx';
import { Row } from '../../../app/kit/layout.tsx';
import { StatusLine } from '../../../app/kit/StatusLine.tsx';
import { Words } from '../../../app/kit/Words.tsx';
import { t } from '../../../app/texts/texts.ts';
import { useBusy } from '../../../app/useBusy.ts';
import { either } from '../../../base/language.ts';
import { counted } from '../../../base/plurals.ts';
import { importFromIntervals, runGearMirror } from '../../../library/gear/gearMirror.ts';
import { importActivitiesFromIntervals } from '../../../library/import/intervalsImport.ts';
import { backfillIntervalsTracks } from '../../../library/import/trackBackfill.ts';
import { showAlert } from '../../../phone/dialogs.ts';
import {
  type IntervalsIcuCredentials,
  removeIntervalsIcuCredentials,
  saveIntervalsIcuCredentials,
} from '../../../services/intervalsClient.ts';
import { runTalvorGearSync } from '../../talvor/talvorGearSync.ts';
import { resolveGearConflictsSequentially } from './gearConflicts.ts';
import {
  type KeptDialogProps,
  KeyField,
  KeyHint,
  SaveButtons,
  ServiceDialog,
  useKeeping,
} from './ServiceDialog.tsx';
import { WeighInsBlock } from './WeighInsBlock.tsx';

interface IntervalsDialogProps extends KeptDialogProps<IntervalsIcuCredentials | null> {
  /**
   * Gets the text of the athlete field as it stands, untrimmed. It is also called when the field
   * is filled from the stored account, not only when the user types.
   */
  onAthleteTyped(athleteId: string): void;
}

export function IntervalsDialog(props: IntervalsDialogProps) {
  const { visible, onClose, kept: account, onKept, onAthleteTyped } = props;
  const [athleteId, setAthleteId] = useState('');
  const [apiKey, setApiKey] = useState('');
  const [saving, keep] = useKeeping(onKept);

  // Every change of the athlete ID has to go through here. Calling `setAthleteId` alone would
  // leave the owner of the dialog with an outdated ID.
  const typeAthlete = (text: string) => {
    setAthleteId(text);
    onAthleteTyped(text);
  };
  // Runs on mount and whenever `account` is another object, and then replaces whatever was typed.
  // A null account empties both fields, so a deleted key doesn't stay in the form.
  useEffect(() => {
    typeAthlete(account?.athleteId ?? '');
    setApiKey(account?.apiKey ?? '');
  }, [account]);

  const onSave = () => {
    // Trimmed before the check, so a field with only spaces counts as empty and nothing is stored.
    // The same trimmed pair goes to the store and to `onKept`, which keeps the two equal.
    const credentials = { athleteId: athleteId.trim(), apiKey: apiKey.trim() };
    if (!credentials.athleteId || !credentials.apiKey) {
      showAlert(t.emptyCreds, t.emptyCredsMsg);
      return;
    }
    // Only a function at this point: `useKeeping` calls it while the save button shows its busy
    // state. If it rejects, `onKept` isn't called and the error is shown instead of the
    // confirmation.
    const store = () => saveIntervalsIcuCredentials(credentials.athleteId, credentials.apiKey);
    keep(credentials, store, t.credsSaved);
  };
  // The null does two things in `useKeeping`: it tells the owner that no account is left, and it
  // selects the heading for a deletion.
  const onDelete = () => keep(null, removeIntervalsIcuCredentials, t.credsDeleted);

  return (
    <ServiceDialog visible={visible} title={t.intervalsSection} onClose={onClose}>
      <Words tone="muted">{t.intervalsDesc}</Words>
      <KeyHint hint={t.intervalsApiHint} place={t.intervalsApiLink} />
      <FieldRow
        icon="person"
        value={athleteId}
        onChangeText={typeAthlete}
        placeholder={t.athleteIdPlaceholder}
        accessibilityLabel={t.athleteId}
        autoCapitalize="none"
        autoCorrect={false}
      />
      <KeyField value={apiKey} onChange={setApiKey} />
      <SaveButtons saving={saving} onSave={onSave} onDelete={account ? onDelete : undefined} />
      {account && (
        <>
          <StatusLine text={t.keyStored} />
          <GearBlock />
          <ActivitiesBlock />
          <WeighInsBlock />
        </>
      )}
    </ServiceDialog>
  );
}

function GearBlock() {
  // Two separate flags, so that only the button that was pressed shows its progress.
  const [importing, runImport] = useBusy();
  const [syncing, runSync] = useBusy();

  const onImport = () =>
    runImport(async () => {
      // The import is awaited inside the argument, so the alert opens only after it has finished.
      // A failure skips the alert and ends in `showError`.
      showAlert(t.gearScreenTitle, t.gearImportDone(await importFromIntervals()));
    }).catch(showError);
  const onSync = () =>
    runSync(async () => {
      // Gear that another phone has sent to intervals.icu must not be sent there again.
      await runTalvorGearSync().catch(() => {});
      // Runs after the Talvor sync above has ended. That sync may fail without stopping this one,
      // because its error is swallowed.
      const { pulled, pushed, conflicts, refused } = await runGearMirror();
      // A second Talvor pass, now that the mirror has run. It isn't awaited, so the questions
      // about conflicts don't have to wait for it, and its failure stays silent.
      runTalvorGearSync().catch(() => {});
      await resolveGearConflictsSequentially(conflicts);
      if (refused.length) {
        // The summary, this heading and the refused entries each get their own line: with two
        // refusals the alert has four lines. It comes after the conflicts are settled. Without
        // refusals, the summary shows only if there were no conflicts either, as the user has then
        // already answered questions about this sync.
        const heading = either('Refused by intervals.icu:', 'Refusé par intervals.icu :');
        showAlert(t.gearScreenTitle, [t.gearSyncDone(pulled, pushed), heading, ...refused].join('\n'));
      } else if (!conflicts.length) showAlert(t.gearScreenTitle, t.gearSyncDone(pulled, pushed));
    }).catch(showError);

  return (
    <>
      <Words as="heading" level={3}>
        {t.gearScreenTitle}
      </Words>
      <Button label={t.gearImportBtn} loading={importing} onPress={onImport} />
      <Words as="small" tone="muted">
        {t.gearImportHint}
      </Words>
      <Row>
        <Button label={t.gearSyncBtn} loading={syncing} variant="outline" grow={false} onPress={onSync} />
      </Row>
      <Words as="small" tone="muted">
        {either(
          'Also sends what you added, changed or deleted here to intervals.icu.',
          'Envoie aussi à intervals.icu ce que vous avez ajouté, modifié ou supprimé ici.',
        )}
      </Words>
    </>
  );
}

/** Also says what the user can do, because the app can't get these activities. */
const withheldText = (count: number) =>
  `${counted(
    count,
    'came without time or distance.|came without time or distance.',
    'est arrivée sans durée ni distance.|sont arrivées sans durée ni distance.',
  )} ${either(
    'intervals.icu isn’t allowed to pass on what it gets from Strava. Connect your watch or bike computer to intervals.icu directly, or import the files here.',
    'intervals.icu n’a pas le droit de transmettre ce qu’il reçoit de Strava. Reliez votre montre ou votre compteur directement à intervals.icu, ou importez les fichiers ici.',
  )}`;

function ActivitiesBlock() {
  const [importing, runImport] = useBusy();
  const onImport = () =>
    runImport(async () => {
      // `withheld` may be missing from the result and then counts as 0, which leaves the
      // explanation out of the message below.
      const { imported, withheld = 0 } = await importActivitiesFromIntervals();
      // Continues in the background after the dialog closes. An activity without a track says so on its own page.
      backfillIntervalsTracks().catch(() => {});
      // Built even when nothing was imported, so the user gets an answer in that case too.
      const message = counted(
        imported,
        'activity imported from intervals.icu.|activities imported from intervals.icu.',
        'activité importée depuis intervals.icu.|activités importées depuis intervals.icu.',
      );
      // With 5 imported and 2 withheld, the alert has the sentence about the 5, an empty line,
      // then the explanation for the 2. With 0 withheld it has the first sentence only.
      showAlert(t.intervalsSection, withheld ? `${message}\n\n${withheldText(withheld)}` : message);
    }).catch(showError);

  return (
    <>
      <Words as="heading" level={3}>
        {either('Activities', 'Activités')}
      </Words>
      <Button
        label={either('Import the activities', 'Importer les activités')}
        loading={importing}
        onPress={onImport}
      />
      <Words as="small" tone="muted">
        {either(
          'Imports all activities of your account. Those that the app already has stay as they are and count only once.',
          'Importe toutes les activités de votre compte. Celles que l’app a déjà restent telles quelles et ne comptent qu’une fois.',
        )}
      </Words>
    </>
  );
}
