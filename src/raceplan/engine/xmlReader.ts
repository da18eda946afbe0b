import { unescapeXml } from '../../base/xml.ts';

/** A small XML reader that finds a few elements in a long text. */

export interface XmlNode {
  /** Includes the prefix. */
  tag: string;
  attrs: Record<string, string>;
  children: XmlNode[];
  /** The text before the first child. */
  text: string;
}

/**
 * Finds the elements of that name, whatever their prefix, with everything in them. Throws unless the whole text is well
 * formed. Keeps nothing of the other elements, which may be a track with thousands of points.
 */
export function findElements(source: string, wanted: string): XmlNode[] {
  const found: XmlNode[] = [];
  // The elements that are open at the current position, and the nodes for those that are wanted.
  const tags: string[] = [];
  const nodes: (XmlNode | undefined)[] = [];
  let isEmpty = true;
  const addText = (text: string) => {
    const inner = nodes.at(-1);
    if (inner && !inner.children.length) inner.text += text;
  };
  /** The position after the next occurrence of `text`. */
  const after = (text: string, from: number, fault: string) => {
    const end = source.indexOf(text, from);
    if (end < 0) throw new Error(fault);
    return end + text.length;
  };
  /** Skips anything that begins with "<!" or "<?", but keeps the text in CDATA. */
  const passMarkup = (from: number): number => {
    if (source.startsWith('<!--', from)) return after('-->', from + 4, 'unclosed comment');
    if (source.startsWith('<?', from)) return after('?>', from, 'unclosed PI');
    if (!source.startsWith('<![CDATA[', from)) return after('>', from, 'unclosed decl');
    const end = after(']]>', from + 9, 'unclosed CDATA');
    addText(source.slice(from + 9, end - 3));
    return end;
  };

  let at = 0;
  for (let tag = source.indexOf('<'); tag >= 0; tag = source.indexOf('<', at)) {
    if (nodes.at(-1)) addText(unescapeXml(source.slice(at, tag)));
    const mark = source.charCodeAt(tag + 1);
    if (mark === EXCLAMATION || mark === QUESTION) {
      at = passMarkup(tag);
      continue;
    }
    const end = tagEnd(source, tag);
    at = end + 1;
    if (mark === SLASH) {
      const name = source.slice(tag + 2, end).trim();
      if (tags.pop() !== name) throw new Error(`mismatched tag: ${name}`);
      nodes.pop();
      continue;
    }
    const name = nameAt(source, tag + 1);
    const parent = nodes.at(-1);
    const isFound = name.endsWith(wanted) && localName(name) === wanted;
    const node = parent || isFound ? element(name, source.slice(tag, end)) : undefined;
    if (node) (parent?.children ?? found).push(node);
    isEmpty = false;
    if (source.charCodeAt(end - 1) === SLASH) continue;
    tags.push(name);
    nodes.push(node);
  }
  if (tags.length) throw new Error('unclosed element');
  if (isEmpty) throw new Error('no element found');
  return found;
}

/** The first ">" outside quotes. */
function tagEnd(source: string, from: number): number {
  for (let at = from; at < source.length; at++) {
    const code = source.charCodeAt(at);
    if (code === GREATER) return at;
    if (code !== QUOTE && code !== APOSTROPHE) continue;
    at = source.indexOf(source[at]!, at + 1);
    if (at < 0) break;
  }
  throw new Error('unclosed tag');
}

const [GREATER, QUOTE, APOSTROPHE] = [62, 34, 39];
const [EXCLAMATION, QUESTION, SLASH] = [33, 63, 47];
const NAME = /[^\s/>]+/y;

function nameAt(source: string, at: number): string {
  NAME.lastIndex = at;
  if (!NAME.test(source)) throw new Error('bad tag');
  return source.slice(at, NAME.lastIndex);
}

const ATTRIBUTE = /([^\s=]+)\s*=\s*(?:"([^"]*)"|'([^']*)')/g;

function element(tag: string, source: string): XmlNode {
  const node: XmlNode = { tag, attrs: {}, children: [], text: '' };
  for (const [, name = '', double, single] of source.matchAll(ATTRIBUTE)) {
    node.attrs[name] = unescapeXml(double ?? single ?? '');
  }
  return node;
}

/** The tag without its namespace. */
export const localName = (tag: string): string =>
  tag.slice(Math.max(tag.lastIndexOf('}'), tag.lastIndexOf(':')) + 1);
