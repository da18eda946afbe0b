import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, Text, type ViewStyle } from 'react-native';
import { useV3Theme, v3Type } from '../theme.tsx';
import { Card } from './Card.tsx';

interface SectionProps {
  title?: string;
  description?: string;
  children?: ReactNode;
  style?: StyleProp<ViewStyle>;
}

/** A card with a heading, one below the other on a screen. */
export function Section({ title, description, children, style }: SectionProps) {
  const colors = useV3Theme();
  return (
    <Card style={[styles.section, style]}>
      {!!title && (
        <Text
          role="heading"
          aria-level={2}
          style={[styles.title, { color: colors.text, marginBottom: description ? 6 : 0 }]}
        >
          {title}
        </Text>
      )}
      {!!description && <Text style={[styles.description, { color: colors.mutedText }]}>{description}</Text>}
      {children}
    </Card>
  );
}

const styles = StyleSheet.create({
  section: { marginBottom: 16 },
  title: { fontSize: v3Type.heading, fontWeight: '700' },
  description: { fontSize: v3Type.body, lineHeight: 19, marginBottom: 4 },
});
