/*
 * Puts a title above the content of a `BottomSheet` and names the sheet with the same words.
 * `visible` is true by default, so a caller can also show the sheet just by rendering it.
 */
import type { ReactNode } from 'react';
import { BottomSheet } from './BottomSheet.tsx';
import { Stack } from './layout.tsx';
import { Words } from './Words.tsx';

interface TitledSheetProps {
  visible?: boolean;
  title: string;
  onClose(): void;
  children: ReactNode;
}

/** A sheet with a title above its content. */
export const TitledSheet = ({ visible = true, title, onClose, children }: TitledSheetProps) => (
  <BottomSheet visible={visible} label={title} onClose={onClose}>
    <Stack gap={12}>
      <Words as="title" level={2}>
        {title}
      </Words>
      {children}
    </Stack>
  </BottomSheet>
);
