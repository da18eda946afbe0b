/** A small XML reader: one element with what it holds. */
export interface XmlNode {
  /** With its prefix. */
  tag: string;
  attrs: Record<string, string>;
  children: XmlNode[];
  /** What stands before the first child. */
  text: string;
}

/** The document's first element; fails on a text that isn't well formed. */
export function parseXml(source: string): XmlNode {
  const document = element('');
  const open: XmlNode[] = [document];
  const addText = (text: string) => {
    const inner = open.at(-1)!;
    if (text && !inner.children.length) inner.text += text;
  };
  /** Past the next such text. */
  const after = (text: string, from: number, fault: string) => {
    const at = source.indexOf(text, from);
    if (at < 0) throw new Error(fault);
    return at + text.length;
  };

  let at = 0;
  for (let tag = source.indexOf('<'); tag >= 0; tag = source.indexOf('<', at)) {
    if (tag > at) addText(decoded(source.slice(at, tag)));
    if (source.startsWith('<!--', tag)) at = after('-->', tag + 4, 'unclosed comment');
    else if (source.startsWith('<![CDATA[', tag)) {
      at = after(']]>', tag + 9, 'unclosed CDATA');
      addText(source.slice(tag + 9, at - 3));
    } else if (source.startsWith('<?', tag)) at = after('?>', tag, 'unclosed PI');
    else if (source.startsWith('<!', tag)) at = after('>', tag, 'unclosed decl');
    else {
      const end = tagEnd(source, tag);
      const content = source.slice(tag + 1, end);
      at = end + 1;
      if (content.startsWith('/')) {
        const name = content.slice(1).trim();
        if (open.length < 2 || open.pop()!.tag !== name) throw new Error(`mismatched tag: ${name}`);
        continue;
      }
      const node = startTag(content);
      open.at(-1)!.children.push(node);
      if (!content.endsWith('/')) open.push(node);
    }
  }
  if (open.length > 1) throw new Error('unclosed element');
  const [root] = document.children;
  if (!root) throw new Error('no element found');
  return root;
}

const element = (tag: string): XmlNode => ({ tag, attrs: {}, children: [], text: '' });

/** The first ">" that stands in no quotes. */
function tagEnd(source: string, from: number): number {
  const end = source.indexOf('>', from);
  let quote = '';
  for (let at = from; at < source.length && end >= 0; at++) {
    const sign = source[at]!;
    if (quote) quote = sign === quote ? '' : quote;
    else if (sign === '>') return at;
    else if (sign === '"' || sign === "'") quote = sign;
  }
  throw new Error('unclosed tag');
}

const ATTRIBUTE = /([^\s=]+)\s*=\s*(?:"([^"]*)"|'([^']*)')/g;

function startTag(content: string): XmlNode {
  const name = /^[^\s/>]+/.exec(content)?.[0];
  if (!name) throw new Error('bad tag');
  const node = element(name);
  if (name.length === content.length) return node;
  for (const [, attribute = '', double, single] of content.slice(name.length).matchAll(ATTRIBUTE)) {
    node.attrs[attribute] = decoded(double ?? single ?? '');
  }
  return node;
}

const NAMED: Readonly<Record<string, string>> = { amp: '&', lt: '<', gt: '>', quot: '"', apos: "'" };

function decoded(text: string): string {
  if (!text.includes('&')) return text;
  return text.replace(/&(?:(amp|lt|gt|quot|apos)|#(\d+)|#x([\da-fA-F]+));/g, (_, name, decimal, hex) =>
    name ? NAMED[name]! : String.fromCodePoint(decimal ? Number(decimal) : Number.parseInt(hex, 16)),
  );
}

/** The tag without its namespace. */
export const localName = (tag: string): string =>
  tag.slice(Math.max(tag.lastIndexOf('}'), tag.lastIndexOf(':')) + 1);

/** The node and all below it, in document order. */
export function* iterAll(node: XmlNode): Generator<XmlNode> {
  yield node;
  for (const child of node.children) yield* iterAll(child);
}
