import type { StyleSheet as NativeStyleSheet, TextStyle } from 'react-native';
import { StyleSheet as WebStyleSheet } from 'react-native-web';
import { USUAL_PX } from './textScale.ts';

/** Text sizes are written in pixels and converted to fractions of the browser's own text size. */

export const inTextSize = (px: number) => `${px / USUAL_PX}rem`;

const grown = (value: unknown) => (typeof value === 'number' ? inTextSize(value) : value);

function withTextSize(style: TextStyle) {
  const { fontSize, lineHeight } = style;
  if (fontSize === undefined && lineHeight === undefined) return style;
  return { ...style, fontSize: grown(fontSize), lineHeight: grown(lineHeight) };
}

type Styles = Record<string, TextStyle>;

/**
 * Makes text grow with the size that people choose in their browser. A text size outside `StyleSheet.create` doesn't
 * grow, which is right for drawings. Each style is compiled when a view first uses it, because the start screen loads
 * many more than it shows.
 */
export const StyleSheet = {
  ...WebStyleSheet,
  create(styles: Styles) {
    const compiled: Styles = {};
    for (const [name, style] of Object.entries(styles)) {
      Object.defineProperty(compiled, name, {
        enumerable: true,
        configurable: true,
        get() {
          const { value } = WebStyleSheet.create({ value: withTextSize(style) as TextStyle });
          Object.defineProperty(compiled, name, { enumerable: true, value });
          return value;
        },
      });
    }
    return compiled;
  },
} as typeof NativeStyleSheet;
