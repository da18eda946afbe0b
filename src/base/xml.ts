/** Finds the few elements that somebody wants in an XML text, without taking it apart. */

const named: Readonly<Record<string, string>> = { amp: '&', lt: '<', gt: '>', quot: '"', apos: "'" };

/** Signs written by name or by number, as themselves. */
export const unescapeXml = (text: string): string =>
  text.replace(/&(?:#x([\da-f]+)|#(\d+)|(\w+));/gi, (whole, hex: string, decimal: string, name: string) => {
    if (name) return named[name] ?? whole;
    const code = hex ? Number.parseInt(hex, 16) : Number(decimal);
    return code <= 0x10ffff ? String.fromCodePoint(code) : whole;
  });

/** What stands between the tags of each element of that name. They have no attributes, and none holds another. */
export function* elementTexts(xml: string, name: string): Generator<string> {
  const startTag = `<${name}>`;
  const endTag = `</${name}>`;
  let at = 0;
  while (true) {
    const start = xml.indexOf(startTag, at);
    const end = start < 0 ? -1 : xml.indexOf(endTag, start);
    if (end < 0) return;
    yield xml.slice(start + startTag.length, end);
    at = end + endTag.length;
  }
}

/** The text of the first element of that name between two places, unless other elements stand in it. */
export function textBetween(text: string, tag: string, from = 0, limit = -1): string | undefined {
  const start = text.indexOf(`<${tag}>`, from);
  if (start < 0 || (limit >= 0 && start >= limit)) return undefined;
  const inner = start + tag.length + 2;
  const end = text.indexOf(`</${tag}>`, inner);
  if (end < 0) return undefined;
  const content = text.slice(inner, end);
  return content.includes('<') ? undefined : content.trim();
}

export function elementNumber(xml: string, name: string): number | undefined {
  const number = Number.parseFloat(textBetween(xml, name) ?? '');
  return Number.isFinite(number) ? number : undefined;
}

/**
 * The text of the first child of that name in a stretch of a plain text that begins and ends between two children;
 * none without such a child. What stands deeper doesn't count.
 */
export function childText(xml: string, name: string, from: number, to: number): string | undefined {
  const tags = /<(\/?)([^\s<>/]+)(?=[\s/>])[^<>]*?(\/?)>/g;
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
