/*
 * Signs the user in to the ranking service and uploads GPX files to it. `kept` selects the view:
 * the sign-in form while it is null, the upload buttons once there is an account. The state of
 * both views lives in two hooks called by the dialog, so it outlasts the switch from one view to
 * the other, and both report to the one status text at the bottom. An upload takes two presses:
 * picking a file loads the list of boards, and choosing a board sends the file.
 */
import { useState } from 'react';
import { isCancel, messageOf } from '../../../app/errors.ts';
import { Button } from '../../../app/kit/Button.tsx';
import { FieldRow } from '../../../app/kit/FieldRow.tsx';
import { Row } from '../../../app/kit/layout.tsx';
import { StatusLine } from '../../../app/kit/StatusLine.tsx';
import { Words } from '../../../app/kit/Words.tsx';
import { useBusy } from '../../../app/useBusy.ts';
import { either } from '../../../base/language.ts';
import { fileNameOf } from '../../../phone/files.ts';
import { pickGpxFile } from '../../../phone/userFiles.ts';
import {
  type BdvAccount,
  type BdvSupport,
  bdvHasBuildKey,
  bdvLogin,
  fetchBdvSupports,
  isRankingAvailable,
  RANKING_SERVICE_LABEL,
  removeBdvAccount,
  uploadSessionToBdv,
} from '../../../services/rankingClient.ts';
import { type KeptDialogProps, ServiceDialog, StatusText } from './ServiceDialog.tsx';

/** Keeps the typed texts, the picked file and the status while it is closed. */
export function RankingDialog({ visible, onClose, kept, onKept }: KeptDialogProps<BdvAccount | null>) {
  // Shared by signing in, picking, sending and signing out. Each new message replaces the last
  // one, and an empty text hides the line.
  const [status, setStatus] = useState('');
  const signIn = useSignIn(onKept, setStatus);
  const upload = useSessionUpload(kept, onKept, setStatus);
  return (
    <ServiceDialog visible={visible} title={RANKING_SERVICE_LABEL} onClose={onClose}>
      {!isRankingAvailable() && (
        <StatusLine
          text={either(
            'Nothing can be sent from here: the person who runs this app has to set the address of basedevitesse (RANKING_SERVICE_URL).',
            'Rien ne peut être envoyé d’ici : la personne qui gère cette app doit indiquer l’adresse de basedevitesse (RANKING_SERVICE_URL).',
          )}
        />
      )}
      {kept ? <Sessions account={kept} upload={upload} /> : <SignInForm signIn={signIn} />}
      <StatusText>{status}</StatusText>
    </ServiceDialog>
  );
}

/**
 * Brings its own punctuation, because French puts a space before the colon: the name Sam gives
 * “Signed in: Sam” or “Connecté : Sam”. Without a name it adds nothing, and the sentence still
 * reads well.
 */
const nameAfter = ({ name }: BdvAccount): string => (name ? either(`: ${name}`, ` : ${name}`) : '');

/**
 * Errors are caught in `submit` and shown as the status, so the caller of `submit` has nothing to
 * handle.
 */
function useSignIn(onAccount: (account: BdvAccount) => void, onStatus: (status: string) => void) {
  const [login, setLogin] = useState('');
  const [password, setPassword] = useState('');
  const [key, setKey] = useState('');
  const [busy, run] = useBusy();
  const submit = () =>
    run(async () => {
      onStatus(either('Signing in…', 'Connexion…'));
      try {
        // `key` is passed along even when the form hides its field because the build has a key.
        const account = await bdvLogin(login, password, key);
        // The password and the key are cleared only after a successful sign-in, so a failed try
        // can be corrected without typing everything again. Clearing is needed because this state
        // outlives the form: after signing out, the fields would otherwise be filled again. The
        // user name stays on purpose of the same effect.
        setPassword('');
        setKey('');
        onStatus('');
        onAccount(account);
      } catch (error) {
        // Also replaces the “Signing in…” text, which would otherwise stay after a failure.
        onStatus(messageOf(error));
      }
    });
  return { login, setLogin, password, setPassword, key, setKey, busy, submit };
}

function SignInForm({ signIn }: { signIn: ReturnType<typeof useSignIn> }) {
  return (
    <>
      <Words tone="muted">
        {either('Sign in with your account at', 'Connectez-vous avec votre compte')} {RANKING_SERVICE_LABEL}{' '}
        {either(
          'to send your activities to the ranking. The app doesn’t keep your password.',
          'pour envoyer vos activités au classement. L’app ne garde pas votre mot de passe.',
        )}
      </Words>
      <FieldRow
        icon="person"
        placeholder={either('User name', 'Identifiant')}
        value={signIn.login}
        onChangeText={signIn.setLogin}
        autoCapitalize="none"
        autoCorrect={false}
      />
      <FieldRow
        icon="key"
        placeholder={either('Password', 'Mot de passe')}
        value={signIn.password}
        onChangeText={signIn.setPassword}
        secureTextEntry
      />
      {!bdvHasBuildKey() && (
        <FieldRow
          icon="key"
          placeholder={either('This app’s key for basedevitesse', 'Clé de cette app pour basedevitesse')}
          value={signIn.key}
          onChangeText={signIn.setKey}
          secureTextEntry
        />
      )}
      <Button label={either('Sign in', 'Se connecter')} loading={signIn.busy} onPress={signIn.submit} />
    </>
  );
}

