import { type Ref, useState } from 'react';
import { StyleSheet, TextInput, type TextInputProps, View } from 'react-native';
import { Icon, type IconName } from '../Icon.tsx';
import { cornerRadius, textSize, useColors } from '../theme.tsx';
import { Stack } from './layout.tsx';
import { useGrown } from './useGrown.ts';
import { Words } from './Words.tsx';

interface FieldRowProps extends TextInputProps {
  ref?: Ref<TextInput>;
  icon?: IconName;
  /** Shown above the field and used as its name. */
  caption?: string;
  /** Shown after the typed text. */
  unit?: string;
}

/** A text field. Its name for screen readers is `accessibilityLabel`, or else the caption or the placeholder. */
export function FieldRow({ icon, caption, unit, style, onFocus, onBlur, ...field }: FieldRowProps) {
  const colors = useColors();
  const [focused, setFocused] = useState(false);
  const basis = useGrown(120);
  const row = (
    <View
      style={[
        styles.row,
        { backgroundColor: colors.card, borderColor: focused ? colors.primary : colors.fieldEdge },
      ]}
    >
      {icon && <Icon name={icon} size={15} color={colors.mutedText} />}
      <TextInput
        accessibilityLabel={caption ?? field.placeholder}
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
        // The row itself shows the focus.
        style={[styles.field, { color: colors.text, outlineWidth: 0 }, style]}
      />
      {unit && (
        <Words as="small" tone="muted">
          {unit}
        </Words>
      )}
    </View>
  );
  return caption ? (
    <Stack gap={4} caption={caption} style={[styles.captioned, { flexBasis: basis }]}>
      {row}
    </Stack>
  ) : (
    row
  );
}

const styles = StyleSheet.create({
  // Fields that are next to each other share their row.
  captioned: { flexGrow: 1, flexShrink: 1 },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    minHeight: 44,
    paddingHorizontal: 12,
    borderWidth: 1,
    borderRadius: cornerRadius.small,
  },
  // `minWidth` lets the browser's field shrink below its natural width.
  field: {
    flex: 1,
    minWidth: 0,
    paddingVertical: 10,
    fontSize: textSize.bodyLarge,
  },
});
