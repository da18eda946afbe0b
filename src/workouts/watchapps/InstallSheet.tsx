/*
 * Walks the user through sport mode, screen and field, and then installs the app there. The wizard
 * store holds every choice, and the step on show follows from which of them are still null. The
 * sheet starts by reading the modes from the watch, and hides the choices while the wizard is
 * busy. Tapping a field is the last step: it starts the installation without a further question.
 */
import { useEffect, useState } from 'react';
import { BusyLine } from '../../app/kit/BusyLine.tsx';
import { Button } from '../../app/kit/Button.tsx';
import { ListRow } from '../../app/kit/ListRow.tsx';
import { Stack } from '../../app/kit/layout.tsx';
import { Problem } from '../../app/kit/Problem.tsx';
import { TitledSheet } from '../../app/kit/TitledSheet.tsx';
import { Words } from '../../app/kit/Words.tsx';
import { t } from '../../app/texts/texts.ts';
import { either } from '../../base/language.ts';
import { useStore } from '../../base/store.ts';
import { createInstallWizard, editableDisplays, type Install, type InstallWizard } from './installWizard.ts';

interface InstallSheetProps {
  title: string;
  /** The title of the message that the app has been installed. */
  alertTitle: string;
  /**
   * Receives the chosen place and a function for reporting progress.
   */
  install: Install;
  onClose(): void;
}

/** Asks where on the watch an app should go, and installs it there. */
export function InstallSheet({ title, alertTitle, install, onClose }: InstallSheetProps) {
  // The wizard keeps the install, alertTitle and onClose of the first render. Later props don't
  // reach it, so the sheet has to be unmounted before it can serve another app.
  const [wizard] = useState(() => createInstallWizard(install, alertTitle, onClose));
  const { busy, isWaiting, error } = useStore(wizard);
  // Any busy state other than installing gets the text about reading modes. Waiting for the watch
  // takes precedence over both.
  const busyText = busy === 'installing' ? t.appZoneInstalling : t.appZoneReadingModes;
  useEffect(() => {
    wizard.readModes();
  }, [wizard]);
  return (
    <TitledSheet title={title} onClose={wizard.close}>
      <Words as="small" tone="warning">
        {either(
          'You can’t remove an app from the watch from here once it is installed.',
          'Une fois installée, une app ne peut plus être retirée de la montre depuis cet écran.',
        )}
      </Words>
      {busy && <BusyLine text={isWaiting ? t.watchInUse : busyText} />}
      <Problem text={error} />
      {!busy && <Choices wizard={wizard} />}
      <Button
        label={t.cancel}
        variant="text"
        tone="muted"
        disabled={busy === 'installing'}
        onPress={wizard.close}
      />
    </TitledSheet>
  );
}

/**
 * Picks the step to show. The tests must keep this order, since a screen can only be looked up in
 * a chosen mode, and a field only on a chosen screen.
 */
function Choices({ wizard }: { wizard: InstallWizard }) {
  const { modes, mode, display } = useStore(wizard);
  if (!modes.length) {
    return (
      <>
        <Words tone="muted">
          {either(
            'No sport modes could be read. Is the watch connected?',
            'Aucun mode sport n’a pu être lu. La montre est-elle connectée ?',
          )}
        </Words>
        <Button label={either('Try again', 'Réessayer')} variant="outline" onPress={wizard.readModes} />
      </>
    );
  }
  // Compared with null because 0 is a valid choice, namely the first mode.
  const chosen = mode === null ? undefined : modes[mode];
  if (!chosen) {
    return (
      <ChoiceList
        title={t.appZonePickMode}
        choices={modes.map(({ settings }, position) => ({ label: settings.name, position }))}
        onChoose={wizard.chooseMode}
      />
    );
  }
  if (display === null) {
    // The list may leave out displays, so each entry carries its own position in the mode. That
    // position is what gets stored, and the field step uses it to index the mode's full list of
    // displays. A screen without a number is labelled from it: position 2 reads as screen 3.
    const screens = editableDisplays(chosen);
    if (!screens.length) return <Words tone="muted">{t.appZoneNoRealScreens}</Words>;
    return (
      <ChoiceList
        title={t.appZonePickScreen}
        choices={screens.map(({ screenNumber, position, fields }) => ({
          label: t.appZoneScreenLabel(screenNumber ?? position + 1),
          detail: fields.map(({ typeLabel }) => typeLabel).join(' · '),
          position,
        }))}
        onChoose={wizard.chooseDisplay}
      />
    );
  }
  // Only this step passes an action text, which tells the user that a tap here installs.
  return (
    <ChoiceList
      title={t.appZonePickField}
      choices={(chosen.displays[display]?.fields ?? []).map(({ typeLabel }, position) => ({
        label: typeLabel,
        position,
      }))}
      action={t.appZoneInstallBtn}
      onChoose={wizard.chooseField}
    />
  );
}

interface ChoiceListProps {
  title: string;
  choices: readonly { label: string; detail?: string; position: number }[];
  /** What a tap does. Shown at the end of each row. */
  action?: string;
  /**
   * Gets the position stored in the choice, which can differ from the row's place in the list.
   */
  onChoose(position: number): void;
}

const ChoiceList = ({ title, choices, action, onChoose }: ChoiceListProps) => (
  <Stack gap={2}>
    <Words as="strong" level={3}>
      {title}
    </Words>
    {choices.map(({ label, detail, position }) => (
      <ListRow
        key={position}
        title={label}
        detail={detail}
        value={action}
        onPress={() => onChoose(position)}
      />
    ))}
  </Stack>
);
