import { StatusLine } from '../../../app/kit/StatusLine.tsx';
import { useStore } from '../../../base/store.ts';
import type { MageneAction, MageneEditor } from './mageneEditor.ts';

/** The outcome of an action, next to the button that started it. */
export function OutcomeLine({ editor, of }: { editor: MageneEditor; of: MageneAction }) {
  const { outcome } = useStore(editor);
  if (outcome?.action !== of) return null;
  return <StatusLine text={outcome.text} tone={outcome.isFailure ? 'alert' : 'muted'} />;
}
