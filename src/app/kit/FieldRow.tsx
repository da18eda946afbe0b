import { useState } from 'react';
import { StyleSheet, TextInput, type TextInputProps, View } from 'react-native';
import { Icon, type IconName } from '../Icon.tsx';
import { useV3Theme, v3Radius, v3Type } from '../theme.tsx';

interface FieldRowProps extends TextInputProps {
  icon: IconName;
}

/** A text field with its icon; its name is the placeholder unless `accessibilityLabel` says more. */
export function FieldRow({ icon, style, onFocus, onBlur, ...field }: FieldRowProps) {
  const colors = useV3Theme();
  const [focused, setFocused] = useState(false);
  return (
    <View
      style={[
        styles.row,
        { backgroundColor: colors.card, borderColor: focused ? colors.primary : `${colors.mutedText}33` },
      ]}
    >
      <Icon name={icon} size={15} color={colors.mutedText} />
      <TextInput
        accessibilityLabel={field.placeholder}
        placeholderTextColor={colors.mutedText}
        {...field}
        onFocus={(event) => {
          setFocused(true);
          onFocus?.(event);
        }}
        onBlur={(event) => {
          setFocused(false);
          onBlur?.(event);
        }}
        // The row shows the focus.
        style={[styles.field, { color: colors.text, outlineWidth: 0 }, style]}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    marginTop: 10,
    minHeight: 44,
    paddingHorizontal: 12,
    borderWidth: 1,
    borderRadius: v3Radius.small,
  },
  // `minWidth` lets the browser's field shrink below its natural width.
  field: {
    flex: 1,
    minWidth: 0,
    paddingVertical: 10,
    fontSize: v3Type.bodyLarge,
  },
});
