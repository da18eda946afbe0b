import type { StyleSheet as NativeStyleSheet, TextStyle } from 'react-native';
import { StyleSheet as WebStyleSheet } from 'react-native-web';

/** The browser's own text size unless somebody has set another one. */
const USUAL_PX = 16;

const inTextSize = (value: unknown) => (typeof value === 'number' ? `${value / USUAL_PX}rem` : value);

function withTextSize(style: TextStyle) {
  const { fontSize, lineHeight } = style;
  if (fontSize === undefined && lineHeight === undefined) return style;
  return { ...style, fontSize: inTextSize(fontSize), lineHeight: inTextSize(lineHeight) };
}

/** Letters grow with the text size that people choose in their browser. */
export const StyleSheet = {
  ...WebStyleSheet,
  create(styles: Record<string, TextStyle>) {
    const grown = Object.entries(styles).map(([name, style]) => [name, withTextSize(style)]);
    return WebStyleSheet.create(Object.fromEntries(grown));
  },
} as typeof NativeStyleSheet;
