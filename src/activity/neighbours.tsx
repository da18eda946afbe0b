/*
 * Lets the user step through the list an activity was opened from, by buttons in the header or by
 * a sideways swipe. Both ask the list snapshot for the neighbour at the moment of the press or
 * release, and replace the current route with it. Where the list has no neighbour, the arrow is
 * disabled and a swipe does nothing.
 */
import { type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import { PanResponder, Pressable, StyleSheet, Text, useWindowDimensions, View } from 'react-native';
import { useAppNavigation } from '../app/routes.ts';
import { useV3Theme, v3Type } from '../app/theme.tsx';
import { neighbors } from '../library/list/listSnapshot.ts';

const ARROW = 40;
const BACK_BUTTON = 60;

type Direction = 'prev' | 'next';

/** Shows the activity before or after this one in the list that it was opened from. */
function useGoTo(activityId: string): (direction: Direction) => void {
  const navigation = useAppNavigation();
  return (direction) => {
    const activity = neighbors(activityId)[direction];
    // Replacing the route, rather than pushing a new one, keeps the way back to the list one step
    // long.
    if (activity) navigation.replace('Map', { activity });
  };
}

/** Puts "‹" and "›" into the screen's header. */
export function useNeighbourButtons(activityId: string): void {
  const navigation = useAppNavigation();
  const { width } = useWindowDimensions();
  // The header is set before the screen is painted, and again when the width changes. At a width
  // of 400, the title gets 400 - 60 - 2 * 40 = 260.
  useLayoutEffect(() => {
    const { prev, next } = neighbors(activityId);
    if (!prev && !next) return;
    navigation.setOptions({
      headerRight: () => <NeighbourButtons activityId={activityId} />,
      // The navigator reckons with one button on either side.
      headerTitleContainerStyle: { maxWidth: width - BACK_BUTTON - 2 * ARROW },
      headerTitleStyle: { fontFamily: 'System', fontSize: v3Type.heading, fontWeight: '700' },
    });
  }, [navigation, activityId, width]);
}

function NeighbourButtons({ activityId }: { activityId: string }) {
  const goTo = useGoTo(activityId);
  const around = neighbors(activityId);
  return (
    <View style={styles.buttons}>
      <Arrow sign="‹" label="Previous activity" isOff={!around.prev} onPress={() => goTo('prev')} />
      <Arrow sign="›" label="Next activity" isOff={!around.next} onPress={() => goTo('next')} />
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
  const colors = useV3Theme();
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

/** The system's own gesture to go back begins at the screen's edge. */
const EDGE = 28;
const TAKES_FROM = 40;
const TURNS_FROM = 80;

function swipes(onSwipe: (direction: Direction) => void) {
  let startX = 0;
  return PanResponder.create({
    onMoveShouldSetPanResponder(_, { dx, dy, moveX }) {
      // Until the touch is taken, `dx` counts from where it began, so this is its starting point.
      // It is kept for the release.
      startX = moveX - dx;
      // A move of 45 across and 20 down is taken; with 25 down it isn't, which leaves it to the
      // scrolling content.
      return Math.abs(dx) > TAKES_FROM && Math.abs(dx) > 2 * Math.abs(dy) && startX > EDGE;
    },
    onPanResponderTerminationRequest: () => false,
    // The responder's own `dx` begins anew where it takes the touch.
    onPanResponderRelease(_, { moveX }) {
      // A touch that began at 200, was taken at 245 and ends at 290 counts as 90, enough to turn.
      // The responder's own `dx` would be about 45.
      const dx = moveX - startX;
      if (Math.abs(dx) > TURNS_FROM) onSwipe(dx > 0 ? 'prev' : 'next');
    },
  });
}

/** A swipe to the side over the content shows the activity before or after. */
export function NeighbourSwipe({ activityId, children }: { activityId: string; children: ReactNode }) {
  const goTo = useGoTo(activityId);
  // The responder is created once, so it reads the current `goTo` through this ref. With a
  // captured one, a swipe would still start from the first activity after `activityId` has
  // changed.
  const latest = useRef(goTo);
  latest.current = goTo;
  const [{ panHandlers }] = useState(() => swipes((direction) => latest.current(direction)));
  return (
    <View style={styles.swipe} {...panHandlers}>
      {children}
    </View>
  );
}

const styles = StyleSheet.create({
  buttons: { flexDirection: 'row', paddingRight: 4 },
  arrow: { width: ARROW, height: 44, alignItems: 'center', justifyContent: 'center', borderRadius: 20 },
  sign: { fontSize: 28, lineHeight: 32 },
  swipe: { flex: 1, minHeight: 0, touchAction: 'pan-y' },
});
