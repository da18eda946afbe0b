import type { ReactNode } from 'react';
import { type LayoutChangeEvent, type StyleProp, View, type ViewStyle } from 'react-native';
import { useV3Theme, v3Radius, v3Spacing } from '../theme.tsx';

interface CardProps {
  children?: ReactNode;
  padding?: number;
  onLayout?(event: LayoutChangeEvent): void;
  style?: StyleProp<ViewStyle>;
}

export function Card({ children, padding = v3Spacing.medium, onLayout, style }: CardProps) {
  const colors = useV3Theme();
  return (
    <View
      onLayout={onLayout}
      style={[
        {
          padding,
          backgroundColor: colors.card,
          borderColor: colors.border,
          borderWidth: 1,
          borderRadius: v3Radius.card,
        },
        style,
      ]}
    >
      {children}
    </View>
  );
}
