import type { ModalProps } from 'react-native';
import { Modal as WebModal } from 'react-native-web';
import { useBackCloses } from './back.ts';

/** The web's modal hears Escape but not Back. */
export function Modal(props: ModalProps) {
  useBackCloses(props.visible !== false, props.onRequestClose as (() => void) | undefined);
  return <WebModal {...props} />;
}