function useSessionUpload(
  account: BdvAccount | null,
  onAccount: (account: BdvAccount | null) => void,
  onStatus: (status: string) => void,
) {
  // `file` and `supports` belong together: the boards are offered for the picked file. `forget`
  // clears both, after an accepted upload and after signing out.
  const [file, setFile] = useState<string | null>(null);
  const [supports, setSupports] = useState<BdvSupport[] | null>(null);
  const [busy, run] = useBusy();

  const forget = () => {
    setSupports(null);
    setFile(null);
  };
  /** Runs a step and shows its error as the status, unless the user cancelled a dialog. */
  const step = (job: () => Promise<void>) =>
    run(() =>
      job().catch((error) => {
        if (!isCancel(error)) onStatus(either(`Error: ${messageOf(error)}`, `Erreur : ${messageOf(error)}`));
      }),
    );

  return {
    supports,
    busy,
    // The functions returned here use only variables of the hook and not `this`, so the buttons
    // can take `upload.pick` and `upload.signOut` directly as handlers.
    pick() {
      // Checked before the file dialog opens, so the user doesn't pick a file that can't be sent.
      // The key is part of the stored account, which is why the message asks for a new sign-in.
      if (!account?.key) {
        onStatus(
          either(
            'This app’s key for basedevitesse is missing. Sign out, then sign in again with the key.',
            'La clé de cette app pour basedevitesse manque. Déconnectez-vous, puis reconnectez-vous avec la clé.',
          ),
        );
        return;
      }
      step(async () => {
        // Clears the message of the previous step first. If the user then cancels the file dialog,
        // the status stays empty, and an earlier file and its boards are kept.
        onStatus('');
        const path = await pickGpxFile();
        setFile(path);
        // The question about the board follows only once the list has arrived. If loading fails,
        // the error takes its place and the picked file stays set.
        setSupports(await fetchBdvSupports(account.key, account.idUser));
        onStatus(
          either(
            `Which board did you use for ${fileNameOf(path)}?`,
            `Quel support avez-vous utilisé pour ${fileNameOf(path)} ?`,
          ),
        );
      });
    },
    send(support: BdvSupport) {
      // Without a file or an account there is nothing to send. The check also narrows both types
      // for the upload below.
      if (!file || !account) return;
      step(async () => {
        onStatus(either('Sending…', 'Envoi en cours…'));
        const { isAccepted, summary } = await uploadSessionToBdv(
          account.key,
          account.idUser,
          support.id,
          file,
        );
        // Shown whether the file was accepted or refused, so the service's own answer explains a
        // refusal. An upload that throws doesn't get here: `step` shows its error, and the file
        // stays picked.
        onStatus(summary);
        // A refused file stays picked, so that it can be sent again.
        if (isAccepted) forget();
      });
    },
    signOut() {
      step(async () => {
        // The stored account goes first: if removing it fails, the user stays signed in and sees
        // the error. Only then are the file, the boards and the status cleared, so they don't
        // carry over to the next account.
        await removeBdvAccount();
        forget();
        onStatus('');
        onAccount(null);
      });
    },
  };
}

/**
 * The board buttons appear only while `supports` is set. Pressing one sends the file at once,
 * without a further question.
 */
function Sessions({ account, upload }: { account: BdvAccount; upload: ReturnType<typeof useSessionUpload> }) {
  return (
    <>
      <Words tone="muted">
        {either('Signed in', 'Connecté')}
        {nameAfter(account)}
        {either('. Your password is not kept here.', '. Votre mot de passe n’est pas conservé ici.')}
      </Words>
      <Row>
        <Button
          label={either('Send an activity’s file…', 'Envoyer le fichier d’une activité…')}
          variant="outline"
          loading={upload.busy}
          onPress={upload.pick}
        />
        <Button
          label={either('Sign out', 'Se déconnecter')}
          icon="delete"
          variant="outline"
          tone="alert"
          grow={false}
          onPress={upload.signOut}
        />
      </Row>
      {upload.supports?.map((support) => (
        <Button key={support.id} variant="text" label={support.name} onPress={() => upload.send(support)} />
      ))}
    </>
  );
}
