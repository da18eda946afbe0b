import { showAlert } from '../phone/dialogs.ts';
import { codeOf } from '../phone/nativeModules.ts';
import { t } from './texts/texts.ts';

/** The error's message, or the error as text; "" if it says nothing. */
export const messageOf = (error: unknown): string =>
  error instanceof Error ? error.message : String(error ?? '');

/** Tells the user that something went wrong. All parts of the app use this. */
export function showError(error: unknown, title: string = t.error): void {
  showAlert(title, messageOf(error) || t.unknownError);
}

/** Whether the error only means that the user cancelled a dialog of the phone. */
export const isCancel = (error: unknown): boolean => /cancel/i.test(codeOf(error) ?? messageOf(error));
