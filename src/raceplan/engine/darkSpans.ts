/** From and to, in minutes. */
export type Span = readonly [from: number, to: number];

/** When it is dark between two times, to the minute. */
export function darkSpans(fromMin: number, toMin: number, isDarkAt: (minute: number) => boolean): Span[] {
  const spans: [number, number][] = [];
  let wasDark = false;
  for (let minute = fromMin; minute < toMin; minute++) {
    const isDark = isDarkAt(minute);
    if (isDark && !wasDark) spans.push([minute, minute]);
    if (isDark) spans.at(-1)![1] = Math.min(toMin, minute + 1);
    wasDark = isDark;
  }
  return spans;
}
