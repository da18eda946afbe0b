import { StatusLine } from '../../app/kit/StatusLine.tsx';
import { either } from '../../base/language.ts';
import { useStore } from '../../base/store.ts';
import type { DeviceSender } from './deviceSending.ts';

/** Shows that a route is being sent to a bike computer or a handheld, and then the outcome. */
export function SendingStatus({ sender }: { sender: DeviceSender }) {
  const { sendingTo, outcome } = useStore(sender);
  if (sendingTo) return <StatusLine text={either('Sending…', 'Envoi…')} />;
  return outcome && <StatusLine text={outcome.text} tone={outcome.isDone ? 'muted' : 'alert'} />;
}
