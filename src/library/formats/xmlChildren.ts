const named: Readonly<Record<string, string>> = { amp: '&', lt: '<', gt: '>', quot: '"', apos: "'" };

/** Signs written by name or by number, as themselves. */
export const unescapeXml = (text: string): string =>
  text.replace(/&(?:#x([\da-f]+)|#(\d+)|(\w+));/gi, (whole, hex: string, decimal: string, name: string) => {
    if (name) return named[name] ?? whole;
    const code = hex ? Number.parseInt(hex, 16) : Number(decimal);
    return code <= 0x10ffff ? String.fromCodePoint(code) : whole;
  });

/**
 * The text of the first child of that name in a stretch of a plain text that begins and ends between two children;
 * none without such a child. What stands deeper doesn't count.
 */
export function childText(xml: string, name: string, from: number, to: number): string | undefined {
  const tags = /<(\/?)([^\s>/]+)[^>]*?(\/?)>/g;
  tags.lastIndex = from;
  let depth = 0;
  let start = -1;
  for (let tag = tags.exec(xml); tag && tag.index < to; tag = tags.exec(xml)) {
    const [, closes, tagName, isEmpty] = tag;
    if (closes) {
      depth--;
      if (start >= 0 && depth === 0) return unescapeXml(xml.slice(start, tag.index).trim());
    } else {
      if (depth === 0 && tagName === name) {
        if (isEmpty) return '';
        start = tags.lastIndex;
      }
      if (!isEmpty) depth++;
    }
  }
  return undefined;
}
