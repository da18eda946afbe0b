import { useFocusEffect } from '@react-navigation/native';
import { type ReactNode, useCallback, useRef } from 'react';
import { type NativeSyntheticEvent, type Role, StyleSheet, View } from 'react-native';
import { useKeptFocus } from './kit/keptFocus.ts';

interface ScreenBodyProps {
  role?: Role;
  children: ReactNode;
}

/**
 * Remembers the focus of a screen. People who use a keyboard or a screen reader continue where they left off when they
 * return.
 */
export function ScreenBody({ role, children }: ScreenBodyProps) {
  const body = useRef<View>(null);
  const left = useRef<HTMLElement>(null);
  useKeptFocus(body);
  useFocusEffect(
    useCallback(() => {
      // Focusing a field would open the phone's keyboard.
      if (!left.current?.matches('input, textarea')) left.current?.focus({ preventScroll: true });
    }, []),
  );
  const onFocus = ({ target }: NativeSyntheticEvent<unknown>) => {
    left.current = target as unknown as HTMLElement;
  };
  return (
    <View ref={body} role={role} onFocus={onFocus} style={styles.body}>
      {children}
    </View>
  );
}

const styles = StyleSheet.create({ body: { flex: 1 } });
