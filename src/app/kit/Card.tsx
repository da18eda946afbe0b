import type { ReactNode } from 'react';
import { type StyleProp, View, type ViewStyle } from 'react-native';
import { useV3Theme, v3Radius, v3Spacing } from '../theme.tsx';

interface CardProps {
  children?: ReactNode;
  padding?: number;
  style?: StyleProp<ViewStyle>;
}

export function Card({ children, padding = v3Spacing.medium, style }: CardProps) {
  const colors = useV3Theme();
  return (
    <View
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
