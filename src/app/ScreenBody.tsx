import { useFocusEffect } from '@react-navigation/native';
import { type ReactNode, useCallback, useRef } from 'react';
import { type NativeSyntheticEvent, type Role, StyleSheet, View } from 'react-native';
import { useKeptFocus } from './kit/keptFocus.ts';

interface ScreenBodyProps {
  role?: Role;
  children: ReactNode;
}

/** A screen that one returns to: whoever uses a keyboard or listens goes on where they left it. */
export function ScreenBody({ role, children }: ScreenBodyProps) {
  const body = useRef<View>(null);
  const left = useRef<HTMLElement>(null);
  useKeptFocus(body);
  useFocusEffect(
    useCallback(() => {
      // A field would bring up the phone's keyboard.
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
