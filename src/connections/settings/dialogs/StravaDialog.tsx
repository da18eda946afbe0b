/*
 * Connects the app to Strava or disconnects it, depending on `kept`, which here is just whether
 * the user is signed in. Connecting only opens Strava's authorization page: the result doesn't
 * come back through this dialog, which shows the change once the prop does.
 */
import { showError } from '../../../app/errors.ts';
import { Button } from '../../../app/kit/Button.tsx';
import { Chip } from '../../../app/kit/Chip.tsx';
import { StatusLine } from '../../../app/kit/StatusLine.tsx';
import { Words } from '../../../app/kit/Words.tsx';
import { t } from '../../../app/texts/texts.ts';
import { either } from '../../../base/language.ts';
import { showAlert } from '../../../phone/dialogs.ts';
import { phone } from '../../../phone/phone.ts';
import { getAuthorizationUrl, isStravaAvailable, logout } from '../../../services/stravaClient.ts';
import { type KeptDialogProps, ServiceDialog } from './ServiceDialog.tsx';

export function StravaDialog({ visible, onClose, kept: signedIn, onKept }: KeptDialogProps<boolean>) {
  const onConnect = async () => {
    try {
      // The address is built inside the `try`, so an error from building it is shown just like a
      // failure to open it.
      await phone().links.open(getAuthorizationUrl());
    } catch (error) {
      showError(error, t.stravaError);
    }
  };
  const onDisconnect = async () => {
    try {
      // Has to succeed before `onKept(false)`. If it throws, the dialog still shows the user as
      // connected.
      await logout();
      onKept(false);
      showAlert('Strava', t.stravaDisconnected);
    } catch (error) {
      showError(error, t.stravaError);
    }
  };
  // When false, the connect button is disabled and a line below it says why. Disconnecting doesn't
  // depend on it.
  const canSignIn = isStravaAvailable();
  return (
    <ServiceDialog visible={visible} title={t.stravaSection} onClose={onClose}>
      <Words tone="muted">{t.stravaSettingsDesc}</Words>
      {signedIn ? (
        <>
          <Chip icon="check" label={t.stravaConnectedStatus} />
          <Button variant="text" label={t.stravaDisconnectBtn} onPress={onDisconnect} />
        </>
      ) : (
        <>
          <Button label={t.connect} disabled={!canSignIn} onPress={onConnect} />
          {!canSignIn && (
            <StatusLine
              text={either(
                'Strava can’t be connected here: the person who runs this app has to register it with Strava first.',
                'Strava ne peut pas être connecté ici : la personne qui gère cette app doit d’abord l’enregistrer chez Strava.',
              )}
            />
          )}
        </>
      )}
    </ServiceDialog>
  );
}
