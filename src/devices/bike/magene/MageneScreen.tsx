/*
 * Connects to a Magene bike computer through one editor and shows what it reports. The editor is a
 * store: the components below subscribe to it with useStore and start actions by calling its
 * functions, so none of them passes results to another. The phase decides between a hint to pair,
 * the connecting face and the cards, and `busy` names the action that is running.
 */
import { useEffect, useState } from 'react';
import { Button } from '../../../app/kit/Button.tsx';
import { EmptyFace } from '../../../app/kit/faces.tsx';
import { Page } from '../../../app/kit/Page.tsx';
import { Section } from '../../../app/kit/Section.tsx';
import { Words } from '../../../app/kit/Words.tsx';
import { asTyped } from '../../../base/figures.ts';
import { either } from '../../../base/language.ts';
import { useStore } from '../../../base/store.ts';
import { ConnectFace } from '../ConnectFace.tsx';
import { ProfileCard } from '../ProfileCard.tsx';
import { createMageneEditor, type MageneEditor } from './mageneEditor.ts';
import { OutcomeLine } from './OutcomeLine.tsx';
import { PagesCard } from './PagesCard.tsx';
import { SettingsCard } from './SettingsCard.tsx';

export function MageneScreen() {
  // The function itself is passed, not its result, so React calls it for the first render and
  // keeps that editor for as long as the screen is mounted.
  const [editor] = useState(createMageneEditor);
  const { phase, isWaiting, error } = useStore(editor);
  // Loading starts after the first render, and leaving the screen closes the editor. `close` and
  // `load` are handed over as bare functions, here and for the retry button, so they must work
  // without `this`.
  useEffect(() => {
    editor.load();
    return editor.close;
  }, [editor]);
  // With nothing paired there is nothing to retry, so this case comes before the connecting face,
  // which would offer that.
  if (phase === 'none') {
    return (
      <EmptyFace
        icon="magene"
        title={either('No Magene paired yet', 'Aucun Magene associé')}
        hint={either(
          'Use “Pair via Bluetooth” on Home first.',
          'Utilisez d’abord « Associer en Bluetooth » sur l’accueil.',
        )}
      />
    );
  }
  return (
    <Page>
      {phase === 'ready' ? (
        <Device editor={editor} />
      ) : (
        <ConnectFace
          progress={
            isWaiting
              ? either('Another job is using the Magene…', 'Une autre tâche utilise le Magene…')
              : either('Connecting to the Magene over Bluetooth…', 'Connexion au Magene en Bluetooth…')
          }
          error={phase === 'error' ? error : null}
          hint={either(
            'Wake the C406 (any button) and keep it close, then retry.',
            'Réveillez le C406 (n’importe quel bouton) et gardez-le tout près, puis réessayez.',
          )}
          onRetry={editor.load}
        />
      )}
    </Page>
  );
}

/**
 * A card appears once the editor holds its data, so a part that is missing doesn't keep the others
 * away. An empty `busy` means idle; any other value disables the profile's button, while only
 * 'profile' shows it as saving.
 */
function Device({ editor }: { editor: MageneEditor }) {
  const { busy, comparison, profile, storedPages, storedSettings } = useStore(editor);
  return (
    <>
      <DeviceCard editor={editor} />
      {profile && (
        <ProfileCard
          device="Magene"
          comparison={comparison}
          isSaving={busy === 'profile'}
          disabled={busy !== ''}
          onApply={editor.applyProfile}
        >
          <OutcomeLine editor={editor} of="profile" />
        </ProfileCard>
      )}
      {storedPages && <PagesCard editor={editor} />}
      {storedSettings && <SettingsCard editor={editor} />}
    </>
  );
}

function DeviceCard({ editor }: { editor: MageneEditor }) {
  const { device, profile, busy } = useStore(editor);
  // `||` rather than `??`, so that an empty device name also gives way to the model's name.
  return (
    <Section title={device?.name || 'Magene C406'}>
      {profile && (
        <Words tone="muted">
          {either(
            `Device profile: FTP ${profile.ftp} W · threshold HR ${profile.lthr} bpm · max HR ${profile.maxHr} bpm · ${asTyped(profile.weight)}\u00a0kg · age ${profile.age}`,
            `Profil de l’appareil : FTP ${profile.ftp} W · FC seuil ${profile.lthr} bpm · FC max ${profile.maxHr} bpm · ${asTyped(profile.weight)}\u00a0kg · ${profile.age} ans`,
          )}
        </Words>
      )}
      <Button
        variant="outline"
        label={
          busy === 'altitude'
            ? either('Calibrating…', 'Calibration…')
            : either('Calibrate altitude', 'Calibrer l’altitude')
        }
        disabled={busy !== ''}
        onPress={editor.calibrateAltitude}
      />
      <OutcomeLine editor={editor} of="altitude" />
    </Section>
  );
}
