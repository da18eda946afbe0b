/*
 * Wraps a `Card` in one button. Pressing fades the button as a whole, while hovering has to reach
 * the card inside, so the content is a render function that passes `hovered` on to the card's
 * border.
 */
import type { ReactNode } from 'react';
import { Pressable } from 'react-native';
import { useColors } from '../theme.tsx';
import { Card } from './Card.tsx';

interface PressCardProps {
  padding?: number;
  onPress(): void;
  children: ReactNode;
}

/** A card that is a single button. */
export function PressCard({ padding, onPress, children }: PressCardProps) {
  const colors = useColors();
  return (
    <Pressable role="button" onPress={onPress} style={({ pressed }) => pressed && { opacity: 0.8 }}>
      {({ hovered }) => (
        <Card padding={padding} style={hovered && { borderColor: colors.borderStrong }}>
          {children}
        </Card>
      )}
    </Pressable>
  );
}
