/*
 * Draws the strip with which the user plays an activity on the map, and an empty strip that holds
 * its place. The bar keeps no state of its own: it reads whether the replay runs, its position and
 * its speed from the map's store. The buttons call the map's methods, which change that store and
 * pass the order on to the web page. While the replay runs, the page's ticks arrive in the same
 * store, and so move the progress line and the position text.
 */
import { Pressable, StyleSheet, Text, useWindowDimensions, View } from 'react-native';
import { Icon, type IconName } from '../../app/Icon.tsx';
import { TouchArea } from '../../app/kit/TouchArea.tsx';
import { useGrown } from '../../app/kit/useGrown.ts';
import { t } from '../../app/texts/texts.ts';
import { cornerRadius, textSize, useColors } from '../../app/theme.tsx';
import { either } from '../../base/language.ts';
import { useStore } from '../../base/store.ts';
import type { ActivityMap } from './activityMap.ts';
import type { ReplayTrack } from './page/replayPlayer.ts';
import { replayText } from './replayText.ts';

/** Keeps space for the bar until there is something to play, so that the map above doesn't change its size. */
export function ReplayBarPlace() {
  // Sharing `styles.bar` with the real bar gives both the same minimum height, padding and border.
  const colors = useColors();
  return <View style={[styles.bar, { backgroundColor: colors.card, borderColor: colors.border }]} />;
}

/** Plays the activity on the map above. */
export function ReplayBar({ map, track }: { map: ActivityMap; track: ReplayTrack }) {
  const colors = useColors();
  // `position` counts seconds or metres, depending on the track's mode, and changes with each tick
  // from the page.
  const { isPlaying, position, speed } = useStore(map);
  // On a narrower screen, the buttons leave no room for words next to them.
  const hasRoom = useWindowDimensions().width >= useGrown(320);
  // A track with a `maxVal` of 0 gives 0 instead of a division by zero. At 10 of 40 the line is
  // 25% wide, and a position beyond the end stays at 100%.
  const progress = track.maxVal > 0 ? Math.min(1, position / track.maxVal) : 0;
  return (
    <View style={[styles.bar, { backgroundColor: colors.card, borderColor: colors.border }]}>
      <View style={[styles.progress, { width: `${progress * 100}%`, backgroundColor: colors.primary }]} />
      {hasRoom && (
        <Text numberOfLines={2} style={[styles.mode, { color: colors.mutedText }]}>
          {track.mode === 'time' ? t.replayTime : t.replayDist}
        </Text>
      )}
      <View style={styles.buttons}>
        <RoundButton icon="skipBack" label={either('Skip back', 'Reculer')} onPress={() => map.skip(-1)} />
        <RoundButton
          icon={isPlaying ? 'pause' : 'play'}
          label={isPlaying ? 'Pause' : either('Play', 'Lecture')}
          onPress={map.playOrPause}
          isMain
        />
        <RoundButton
          icon="skipForward"
          label={either('Skip forward', 'Avancer')}
          onPress={() => map.skip(1)}
        />
      </View>
      <View style={styles.right}>
        <Text style={[styles.position, { color: colors.text }]}>
          {`${replayText(position, track.mode)} / ${replayText(track.maxVal, track.mode)}`}
        </Text>
        <Pressable
          role="button"
          aria-label={either(`Replay speed x${speed}`, `Vitesse de lecture x${speed}`)}
          onPress={map.nextSpeed}
          style={({ pressed, hovered }) => [
            styles.speed,
            { backgroundColor: hovered ? colors.border : colors.cardNested },
            pressed && styles.pressed,
          ]}
        >
          <TouchArea x={8} y={10} />
          <Text style={[styles.speedText, { color: colors.text }]}>{`x${speed}`}</Text>
        </Pressable>
      </View>
    </View>
  );
}

/**
 * The button shows no words, so `label` is its only text for screen readers.
 */
interface RoundButtonProps {
  icon: IconName;
  label: string;
  onPress(): void;
  isMain?: boolean;
}

function RoundButton({ icon, label, onPress, isMain = false }: RoundButtonProps) {
  const colors = useColors();
  // The main button keeps this background on hover too, so its white icon stays on the primary
  // colour.
  const rest = isMain ? colors.primary : 'transparent';
  return (
    <Pressable
      role="button"
      aria-label={label}
      onPress={onPress}
      style={({ pressed, hovered }) => [
        styles.round,
        { backgroundColor: hovered && !isMain ? colors.cardNested : rest },
        pressed && styles.pressed,
      ]}
    >
      <Icon name={icon} size={isMain ? 24 : 22} color={isMain ? '#FFFFFF' : colors.text} />
    </Pressable>
  );
}

/**
 * `mode` and `right` both have `flex: 1`, so they share the free width equally and keep the
 * buttons in the middle. `progress` is positioned absolutely and takes no room in the row. Digits
 * of equal width keep the position text steady while it counts.
 */
const styles = StyleSheet.create({
  bar: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    minHeight: 64,
    paddingHorizontal: 16,
    paddingVertical: 8,
    borderBottomWidth: 1,
  },
  progress: { position: 'absolute', left: 0, top: 0, height: 3 },
  mode: { flex: 1, fontSize: textSize.label },
  buttons: { flexDirection: 'row', alignItems: 'center', gap: 4 },
  round: { width: 44, height: 44, alignItems: 'center', justifyContent: 'center', borderRadius: 22 },
  right: { flex: 1, alignItems: 'flex-end', gap: 4 },
  position: { fontSize: textSize.caption, fontVariant: ['tabular-nums'], textAlign: 'right' },
  speed: { minWidth: 44, alignItems: 'center', paddingVertical: 4, borderRadius: cornerRadius.small },
  speedText: { fontSize: textSize.label, fontWeight: '700' },
  pressed: { opacity: 0.6 },
});
