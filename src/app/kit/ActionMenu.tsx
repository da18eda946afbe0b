import { Pressable, ScrollView, StyleSheet, Text } from 'react-native';
import { useV3Theme, v3Radius, v3Type } from '../theme.tsx';
import { ModalCard } from './ModalCard.tsx';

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
  const colors = useV3Theme();
  return (
    <ModalCard visible={visible} label={title} borderColor={colors.border} onClose={onClose}>
      <ScrollView role="menu" contentContainerStyle={styles.list}>
        {!!title && <Text style={[styles.title, { color: colors.mutedText }]}>{title}</Text>}
        {items
          .filter((item) => item.visible !== false)
          .map((item) => (
            <Pressable
              key={item.label}
              role="menuitem"
              disabled={item.disabled}
              onPress={() => {
                onClose();
                item.onPress();
              }}
              style={({ pressed, hovered }) => [
                styles.row,
                hovered && !item.disabled && { backgroundColor: `${colors.mutedText}1A` },
                pressed && { backgroundColor: `${colors.primary}26` },
              ]}
            >
              <Text style={[styles.label, { color: labelColor(item) }]}>{item.label}</Text>
            </Pressable>
          ))}
      </ScrollView>
    </ModalCard>
  );

  function labelColor({ disabled, tone }: ActionMenuItem): string {
    if (disabled) return colors.mutedText;
    return tone === 'alert' ? colors.error : colors.text;
  }
}

const styles = StyleSheet.create({
  list: { paddingVertical: 8 },
  title: { fontSize: v3Type.body, paddingHorizontal: 16, paddingVertical: 8 },
  row: {
    minHeight: 44,
    justifyContent: 'center',
    marginHorizontal: 4,
    paddingHorizontal: 16,
    paddingVertical: 12,
    borderRadius: v3Radius.small,
  },
  label: { fontSize: v3Type.subtitle },
});
