/*
 * Wraps the web version's modal so that Back calls `onRequestClose` while it is open.
 */
import { useLayoutEffect } from 'react';
import type { ModalProps } from 'react-native';
import { Modal as WebModal } from 'react-native-web';
import { useBackCloses } from './back.ts';
import { ignoreSecondTap } from './dialogs.ts';
import { OwnPresses } from './ownPresses.tsx';

/** The web version's modal reacts to Escape but not to Back. */
export function Modal(props: ModalProps) {
  // A missing `visible` counts as open.
  const isOpen = props.visible !== false;
  useBackCloses(isOpen, props.onRequestClose as (() => void) | undefined);
  useLayoutEffect(() => {
    if (!isOpen) return;
    ignoreSecondTap();
    // The cleanup also runs when an open modal is unmounted, not just when `visible` turns false.
    return ignoreSecondTap;
  }, [isOpen]);
  return (
    <WebModal {...props}>
      <OwnPresses>{props.children}</OwnPresses>
    </WebModal>
  );
}
