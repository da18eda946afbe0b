import { useEffect, useState } from 'react';
import { Pressable, ScrollView, StyleSheet, Text, useWindowDimensions, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useBackCloses } from '../phone/browser/back.ts';
import { phone } from '../phone/phone.ts';
import { Icon, type IconName } from './Icon.tsx';
import { useGrown } from './kit/useGrown.ts';
import { cornerRadius, spacing, useColors } from './theme.tsx';

export interface NavItem {
  id: string;
  label: string;
  icon: IconName;
  /** Called as soon as the finger touches the item. */
  onPressIn?: () => void;
  onPress(): void;
}

const RAIL_WIDTH = 256;
/** Fits the longest word next to its icon. */
const LEAST_RAIL_WIDTH = 150;
const MOVE_MS = 240;

interface MenuProps {
  items: readonly NavItem[];
  selectedId?: string;
  isOpen: boolean;
}

/** The menu as a column next to the content. */
export function Rail({ items, selectedId, isOpen }: MenuProps) {
  const colors = useColors();
  const { bottom } = useSafeAreaInsets();
  const width = Math.max(RAIL_WIDTH, useGrown(LEAST_RAIL_WIDTH));
  const home = items.find((item) => item.id === 'home');
  const others = items.filter((item) => item !== home);
  return (
    <View
      role="navigation"
      inert={!isOpen}
      style={[
        styles.rail,
        {
          width: isOpen ? width : 0,
          backgroundColor: colors.card,
          borderRightColor: colors.border,
          borderRightWidth: isOpen ? StyleSheet.hairlineWidth : 0,
        },
      ]}
    >
      {home && (
        <View style={[styles.pinned, { width }]}>
          <MenuRow item={home} isSelected={home.id === selectedId} />
        </View>
      )}
      <ScrollView
        style={{ width }}
        contentContainerStyle={[styles.rows, { paddingBottom: 8 + bottom }]}
        showsVerticalScrollIndicator={false}
      >
        {others.map((item) => (
          <MenuRow key={item.id} item={item} isSelected={item.id === selectedId} />
        ))}
      </ScrollView>
    </View>
  );
}

/** The menu on top of the content. */
export function DropDown({ items, selectedId, isOpen, onClose }: MenuProps & { onClose(): void }) {
  const colors = useColors();
  const { top, bottom } = useSafeAreaInsets();
  const window = useWindowDimensions();
  useBackCloses(isOpen, onClose);
  const isDrawn = useDrawnLater(isOpen);
  const openness = { opacity: isOpen ? 1 : 0, visibility: isOpen ? 'visible' : 'hidden' } as const;
  return (
    <>
      <Pressable
        aria-hidden
        tabIndex={-1}
        onPress={onClose}
        pointerEvents={isOpen ? 'auto' : 'none'}
        style={[StyleSheet.absoluteFill, styles.scrim, styles.fading, openness]}
      />
      <View
        role="navigation"
        pointerEvents={isOpen ? 'auto' : 'none'}
        style={[
          styles.dropDown,
          styles.fading,
          openness,
          {
            top: top + 54,
            width: Math.min(300, window.width - 16),
            maxHeight: window.height - top - 54 - bottom - 16,
            backgroundColor: colors.card,
            borderColor: colors.border,
            transform: [{ translateY: isOpen ? 0 : -12 }],
          },
        ]}
      >
        <ScrollView contentContainerStyle={styles.rows} showsVerticalScrollIndicator={false}>
          {isDrawn &&
            items.map((item) => (
              <MenuRow key={item.id} item={item} isSelected={item.id === selectedId} afterPress={onClose} />
            ))}
        </ScrollView>
      </View>
    </>
  );
}

/** Draws the menu after the start screen, but before anybody needs it. */
const DRAW_AFTER_MS = 300;

function useDrawnLater(isNeeded: boolean): boolean {
  const [isDrawn, setDrawn] = useState(false);
  useEffect(() => phone().clock.after(DRAW_AFTER_MS, () => setDrawn(true)), []);
  return isDrawn || isNeeded;
}

interface MenuRowProps {
  item: NavItem;
  isSelected: boolean;
  afterPress?: () => void;
}

function MenuRow({ item, isSelected, afterPress }: MenuRowProps) {
  const colors = useColors();
  const color = isSelected ? '#FFFFFF' : colors.text;
  return (
    <Pressable
      role="link"
      aria-current={isSelected ? 'page' : undefined}
      onPressIn={item.onPressIn}
      onPress={() => {
        item.onPress();
        afterPress?.();
      }}
      style={({ pressed, hovered }) => [
        styles.row,
        hovered && { backgroundColor: `${colors.mutedText}1A` },
        isSelected && { backgroundColor: colors.primary },
        pressed && styles.pressed,
      ]}
    >
      <Icon name={item.icon} size={20} color={color} />
      <Text numberOfLines={2} style={[styles.rowLabel, { color }]}>
        {item.label}
      </Text>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  rail: {
    overflow: 'hidden',
    transitionProperty: 'width',
    transitionDuration: `${MOVE_MS}ms`,
    transitionTimingFunction: 'ease-in-out',
  },
  pinned: { padding: spacing.small },
  rows: { padding: spacing.small, gap: 2 },
  scrim: { zIndex: 2, backgroundColor: '#00000059' },
  fading: { transitionProperty: 'opacity, transform, visibility', transitionDuration: `${MOVE_MS}ms` },
  dropDown: {
    position: 'absolute',
    zIndex: 2,
    left: 8,
    borderWidth: StyleSheet.hairlineWidth,
    borderRadius: cornerRadius.card,
    boxShadow: '0 6px 14px #00000040',
  },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    paddingVertical: 11,
    paddingHorizontal: 12,
    borderRadius: 10,
  },
  pressed: { opacity: 0.7 },
  rowLabel: { flexShrink: 1, fontSize: 14.5 },
});
