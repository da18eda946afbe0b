import { useEffect, useRef } from 'react';
import { StyleSheet, Text } from 'react-native';
import { focusOn } from './kit/keptFocus.ts';
import { textSize, useColors } from './theme.tsx';

/** The title in the header. It takes the focus when the screen appears, because the focus was on another screen. */
export function ScreenTitle({ children }: { children: string }) {
  const title = useRef<Text>(null);
  const { text: color } = useColors();
  useEffect(() => focusOn(title), []);
  return (
    <Text
      ref={title}
      role="heading"
      aria-level={1}
      tabIndex={-1}
      numberOfLines={2}
      style={[styles.title, { color }]}
    >
      {children}
    </Text>
  );
}

const styles = StyleSheet.create({
  title: { fontSize: textSize.title, fontWeight: '700', lineHeight: 22, outlineWidth: 0 },
});
