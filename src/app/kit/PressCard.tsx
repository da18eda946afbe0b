import type { ReactNode } from 'react';
import { Pressable } from 'react-native';
import { useColors } from '../theme.tsx';
import { Card } from './Card.tsx';

/** A card that is one button wherever it is tapped. */
export function PressCard({ onPress, children }: { onPress(): void; children: ReactNode }) {
  const colors = useColors();
  return (
    <Pressable role="button" onPress={onPress} style={({ pressed }) => pressed && { opacity: 0.8 }}>
      {({ hovered }) => <Card style={hovered && { borderColor: colors.borderStrong }}>{children}</Card>}
    </Pressable>
  );
}
