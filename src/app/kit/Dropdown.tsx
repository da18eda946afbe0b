/*
 * Shows the current choice on a button and, once that is pressed, all the choices as a radio list
 * in a ModalCard. The only state here is whether the list is open; the value belongs to the
 * parent. Picking a row reports its value upwards and closes the list, and the button's text
 * changes when the parent passes the new value back.
 */
import { useState } from 'react';
import { Pressable, ScrollView, StyleSheet, Text, View } from 'react-native';
import { labelled } from '../../base/language.ts';
import { Icon } from '../Icon.tsx';
import { cornerRadius, textSize, useColors } from '../theme.tsx';
import { ModalCard } from './ModalCard.tsx';
import { useGrown } from './useGrown.ts';

export interface DropdownChoice<T> {
  /**
   * Type and text together have to be unique within a list, because the row's key is made of both:
   * 1 gives "number:1" and '1' gives "string:1", while two plain objects would both give
   * "object:[object Object]".
   */
  value: T;
  label: string;
}

interface DropdownProps<T> {
  value: T;
  choices: readonly DropdownChoice<T>[];
  /**
   * Also called when the current choice is picked again.
   */
  onSelect(value: T): void;
  disabled?: boolean;
  /** What is chosen here. */
  accessibilityLabel?: string;
}

export function Dropdown<T>({
  value,
  choices,
  onSelect,
  disabled = false,
  accessibilityLabel,
}: DropdownProps<T>) {
  const colors = useColors();
  const [open, setOpen] = useState(false);
  const maxWidth = useGrown(210);
  // Compares by identity, so an object has to be the same instance as in the choices. The first
  // match wins, and the rows are then compared with this entry and not with the value.
  const chosen = choices.find((choice) => choice.value === value);
  // A value that isn't among the choices is shown as plain text: 45 with the choices 15 and 30
  // reads "45", and no row is highlighted.
  const shown = chosen ? chosen.label : String(value);
  return (
    <>
      <Pressable
        role="combobox"
        aria-label={accessibilityLabel ? labelled(accessibilityLabel, shown) : shown}
        aria-expanded={open}
        aria-haspopup="dialog"
        disabled={disabled}
        onPress={() => setOpen(true)}
        style={({ pressed, hovered }) => [
          styles.button,
          {
            backgroundColor: hovered && !disabled ? colors.cardNested : colors.card,
            borderColor: colors.mutedText,
            maxWidth,
          },
          disabled && styles.disabled,
          pressed && styles.pressed,
        ]}
      >
        <Text numberOfLines={2} style={[styles.value, { color: colors.text }]}>
          {shown}
        </Text>
        <View style={styles.chevron}>
          <Icon name="chevronRight" size={18} color={colors.mutedText} />
        </View>
      </Pressable>
      <ModalCard
        visible={open}
        label={accessibilityLabel}
        style={{ borderColor: colors.mutedText }}
        onClose={() => setOpen(false)}
      >
        <ScrollView role="radiogroup">
          {choices.map((choice) => (
            <Pressable
              key={`${typeof choice.value}:${choice.value}`}
              role="radio"
              aria-checked={choice === chosen}
              onPress={() => {
                // Runs before the list closes, so the list stays open if this throws.
                onSelect(choice.value);
                setOpen(false);
              }}
              style={({ pressed, hovered }) => [
                styles.row,
                (pressed || hovered) && { backgroundColor: `${colors.mutedText}1A` },
                choice === chosen && { backgroundColor: `${colors.primary}26` },
                pressed && styles.pressedRow,
              ]}
            >
              <Text
                style={[styles.choice, { color: colors.text, fontWeight: choice === chosen ? '700' : '400' }]}
              >
                {choice.label}
              </Text>
            </Pressable>
          ))}
        </ScrollView>
      </ModalCard>
    </>
  );
}

/**
 * The chevron icon points right, and a quarter turn makes it point down.
 */
const styles = StyleSheet.create({
  button: {
    flexDirection: 'row',
    alignItems: 'center',
    flexShrink: 1,
    gap: 6,
    minWidth: 130,
    minHeight: 44,
    paddingVertical: 8,
    paddingLeft: 16,
    paddingRight: 10,
    borderWidth: 1,
    borderRadius: cornerRadius.card,
  },
  disabled: { opacity: 0.5 },
  pressed: { opacity: 0.75 },
  value: { flex: 1, fontSize: textSize.body },
  chevron: { transform: [{ rotate: '90deg' }] },
  row: { minHeight: 44, justifyContent: 'center', paddingVertical: 12, paddingHorizontal: 16 },
  choice: { fontSize: textSize.body },
  pressedRow: { opacity: 0.2 },
});
