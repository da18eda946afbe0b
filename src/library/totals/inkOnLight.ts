const GAMMA = 2.2;
/** Large letters of this luminance stand out from white by 3 to 1. */
const BRIGHTEST = 0.3;

/** The colour itself, or as much darker as large letters on white need: yellow would be lost there. */
export function inkOnLight(color: string): string {
  const [red = 0, green = 0, blue = 0] = [1, 3, 5].map((at) => Number.parseInt(color.slice(at, at + 2), 16));
  const light = (channel: number) => (channel / 255) ** GAMMA;
  const luminance = 0.2126 * light(red) + 0.7152 * light(green) + 0.0722 * light(blue);
  const share = Math.min(1, (BRIGHTEST / luminance) ** (1 / GAMMA));
  return `rgb(${[red, green, blue].map((channel) => Math.round(channel * share)).join(', ')})`;
}
