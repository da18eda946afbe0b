/*
 * Puts the gear screen together and decides which dialog is over it. The screen holds one shelf
 * while it is mounted and hands it to everything below. The opener puts a description of a dialog
 * into state, and its kind selects the component to draw, so at most one of these dialogs is open.
 */
import { useEffect, useMemo, useState } from 'react';
import { EmptyFace, LoadingFace } from '../../app/kit/faces.tsx';
import { Page } from '../../app/kit/Page.tsx';
import { TextDialog } from '../../app/kit/TextDialog.tsx';
import { t } from '../../app/texts/texts.ts';
import { either } from '../../base/language.ts';
import { useStore } from '../../base/store.ts';
import { finishedImports } from '../gear/gearMirror.ts';
import { DefaultGearCard, DefaultGearDialog } from './DefaultGear.tsx';
import { dialogOpener, type GearDialog } from './gearDialogs.ts';
import { createGearShelf } from './gearShelf.ts';
import { KindSections } from './KindSections.tsx';
import { ReminderDialog } from './ReminderDialog.tsx';

export function GearScreen() {
  // The function is passed, not called, so React runs it for the first render only and the shelf
  // keeps what it has loaded.
  const [shelf] = useState(createGearShelf);
  const [dialog, show] = useState<GearDialog | null>(null);
  const open = useMemo(() => dialogOpener(shelf, show), [shelf]);
  const { loading, isRead, gear } = useStore(shelf);
  // If a reminder takes long to store, it must not close a dialog that was opened since.
  const close = () => show((now) => (now === dialog ? null : now));
  useEffect(() => {
    shelf.open();
  }, [shelf]);
  const { count: imports } = useStore(finishedImports());
  // Reading again can overlap with the reading that open started. The shelf numbers its loads and
  // lets only the latest one write.
  useEffect(() => {
    if (imports) shelf.refresh();
  }, [shelf, imports]);

  if (loading) return <LoadingFace />;
  // Loading also ends after a failed read. The hint about having no gear therefore waits for
  // isRead, too.
  return (
    <>
      <Page isWide gap={6}>
        {isRead && !gear.length && (
          <EmptyFace
            icon="cycling"
            title={t.gearEmpty}
            hint={either(
              'Add some below, or import it from intervals.icu in Settings.',
              'Ajoutez-en ci-dessous, ou importez-le depuis intervals.icu dans Paramètres.',
            )}
          />
        )}
        <KindSections shelf={shelf} open={open} />
        {gear.length > 0 && <DefaultGearCard shelf={shelf} open={open} />}
      </Page>
      {dialog?.kind === 'text' && <TextDialog {...dialog} onClose={close} />}
      {dialog?.kind === 'reminder' && <ReminderDialog owner={dialog.owner} shelf={shelf} onClose={close} />}
      {dialog?.kind === 'defaults' && (
        <DefaultGearDialog sport={dialog.sport} shelf={shelf} onClose={close} />
      )}
    </>
  );
}
