/*
 * Checks that both palettes stay readable, by computing the WCAG contrast ratio of each text
 * colour on each background colour. A colour changed in the theme has to pass here in combination
 * with all four grounds.
 */
import { expect, test } from 'vitest';
import { darkColors, lightColors } from './theme.tsx';

/**
 * Reads the pairs of hex digits at 1, 3 and 5, after the "#", and undoes the sRGB curve before
 * weighting them: "#FFFFFF" gives 1, "#000000" gives 0.
 */
function luminance(color: string): number {
  const [red = 0, green = 0, blue = 0] = [1, 3, 5].map((at) => {
    const part = Number.parseInt(color.slice(at, at + 2), 16) / 255;
    return part <= 0.04045 ? part / 12.92 : ((part + 0.055) / 1.055) ** 2.4;
  });
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
}

function contrast(a: string, b: string): number {
  // Sorting makes the order of the arguments irrelevant. Black and white give 1.05 / 0.05 = 21.
  const [dark = 0, bright = 0] = [luminance(a), luminance(b)].sort((x, y) => x - y);
  return (bright + 0.05) / (dark + 0.05);
}

test.each([
  ['light', lightColors],
  ['dark', darkColors],
])('the %s theme has enough contrast for weak eyes, in texts and around fields', (_, colors) => {
  const { background, surface, card, cardNested } = colors;
  const { text, mutedText, secondary, primaryInk, success, warning, hard, error } = colors;
  for (const ground of [background, surface, card, cardNested]) {
    for (const ink of [text, mutedText, secondary, primaryInk, success, warning, hard, error]) {
      expect(contrast(ink, ground), `${ink} on ${ground}`).toBeGreaterThanOrEqual(4.5);
    }
    // An edge isn't text, so the lower WCAG limit of 3 applies.
    expect(contrast(colors.fieldEdge, ground)).toBeGreaterThanOrEqual(3);
  }
  // The colours of tabs.
  expect(contrast(mutedText, colors.border)).toBeGreaterThanOrEqual(4.5);
});
