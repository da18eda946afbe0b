/**
 * Returns the file name for something new in a folder that holds the files `held`: "Name", "Name 2" and so on, up to
 * the first one that is free or passes `isOwn`. A file passes if it already has the same content, or none because the
 * drive was pulled out. `fileOf` may shorten the name, but not the `ending` with its number.
 */
export async function ownFile(
  held: readonly string[],
  fileOf: (ending: string) => string,
  isOwn: (file: string) => Promise<boolean>,
): Promise<string> {
  for (let copy = 1; ; copy++) {
    const file = fileOf(copy > 1 ? ` ${copy}` : '');
    // Drives don't distinguish capitals from small letters.
    const there = held.find((other) => other.toLowerCase() === file.toLowerCase());
    if (!there || (await isOwn(there))) return there ?? file;
  }
}
