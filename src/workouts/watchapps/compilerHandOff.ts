/*
 * Carries a source text to the compiler site and the compiled app back. `send` makes the text,
 * copies it, keeps it in the store and shows instructions. The result returns through `pick` as a
 * file or straight through `accept`, and reaches `onCompiled` unless its program is empty.
 */
import { isCancel, showError } from '../../app/errors.ts';
import { t } from '../../app/texts/texts.ts';
import { either } from '../../base/language.ts';
import { createStore } from '../../base/store.ts';
import { showAlert } from '../../phone/dialogs.ts';
import { phone } from '../../phone/phone.ts';
import { serviceAddress } from '../../phone/serviceAddresses.ts';
import { copyText, pickFile } from './catalogue.ts';
import { type CompiledApp, isCompiledFile, parseCompiledApp } from './compiledApp.ts';

interface HandOffState {
  /** The text to paste into the compiler site. */
  source: string | null;
  /** Whether it is on the clipboard. */
  isCopied: boolean;
}

export type CompilerHandOff = ReturnType<typeof createCompilerHandOff>;

/**
 * Takes the user to the compiler site and back. The user pastes a source text there, and brings the compiled app back
 * as a file or as text. Failures are shown to the user.
 */
export function createCompilerHandOff(title: string, onCompiled: (app: CompiledApp) => void) {
  const store = createStore<HandOffState>({ source: null, isCopied: false });

  // Both ways back end here. A result such as `{"binary":[]}` passes `isCompiledFile`, so this is
  // where an empty program is stopped.
  const accept = (app: CompiledApp) => {
    if (app.binary.length) onCompiled(app);
    else
      showAlert(
        t.error,
        either(
          'This result is empty. Copy it from the site again.',
          'Ce résultat est vide. Copiez-le de nouveau depuis le site.',
        ),
      );
  };

  return {
    ...store,
    accept,
    async send(makeSource: () => string | Promise<string>): Promise<void> {
      try {
        // Awaiting inside the `try` covers a source that throws at once as well as one that
        // rejects later.
        const source = await makeSource();
        const isCopied = await copyText(source);
        // A failed copy only gives false, so the text is stored either way and can still be copied
        // by hand.
        store.set({ source, isCopied });
        showInstructions(title, isCopied);
      } catch (error) {
        showError(error);
      }
    },
    async pick(name: string): Promise<void> {
      try {
        const { base64 } = await pickFile();
        // An empty file skips this check, so that `accept` reports it as empty. Any other file
        // must pass it before parsing, because `parseCompiledApp` takes whatever isn't a result
        // for a raw program.
        if (base64 && !isCompiledFile(base64)) {
          throw new Error(
            either(
              'This file isn’t a compiled app. Save the text from the lower box of the compiler site.',
              'Ce fichier n’est pas une app compilée. Enregistrez le contenu du cadre inférieur du site du compilateur.',
            ),
          );
        }
        accept(parseCompiledApp(base64, name));
      } catch (error) {
        if (!isCancel(error)) showError(error);
      }
    },
    /** Call this when the source is no longer needed. */
    clear: () => store.set({ source: null, isCopied: false }),
  };
}

function showInstructions(title: string, isCopied: boolean): void {
  const site = serviceAddress('compileSite');
  if (!site) {
    showAlert(
      title,
      either(
        'Your workout for the site is shown below, but this app isn’t connected to a compiler site. The person who runs its server can set that up.',
        'Votre séance pour le site s’affiche ci-dessous, mais cette app n’est reliée à aucun site de compilation. La personne qui gère son serveur peut y remédier.',
      ),
    );
    return;
  }
  // This runs when the button is pressed, after `send` has finished, so it has to report its own
  // failure.
  const open = () => phone().links.open(site).catch(showError);
  showAlert(title, isCopied ? t.intervalsSourceCopiedMsg : t.intervalsSourceShownMsg, [
    { text: 'OK', onPress: open },
  ]);
}
