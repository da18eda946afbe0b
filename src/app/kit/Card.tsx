/*
 * Draws a bordered, rounded box around its children in the theme's card colours. The caller's
 * style comes last in the array, so it can override these defaults, including the padding.
 */
import type { ReactNode } from 'react';
import { type LayoutChangeEvent, type StyleProp, View, type ViewStyle } from 'react-native';
import { cornerRadius, spacing, useColors } from '../theme.tsx';

interface CardProps {
  children?: ReactNode;
  padding?: number;
  onLayout?(event: LayoutChangeEvent): void;
  style?: StyleProp<ViewStyle>;
}

export function Card({ children, padding = spacing.medium, onLayout, style }: CardProps) {
  const colors = useColors();
  return (
    <View
      onLayout={onLayout}
      style={[
        {
          padding,
          backgroundColor: colors.card,
          borderColor: colors.border,
          borderWidth: 1,
          borderRadius: cornerRadius.card,
        },
        style,
      ]}
    >
      {children}
    </View>
  );
}
