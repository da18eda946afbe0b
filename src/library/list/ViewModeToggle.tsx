import { useState } from 'react';
import { StyleSheet } from 'react-native';
import { MenuRow } from '../../app/kit/MenuRow.tsx';
import { ModalCard } from '../../app/kit/ModalCard.tsx';
import { Pill } from '../../app/kit/Pill.tsx';
import { t } from '../../app/texts/texts.ts';
import type { ViewMode } from './listPreferences.ts';

interface ViewModeToggleProps {
  mode: ViewMode;
  onChange(mode: ViewMode): void;
}

const MODES: readonly ViewMode[] = ['map', 'list'];
const labelOf = (mode: ViewMode) => (mode === 'list' ? t.viewList : t.viewMap);

/** Switches a list between maps and plain rows. */
export function ViewModeToggle({ mode, onChange }: ViewModeToggleProps) {
  const [isOpen, setOpen] = useState(false);
  const close = () => setOpen(false);
  return (
    <>
      <Pill label={labelOf(mode)} onPress={() => setOpen(true)} />
      <ModalCard visible={isOpen} label={labelOf(mode)} onClose={close} style={styles.card}>
        {MODES.map((choice) => (
          <MenuRow
            key={choice}
            label={labelOf(choice)}
            icon={choice}
            isCurrent={choice === mode}
            onPress={() => {
              onChange(choice);
              close();
            }}
          />
        ))}
      </ModalCard>
    </>
  );
}

const styles = StyleSheet.create({ card: { maxWidth: 260 } });
