import { StatusLine } from '../../../app/kit/StatusLine.tsx';
import { useStore } from '../../../base/store.ts';
import type { MageneAction, MageneEditor } from './mageneEditor.ts';

/** What came of an action, beside the button that began it. */
export function OutcomeLine({ editor, of }: { editor: MageneEditor; of: MageneAction }) {
  const { outcome } = useStore(editor);
  if (outcome?.action !== of) return null;
  return <StatusLine text={outcome.text} tone={outcome.isFailure ? 'alert' : 'muted'} />;
}
