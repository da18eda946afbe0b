import { memo, useState } from 'react';
import { Image, StyleSheet, Text, useWindowDimensions, View } from 'react-native';
import { Defs, LinearGradient, Rect, Stop, Svg } from 'react-native-svg';
import { useGrown } from '../app/kit/useGrown.ts';
import { textSize, useThemeMode } from '../app/theme.tsx';
import { APP_VERSION } from '../app/version.ts';
import dawn from '../assets/heroDawn.svg';
import night from '../assets/heroNight.svg';

const RED = '#FF4B55';
/** A share of the window's height, within limits. */
const heightIn = (window: number) => Math.round(Math.min(270, Math.max(132, window * 0.38)));
const WIDE_FROM = 560;
const PICTURE_RATIO = 86 / 55;
/** The height of the sun in the picture, and where it belongs in a wide box, next to the name. */
const SUN = 0.54;
const SUN_IN_WIDE_BOX = 0.5;
/** The height of the summit in the picture, and its distance above the product's name. */
const SUMMIT = 0.49;
const SUMMIT_ABOVE_NAME = 95;
const PADDING = 20;
const NAME_LINE = 42;

/** The top of the home screen: the app's name in front of a coast at dawn. */
export const Hero = memo(() => {
  const { isDark } = useThemeMode();
  const height = heightIn(useWindowDimensions().height);
  const [width, setWidth] = useState(0);
  const [contentAt, setContentAt] = useState(height / 2);
  // The name is the first line of the content.
  const nameAt = contentAt + PADDING + useGrown(NAME_LINE) / 2;
  return (
    <View style={[styles.box, { height }]} onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)}>
      {width > 0 && (
        <Image
          aria-hidden
          source={{ uri: isDark ? night : dawn }}
          resizeMode="stretch"
          style={[styles.picture, placePicture(width, height, nameAt)]}
        />
      )}
      <Shade isWide={width > WIDE_FROM} />
      <View style={styles.content} onLayout={({ nativeEvent }) => setContentAt(nativeEvent.layout.y)}>
        <Text role="heading" aria-level={2} style={styles.heading}>
          dravik
        </Text>
        <View style={styles.bar} />
        <Text style={styles.version}>{`v${APP_VERSION}`}</Text>
      </View>
    </View>
  );
});

/**
 * Darkens the picture behind the name, and less so over the sun, which is above the name or, in a wide box, beside
 * it.
 */
function Shade({ isWide }: { isWide: boolean }) {
  const direction = isWide ? { x1: '1', x2: '0', y1: '0', y2: '0' } : { x1: '0', x2: '0', y1: '0', y2: '1' };
  return (
    <Svg aria-hidden width="100%" height="100%" style={StyleSheet.absoluteFill}>
      <Defs>
        <LinearGradient id="hero-shade" {...direction}>
          <Stop offset="0" stopColor="#000" stopOpacity={0.08} />
          <Stop offset="0.38" stopColor="#000" stopOpacity={0.12} />
          <Stop offset="0.66" stopColor="#000" stopOpacity={0.42} />
        </LinearGradient>
      </Defs>
      <Rect width="100%" height="100%" fill="url(#hero-shade)" />
    </Svg>
  );
}

/** Large enough to fill the box without a gap on any side, with the view above or beside the name. */
function placePicture(boxWidth: number, boxHeight: number, nameAt: number) {
  const isWide = boxWidth > WIDE_FROM;
  const width = Math.max((isWide ? 1 : 1.45) * boxWidth, 1.1 * boxHeight * PICTURE_RATIO, 1);
  const height = width / PICTURE_RATIO;
  const top = isWide
    ? SUN_IN_WIDE_BOX * boxHeight - SUN * height
    : nameAt - SUMMIT_ABOVE_NAME - SUMMIT * height;
  return {
    width,
    height,
    left: (boxWidth - width) / 2,
    top: Math.min(0, Math.max(top, boxHeight - height)),
  };
}

const styles = StyleSheet.create({
  box: {
    width: '100%',
    minWidth: 150,
    justifyContent: 'flex-end',
    borderRadius: 18,
    overflow: 'hidden',
    backgroundColor: '#000000',
  },
  picture: { position: 'absolute' },
  content: { padding: PADDING, alignItems: 'flex-start' },
  heading: {
    fontSize: 34,
    lineHeight: NAME_LINE,
    fontWeight: '800',
    color: RED,
    textShadow: '0 2px 10px #000000B3',
  },
  bar: { width: 44, height: 3, marginTop: 8, marginBottom: 10, borderRadius: 2, backgroundColor: RED },
  version: {
    paddingHorizontal: 7,
    paddingVertical: 2,
    borderRadius: 6,
    fontSize: textSize.caption,
    fontWeight: '700',
    color: '#FFFFFF',
    backgroundColor: '#FFFFFF26',
  },
});
