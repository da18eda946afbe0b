/** Text at a position on a page, measured from the left and the bottom in points. */
export interface PlacedText {
  text: string;
  x: number;
  y: number;
  size?: number;
  /** Puts the text on the page but makes it invisible. */
  isUnseen?: boolean;
}

const A4 = '0 0 595 842';
const DASHES: Readonly<Record<string, string>> = { '–': '\\226', '—': '\\227' };

/** Encodes one text of a page. Characters beyond ASCII become the font's own codes. */
function show({ text, x, y, size = 10, isUnseen = false }: PlacedText): string {
  const escaped = text
    .replace(/[\\()]/g, '\\$&')
    .replace(/[–—]/g, (dash) => DASHES[dash]!)
    .replace(/[\u0080-\u00ff]/g, (sign) => `\\${sign.charCodeAt(0).toString(8)}`);
  return `BT ${isUnseen ? 3 : 0} Tr /F1 ${size} Tf ${x} ${y} Td (${escaped}) Tj ET`;
}

/** Writes a simple PDF file. A locked one asks for a password that nobody knows. */
export function writePdf(pages: readonly (readonly PlacedText[])[], { locked = false } = {}): Uint8Array {
  const firstPage = 4;
  const kids = pages.map((_, i) => `${firstPage + 2 * i} 0 R`).join(' ');
  const objects = [
    '<< /Type /Catalog /Pages 2 0 R >>',
    `<< /Type /Pages /Kids [${kids}] /Count ${pages.length} >>`,
    '<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica /Encoding /WinAnsiEncoding >>',
    ...pages.flatMap((texts, i) => {
      const content = texts.map(show).join('\n');
      return [
        `<< /Type /Page /Parent 2 0 R /MediaBox [${A4}] /Resources << /Font << /F1 3 0 R >> >> /Contents ${firstPage + 2 * i + 1} 0 R >>`,
        `<< /Length ${content.length} >>\nstream\n${content}\nendstream`,
      ];
    }),
  ];
  const key = `<${'5a'.repeat(32)}>`;
  if (locked) objects.push(`<< /Filter /Standard /V 1 /R 2 /P -4 /O ${key} /U ${key} >>`);

  let file = '%PDF-1.4\n';
  const places = objects.map((object, i) => {
    const at = file.length;
    file += `${i + 1} 0 obj\n${object}\nendobj\n`;
    return `${String(at).padStart(10, '0')} 00000 n \n`;
  });
  const trailer = `/Size ${objects.length + 1} /Root 1 0 R /ID [${key} ${key}]${locked ? ` /Encrypt ${objects.length} 0 R` : ''}`;
  const table = `xref\n0 ${objects.length + 1}\n0000000000 65535 f \n${places.join('')}`;
  return new TextEncoder().encode(
    `${file}${table}trailer\n<< ${trailer} >>\nstartxref\n${file.length}\n%%EOF\n`,
  );
}
