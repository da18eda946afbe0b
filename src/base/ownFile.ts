/**
 * The file for something of that name among those in a folder: "Name", "Name 2" and so on, until one is free, or `isOwn`:
 * it holds the same already, or nothing, as one does whose drive was pulled out. `fileOf` may cut the name, and keeps its
 * ending.
 */
export async function ownFile(
  held: readonly string[],
  fileOf: (ending: string) => string,
  isOwn: (file: string) => Promise<boolean>,
): Promise<string> {
  for (let copy = 1; ; copy++) {
    const file = fileOf(copy > 1 ? ` ${copy}` : '');
    // Drives don't tell capitals apart.
    const there = held.find((other) => other.toLowerCase() === file.toLowerCase());
    if (!there || (await isOwn(there))) return there ?? file;
  }
}
