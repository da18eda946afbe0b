/*
 * Lays out one tile of the day's figures: an optional mark, the figure, its label and a hint.
 * Whether it has a press handler decides if it acts as a button or just displays something. A
 * second action can sit in its corner.
 */
import type { ReactNode } from 'react';
import { Pressable, StyleSheet, useWindowDimensions, View } from 'react-native';
import { FitText } from '../../app/kit/FitText.tsx';
import { IconButton } from '../../app/kit/IconButton.tsx';
import { useGrown } from '../../app/kit/useGrown.ts';
import { Words } from '../../app/kit/Words.tsx';
import { cornerRadius, useColors } from '../../app/theme.tsx';

interface TileProps {
  /** Shown above the figure. */
  mark?: ReactNode;
  figure: string;
  label: string;
  /** What a tap does. */
  hint?: string;
  /**
   * Without it the tile is disabled and has no button role. That also turns off the long press, so
   * `more` needs this handler for its shortcut to work.
   */
  onPress?: () => void;
  /** An extra button in the tile's corner. A long press does the same. */
  more?: { label: string; onPress(): void };
}

/** A large figure of the day. Most tiles are also the button that adds to it. */
export function Tile({ mark, figure, label, hint, onPress, more }: TileProps) {
  const colors = useColors();
  // Below 700 the tiles start from 45% of the row, so two fit; from 700 on they start from 30%, so
  // three fit and a fourth would need 120%. They then grow to fill the row.
  const { width } = useWindowDimensions();
  // With large text, one tile fills a row.
  const minWidth = useGrown(120);
  const tile = (
    <Pressable
      {...(onPress && { role: 'button', 'aria-label': [label, figure, hint].join(', ') })}
      disabled={!onPress}
      onPress={onPress}
      onLongPress={more?.onPress}
      style={({ pressed, hovered }) => [
        styles.tile,
        { backgroundColor: colors.card, borderColor: colors.border },
        hovered && onPress && { backgroundColor: colors.cardNested },
        pressed && styles.pressed,
      ]}
    >
      {mark}
      <FitText centered style={[styles.figure, !mark && styles.alone, { color: colors.text }]}>
        {figure}
      </FitText>
      <Words tone="muted" align="center">
        {label}
      </Words>
      {hint && (
        <Words as="small" tone="primary" align="center">
          {hint}
        </Words>
      )}
    </Pressable>
  );
  // The corner button lies beside the pressable area, not inside it. It is thus a button of its
  // own, and tapping it doesn't also log what the tile logs.
  return (
    <View style={[styles.place, { minWidth, flexBasis: width < 700 ? '45%' : '30%' }]}>
      {tile}
      {more && (
        <View style={styles.more}>
          <IconButton icon="more" label={more.label} onPress={more.onPress} />
        </View>
      )}
    </View>
  );
}

/**
 * `alone` must come after `figure` where the two are combined, since the later style wins: 34
 * without a mark, 22 below one.
 */
const styles = StyleSheet.create({
  place: { flexGrow: 1 },
  more: { position: 'absolute', top: 0, right: 14 },
  tile: {
    flexGrow: 1,
    minHeight: 132,
    alignItems: 'center',
    justifyContent: 'center',
    gap: 3,
    padding: 12,
    borderWidth: 1,
    borderRadius: cornerRadius.card,
  },
  pressed: { opacity: 0.7 },
  figure: { fontSize: 22, fontWeight: '800', fontVariant: ['tabular-nums'] },
  alone: { fontSize: 34 },
});
