import { showAlert } from '../phone/dialogs.ts';
import { codeOf } from '../phone/nativeModules.ts';
import { t } from './texts/texts.ts';

/** The failure's own message, or what it reads as; "" when it says nothing. */
export const messageOf = (error: unknown): string =>
  error instanceof Error ? error.message : String(error ?? '');

/** The app's one way to tell that something went wrong. */
export function showError(error: unknown, title: string = t.error): void {
  showAlert(title, messageOf(error) || t.unknownError);
}

/** Whether the failure is only that the user cancelled a dialog of the phone. */
export const isCancel = (error: unknown): boolean => /cancel/i.test(codeOf(error) ?? messageOf(error));
