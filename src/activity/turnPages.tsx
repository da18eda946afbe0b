import { type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import { Animated, PanResponder, Pressable, StyleSheet, Text, useWindowDimensions, View } from 'react-native';
import { useAppNavigation } from '../app/routes.ts';
import { useColors } from '../app/theme.tsx';
import { either } from '../base/language.ts';
import { neighbors, useNeighbors } from '../library/list/listSnapshot.ts';
import { perPhone } from '../phone/phone.ts';

const ARROW = 40;
const BACK_BUTTON = 60;

type Direction = 'prev' | 'next';

/** The activity that the user last turned to, and the direction. It slides in from that side. */
const turned = perPhone(() => ({ to: undefined as { id: string; direction: Direction } | undefined }));

/**
 * Returns a function that shows the previous or next activity in the list from which this one was opened. It returns
 * false when there is none.
 */
function useGoTo(activityId: string): (direction: Direction) => boolean {
  const navigation = useAppNavigation();
  return (direction) => {
    const activity = neighbors(activityId)[direction];
    if (!activity) return false;
    turned().to = { id: activity.id, direction };
    navigation.replace('Map', { activity });
    return true;
  };
}

/** Puts "‹" and "›" into the screen's header. */
export function useNeighbourButtons(activityId: string): void {
  const navigation = useAppNavigation();
  const { width } = useWindowDimensions();
  const { prev, next } = useNeighbors(activityId);
  const hasNeighbours = !!(prev || next);
  useLayoutEffect(() => {
    if (!hasNeighbours) return;
    navigation.setOptions({
      headerRight: () => <NeighbourButtons activityId={activityId} />,
      // The navigator expects only one button on each side.
      headerTitleContainerStyle: { maxWidth: width - BACK_BUTTON - 2 * ARROW },
    });
  }, [navigation, activityId, width, hasNeighbours]);
}

function NeighbourButtons({ activityId }: { activityId: string }) {
  const goTo = useGoTo(activityId);
  const around = useNeighbors(activityId);
  return (
    <View style={styles.buttons}>
      <Arrow
        sign="‹"
        label={either('Previous activity', 'Activité précédente')}
        isOff={!around.prev}
        onPress={() => goTo('prev')}
      />
      <Arrow
        sign="›"
        label={either('Next activity', 'Activité suivante')}
        isOff={!around.next}
        onPress={() => goTo('next')}
      />
    </View>
  );
}

interface ArrowProps {
  sign: string;
  label: string;
  isOff: boolean;
  onPress(): void;
}

function Arrow({ sign, label, isOff, onPress }: ArrowProps) {
  const colors = useColors();
  return (
    <Pressable
      role="button"
      aria-label={label}
      disabled={isOff}
      onPress={onPress}
      style={({ pressed, hovered }) => [
        styles.arrow,
        hovered && !isOff && { backgroundColor: colors.cardNested },
        { opacity: isOff ? 0.25 : pressed ? 0.6 : 1 },
      ]}
    >
      <Text style={[styles.sign, { color: colors.text }]}>{sign}</Text>
    </Pressable>
  );
}

/** A swipe from the edge of the screen is the system's gesture to go back. */
const EDGE = 28;
const TAKES_FROM = 40;
const TURNS_FROM = 80;

/** `turn` returns whether there is an activity on that side. `offset` is how far the content has been dragged. */
function swipes(turn: (direction: Direction) => boolean, offset: Animated.Value) {
  let startX = 0;
  const letGo = () => Animated.timing(offset, { toValue: 0, duration: 180, useNativeDriver: false }).start();
  return PanResponder.create({
    onMoveShouldSetPanResponder({ nativeEvent }, { dx, dy, moveX }) {
      startX = moveX - dx;
      // A mouse selects text instead.
      if ('type' in nativeEvent && nativeEvent.type === 'mousemove') return false;
      return Math.abs(dx) > TAKES_FROM && Math.abs(dx) > 2 * Math.abs(dy) && startX > EDGE;
    },
    onPanResponderTerminationRequest: () => false,
    // The responder's own `dx` restarts from 0 when it takes over the touch.
    onPanResponderMove: (_, { dx }) => offset.setValue(dx),
    onPanResponderRelease(_, { moveX }) {
      const dx = moveX - startX;
      if (Math.abs(dx) <= TURNS_FROM || !turn(dx > 0 ? 'prev' : 'next')) letGo();
    },
    onPanResponderTerminate: letGo,
  });
}

/** A sideways swipe over the content shows the previous or next activity. */
export function NeighbourSwipe({ activityId, children }: { activityId: string; children: ReactNode }) {
  const goTo = useGoTo(activityId);
  const latest = useRef(goTo);
  latest.current = goTo;
  const [offset] = useState(() => new Animated.Value(0));
  const [{ panHandlers }] = useState(() => swipes((direction) => latest.current(direction), offset));
  const [from] = useState(() => {
    const { to } = turned();
    return to?.id === activityId ? to.direction : null;
  });
  return (
    <View style={[styles.swipe, from && styles[from]]} {...panHandlers}>
      <Animated.View style={[styles.content, { transform: [{ translateX: offset }] }]}>
        {children}
      </Animated.View>
    </View>
  );
}

const comesFrom = (translateX: number) => ({
  animationKeyframes: {
    '0%': { opacity: 0, transform: [{ translateX }] },
    '100%': { opacity: 1, transform: [{ translateX: 0 }] },
  },
  animationDuration: '200ms',
  animationTimingFunction: 'ease-out',
});

const styles = StyleSheet.create({
  buttons: { flexDirection: 'row', paddingRight: 4 },
  arrow: { width: ARROW, height: 44, alignItems: 'center', justifyContent: 'center', borderRadius: 20 },
  sign: { fontSize: 28, lineHeight: 32 },
  swipe: { flex: 1, minHeight: 0, overflow: 'hidden', touchAction: 'pan-y' },
  content: { flex: 1, minHeight: 0 },
  prev: comesFrom(-80),
  next: comesFrom(80),
});
