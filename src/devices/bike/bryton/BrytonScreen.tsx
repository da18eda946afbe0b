/*
 * Shows the Bryton's page: a connecting or error face until the editor has loaded, then the
 * rider's profile and the data screens. `BrytonScreen` makes the editor, loads it on mount and
 * closes it on unmount. Both components read the editor's store, so a change of its state redraws
 * them. `Device` hands the same editor on to the cards, whose edits and saves go back through it.
 */
import { useEffect, useState } from 'react';
import { Card } from '../../../app/kit/Card.tsx';
import { Page } from '../../../app/kit/Page.tsx';
import { Section } from '../../../app/kit/Section.tsx';
import { StatusLine } from '../../../app/kit/StatusLine.tsx';
import { Words } from '../../../app/kit/Words.tsx';
import { asTyped } from '../../../base/figures.ts';
import { either } from '../../../base/language.ts';
import { useStore } from '../../../base/store.ts';
import { ConnectFace } from '../ConnectFace.tsx';
import { ProfileCard } from '../ProfileCard.tsx';
import { type BrytonEditor, createBrytonEditor } from './brytonEditor.ts';
import { isBrytonUsbAvailable } from './brytonUsb.ts';
import { DataScreensCard } from './DataScreensCard.tsx';

export function BrytonScreen() {
  // The function itself is passed, not its result, so React calls it for the first render and
  // keeps that editor afterwards.
  const [editor] = useState(createBrytonEditor);
  const { phase, error } = useStore(editor);
  useEffect(() => {
    editor.load();
    // As the effect's cleanup, `close` drops a load still under way and disconnects. It can be
    // passed unbound because it doesn't use `this`.
    return editor.close;
  }, [editor]);
  return (
    <Page>
      {!isBrytonUsbAvailable() && (
        <Card>
          <Words tone="alert">
            {either(
              'This device can’t reach a Bryton.',
              'Cet appareil ne peut pas se connecter à un Bryton.',
            )}
          </Words>
        </Card>
      )}
      {phase === 'ready' ? (
        <Device editor={editor} />
      ) : (
        <ConnectFace
          progress={either('Connecting to the Bryton over USB…', 'Connexion au Bryton par USB…')}
          error={phase === 'error' ? error : null}
          hint={either(
            'Plug the Aero 60 into this device with a cable that carries data, then retry.',
            'Branchez l’Aero 60 à cet appareil avec un câble qui transmet les données, puis réessayez.',
          )}
          onRetry={editor.load}
        />
      )}
    </Page>
  );
}

function Device({ editor }: { editor: BrytonEditor }) {
  // `stored` is null when the screens couldn't be read; the profile is then shown without the
  // screens card.
  const { name, profile, comparison, isApplying, profileOutcome, stored } = useStore(editor);
  // `load` sets the profile in the same update as the phase 'ready', so this check mainly narrows
  // the type.
  if (!profile) return null;
  const { ftp, lthr, maxHr, weight } = profile;
  return (
    <>
      <Section title={name}>
        <Words tone="muted">
          {either(
            `Device profile: FTP ${ftp} W · threshold HR ${lthr} bpm · max HR ${maxHr} bpm · ${asTyped(weight)}\u00a0kg`,
            `Profil de l’appareil : FTP ${ftp} W · FC seuil ${lthr} bpm · FC max ${maxHr} bpm · ${asTyped(weight)}\u00a0kg`,
          )}
        </Words>
      </Section>
      <ProfileCard device="Bryton" comparison={comparison} isSaving={isApplying} onApply={editor.apply}>
        {profileOutcome && <StatusLine text={profileOutcome.text} tone="alert" />}
      </ProfileCard>
      {stored && <DataScreensCard editor={editor} />}
    </>
  );
}
