import { ScrollView, StyleSheet } from 'react-native';
import { useColors } from '../theme.tsx';
import { MenuRow } from './MenuRow.tsx';
import { ModalCard } from './ModalCard.tsx';
import { Words } from './Words.tsx';

export interface ActionMenuItem {
  label: string;
  onPress(): void;
  /** False hides the row. */
  visible?: boolean;
  disabled?: boolean;
  tone?: 'alert';
}

interface ActionMenuProps {
  visible: boolean;
  title?: string;
  items: readonly ActionMenuItem[];
  onClose(): void;
}

export function ActionMenu({ visible, title, items, onClose }: ActionMenuProps) {
  const colors = useColors();
  return (
    <ModalCard visible={visible} label={title} onClose={onClose}>
      <ScrollView role="menu" contentContainerStyle={styles.list}>
        {!!title && (
          <Words tone="muted" style={styles.title}>
            {title}
          </Words>
        )}
        {items
          .filter((item) => item.visible !== false)
          .map((item) => (
            <MenuRow
              key={item.label}
              role="menuitem"
              label={item.label}
              disabled={item.disabled}
              color={item.tone === 'alert' ? colors.error : undefined}
              onPress={() => {
                onClose();
                item.onPress();
              }}
            />
          ))}
      </ScrollView>
    </ModalCard>
  );
}

const styles = StyleSheet.create({
  list: { paddingVertical: 8 },
  title: { paddingHorizontal: 18, paddingVertical: 8 },
});
