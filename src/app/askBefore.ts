import { showAlert } from '../phone/dialogs.ts';
import { t } from './texts/texts.ts';

interface Question {
  title: string;
  message?: string;
  /** The label of the button that confirms. */
  yes: string;
  isDestructive?: boolean;
}

/**
 * Asks before something is done to `subject`, and passes `subject` on to the answer: meanwhile another device may have
 * been plugged in, and the screen may show something else.
 */
export function askBefore<Subject>(
  subject: Subject,
  { title, message, yes, isDestructive = false }: Question,
  onYes: (subject: Subject) => unknown,
): void {
  showAlert(title, message, [
    { text: t.cancel, style: 'cancel' },
    { text: yes, style: isDestructive ? 'destructive' : 'default', onPress: () => void onYes(subject) },
  ]);
}
