import { type ReactNode, useRef, useState } from 'react';
import { ActivityIndicator, Animated, type GestureResponderEvent, StyleSheet, View } from 'react-native';
import { useColors } from '../theme.tsx';

interface PullToRefreshProps {
  refreshing: boolean;
  onRefresh(): void;
  /** What screen readers say while the list loads. */
  label: string;
  children: ReactNode;
}

/** How far the finger has to pull to start a refresh, and how far the spinner follows it, in points. */
const TRIGGER = 96;
const REST = 56;

/** Wraps a list that fills it. Pulling the list down at its top reloads it. */
export function PullToRefresh({ refreshing, onRefresh, label, children }: PullToRefreshProps) {
  const colors = useColors();
  const [pull] = useState(() => new Animated.Value(0));
  const start = useRef<number | null>(null);
  const travel = useRef(0);

  const begin = (event: GestureResponderEvent) => {
    travel.current = 0;
    start.current = !refreshing && isAtTop(event) ? fingerY(event) : null;
  };
  const follow = (event: GestureResponderEvent) => {
    if (start.current === null) return;
    travel.current = fingerY(event) - start.current;
    // A finger that first moves up scrolls the list and no longer pulls it.
    if (travel.current < 0 || !isAtTop(event)) start.current = null;
    pull.setValue(start.current === null ? 0 : Math.min(1, travel.current / TRIGGER));
  };
  const end = () => {
    const isFarEnough = start.current !== null && travel.current >= TRIGGER;
    start.current = null;
    if (isFarEnough) {
      onRefresh();
      // Without an animation: the spinner doesn't use the value while it turns, and an animation without a listener
      // stops.
      pull.setValue(0);
    } else Animated.timing(pull, { toValue: 0, duration: 180, useNativeDriver: false }).start();
  };

  return (
    <View style={styles.frame} onTouchStart={begin} onTouchMove={follow} onTouchEnd={end} onTouchCancel={end}>
      {children}
      <Animated.View
        style={[
          styles.mark,
          { backgroundColor: colors.card, borderColor: colors.border },
          refreshing ? styles.atRest : { opacity: pull, transform: [{ translateY: moved(pull) }] },
        ]}
      >
        <ActivityIndicator
          size="small"
          color={colors.primary}
          animating={refreshing}
          hidesWhenStopped={false}
          aria-hidden={!refreshing}
          aria-label={label}
        />
      </Animated.View>
    </View>
  );
}

const moved = (pull: Animated.Value) => pull.interpolate({ inputRange: [0, 1], outputRange: [0, REST] });

const fingerY = ({ nativeEvent }: GestureResponderEvent) => nativeEvent.touches[0]?.pageY ?? 0;

/** Whether everything that scrolls under the finger is at its top. */
function isAtTop({ target, currentTarget }: GestureResponderEvent): boolean {
  const frame = currentTarget as unknown as Element;
  for (let at = target as unknown as Element | null; at && at !== frame; at = at.parentElement) {
    if (at.scrollTop > 0) return false;
  }
  return true;
}

const styles = StyleSheet.create({
  frame: { flex: 1, overflow: 'hidden' },
  mark: {
    position: 'absolute',
    top: -44,
    alignSelf: 'center',
    width: 38,
    height: 38,
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 1,
    borderRadius: 19,
    pointerEvents: 'none',
  },
  atRest: { transform: [{ translateY: REST }] },
});
