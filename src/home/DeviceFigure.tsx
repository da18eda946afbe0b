/*
 * Picks an icon, its size and a line of text from the state of the link. A connected device takes
 * precedence over a bike computer, whose icon appears only while nothing is connected.
 */
import { StyleSheet, Text, useWindowDimensions, View } from 'react-native';
import { Icon } from '../app/Icon.tsx';
import { textSize, useColors } from '../app/theme.tsx';
import { reachesWatches } from '../devices/watch/bleLink.ts';
import { type HomeState, isGarminStorageLinked } from './homeState.ts';
import { linkText } from './linkTexts.ts';

/** The device, in full colour once it is linked. Until then, a pale watch where watches can be reached. */
export function DeviceFigure({ state, hasBike }: { state: HomeState; hasBike: boolean }) {
  // Both hooks must stay above the early return, because React needs the same hooks on each
  // render.
  const colors = useColors();
  const { width, height } = useWindowDimensions();
  const { status, deviceKind } = state;
  // Large icons grow by a tenth: 48 becomes 53 in portrait, and 40 becomes 44 in landscape.
  const isLarge = deviceKind === 'garmin' || hasBike;
  const isThere = status === 'connected' || hasBike;
  const text = linkText(state, reachesWatches() && !hasBike);
  // Where watches can't be reached, a pale watch would promise too much, so nothing is shown
  // unless there is a text.
  if (!isThere && !text && !reachesWatches()) return null;
  const bike = state.hasBryton ? 'bryton' : 'magene';
  const linked = isGarminStorageLinked(state) ? 'etrex' : 'watch';
  return (
    <View style={styles.figure}>
      <View style={!isThere && styles.absent}>
        <Icon
          name={hasBike && status !== 'connected' ? bike : linked}
          size={Math.round((height > width ? 48 : 40) * (isLarge ? 1.1 : 1))}
          color={isThere ? colors.text : colors.mutedText}
        />
      </View>
      {!!text && (
        <Text role="status" style={[styles.text, { color: colors.mutedText }]}>
          {text}
        </Text>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  figure: { alignItems: 'center', gap: 8, maxWidth: 420 },
  absent: { opacity: 0.6 },
  text: { fontSize: textSize.body, lineHeight: 19, textAlign: 'center' },
});
