import type { Ref } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { TouchArea } from './kit/TouchArea.tsx';
import { textSize, useColors } from './theme.tsx';
import { APP_VERSION } from './version.ts';

interface AppBarProps {
  buttonRef: Ref<View>;
  isOpen: boolean;
  onToggle(): void;
}

/** The header of the home screen, with the button that opens the menu. */
export function AppBar({ buttonRef, isOpen, onToggle }: AppBarProps) {
  const colors = useColors();
  const { top } = useSafeAreaInsets();
  const bar = <View style={[styles.menuBar, { backgroundColor: colors.text }]} />;
  return (
    <View
      role="banner"
      style={[
        styles.appBar,
        { paddingTop: Math.max(top, 6), backgroundColor: colors.card, borderBottomColor: colors.border },
      ]}
    >
      <Pressable
        ref={buttonRef}
        role="button"
        aria-label="Menu"
        aria-expanded={isOpen}
        onPress={onToggle}
        style={({ pressed, hovered }) => [
          styles.menuButton,
          (pressed || hovered) && { backgroundColor: `${colors.mutedText}1F` },
        ]}
      >
        <TouchArea x={8} y={8} />
        {bar}
        {bar}
        {bar}
      </Pressable>
      <Text role="heading" aria-level={1} style={[styles.brand, { color: colors.primaryInk }]}>
        dravik
      </Text>
      <Text numberOfLines={1} style={[styles.version, { color: colors.mutedText }]}>{`v${APP_VERSION}`}</Text>
    </View>
  );
}

const styles = StyleSheet.create({
  appBar: {
    flexDirection: 'row',
    alignItems: 'center',
    zIndex: 1,
    paddingHorizontal: 6,
    paddingBottom: 6,
    borderBottomWidth: StyleSheet.hairlineWidth,
  },
  menuButton: {
    width: 40,
    height: 40,
    gap: 4,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 10,
  },
  menuBar: { width: 18, height: 2, borderRadius: 1 },
  brand: { marginLeft: 4, fontSize: textSize.heading, fontWeight: '800', letterSpacing: 1.5 },
  version: { flexShrink: 1, marginLeft: 8, fontSize: textSize.caption },
});
