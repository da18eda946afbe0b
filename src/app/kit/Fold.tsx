/*
 * Draws a pressable title line with an arrow and renders the content below it only while open. The
 * open state lives here, so the parent neither sets nor hears of it.
 */
import { type ReactNode, useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { Icon } from '../Icon.tsx';
import { useColors } from '../theme.tsx';
import { Stack } from './layout.tsx';
import { Words } from './Words.tsx';

interface FoldProps {
  title: string;
  /** Shown at the end of the line, for instance how many items there are. */
  note?: string;
  children: ReactNode;
}

/** A line that shows or hides the content below it. */
export function Fold({ title, note, children }: FoldProps) {
  const colors = useColors();
  // Starts closed. Closing unmounts the children, so state kept inside them is lost and starts
  // afresh at the next opening.
  const [isOpen, setOpen] = useState(false);
  return (
    <Stack gap={0}>
      <Pressable
        role="button"
        aria-expanded={isOpen}
        onPress={() => setOpen(!isOpen)}
        style={({ pressed }) => [styles.line, pressed && styles.pressed]}
      >
        <Words as="strong" style={styles.title}>
          {title}
        </Words>
        {!!note && (
          <Words as="small" tone="muted">
            {note}
          </Words>
        )}
        <View style={[styles.sign, isOpen && styles.up]}>
          <Icon name="chevronRight" size={16} color={colors.mutedText} />
        </View>
      </Pressable>
      {isOpen && children}
    </Stack>
  );
}

/**
 * `up` comes after `sign` and replaces its transform instead of adding to it, so the arrow turns
 * from 90° (down) to -90° (up).
 */
const styles = StyleSheet.create({
  line: { flexDirection: 'row', alignItems: 'center', gap: 10, minHeight: 44 },
  title: { flex: 1 },
  sign: { transform: [{ rotate: '90deg' }] },
  up: { transform: [{ rotate: '-90deg' }] },
  pressed: { opacity: 0.7 },
});
