/** Finds single elements in an XML text without parsing all of it. */

const named: Readonly<Record<string, string>> = { amp: '&', lt: '<', gt: '>', quot: '"', apos: "'" };

/** Replaces characters written by name or number with the characters themselves. */
export const unescapeXml = (text: string): string =>
  text.replace(/&(?:#x([\da-f]+)|#(\d+)|(\w+));/gi, (whole, hex: string, decimal: string, name: string) => {
    if (name) return named[name] ?? whole;
    const code = hex ? Number.parseInt(hex, 16) : Number(decimal);
    return code <= 0x10ffff ? String.fromCodePoint(code) : whole;
  });

/** The text of each element with that name. These elements have no attributes and don't contain one another. */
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

/** The text of the first element with that name between two positions. Undefined if the element contains others. */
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
 * The text of the first child with that name in a part of an XML text that starts and ends between two children.
 * Undefined if there is none. Deeper elements don't count.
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
