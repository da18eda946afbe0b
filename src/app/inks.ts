/** Chooses colours that are readable next to or on top of others. */

const GAMMA = 2.2;

const channelsOf = (color: string) => [1, 3, 5].map((at) => Number.parseInt(color.slice(at, at + 2), 16));

function luminanceOf(color: string): number {
  const [red = 0, green = 0, blue = 0] = channelsOf(color).map((channel) => (channel / 255) ** GAMMA);
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
}

/** Large text of this luminance has a contrast of 3 to 1 with white. */
const BRIGHTEST = 0.3;

/** The colour itself, or a darker version if large text in it would be hard to read on white, as with yellow. */
export function inkOnLight(color: string): string {
  const share = Math.min(1, (BRIGHTEST / luminanceOf(color)) ** (1 / GAMMA));
  return `rgb(${channelsOf(color)
    .map((channel) => Math.round(channel * share))
    .join(', ')})`;
}

/** Black or white, whichever has more contrast with the colour behind it. */
export const inkOver = (color: string): string => (luminanceOf(color) > 0.18 ? '#191B1F' : '#FFFFFF');
