/*
 * Checks readPdf, layoutPage and parseRoadbook together on PDF files that writePdf makes in
 * memory, so no sample files are needed. The first tests send one generated brevet through a
 * roadbook writer and back through the parser, then compare it with the brevet's own controls. The
 * later ones give small hand-placed texts to the reader or straight to the layout, where expected
 * blanks can be counted by hand.
 */
import { expect, test } from 'vitest';
import { generateBrevet } from '../../virtual/generator/brevet.ts';
import { cardRoadbook, roadbookText, tableRoadbook } from '../../virtual/generator/roadbook.ts';
import { writePdf } from '../../virtual/generator/writePdf.ts';
import { parseRoadbook } from '../engine/roadbook.ts';
import { layoutPage, type PdfTextItem } from './pdfLayout.ts';
import { readPdf } from './readPdf.ts';

const brevet = generateBrevet(1200);
const controls = brevet.controls.map(({ town, km, opens, closes }, i) => ({
  label: `C${i + 1}`,
  name: town,
  km,
  open: opens,
  close: closes,
}));

test.each([
  ['a crowded table', tableRoadbook, 1, 'Arrivée'],
  ['cards on several pages', cardRoadbook, 4, 'C14'],
])('the controls of a roadbook with %s are read', async (_, roadbook, pages, finish) => {
  // A failed read comes back as a value, because readPdf never rejects, so its reason is thrown
  // here to show up in the test's output.
  const result = await readPdf(roadbook(brevet));
  if (!result.ok) throw new Error(result.error);
  expect(result.pages).toBe(pages);
  const read = parseRoadbook(result.text).map((control) => ({
    ...control,
    name: control.name.toLowerCase(),
  }));
  // Names are compared in lower case on both sides, so capitals in the roadbook don't matter. The
  // last control takes its label from the table above, since the crowded table calls it "Arrivée"
  // and not by number.
  expect(read).toEqual(
    controls.map((control, i) => ({
      ...control,
      label: i === controls.length - 1 ? finish : control.label,
      name: control.name.toLowerCase(),
    })),
  );
});

test('the controls of a roadbook as plain text are read, including the start', () => {
  expect(parseRoadbook(roadbookText(brevet)).map(({ km }) => km)).toEqual([
    0,
    ...controls.map(({ km }) => km),
  ]);
});

// The "12:30" matters: readPdf looks for invisible texts only on pages where some text resembles a
// time. With both pieces unseen, none is dropped. With one visible, the unseen time goes.
test('invisible text only counts if there is no other, as behind a scanned picture', async () => {
  const row = [
    { text: 'C1 - Redon', x: 10, y: 10, isUnseen: true },
    { text: '12:30', x: 200, y: 10, isUnseen: true },
  ];
  expect(await readPdf(writePdf([row]))).toMatchObject({
    text: expect.stringMatching(/^C1 - Redon +12:30$/),
  });
  const seen = { text: 'C1 - Redon', x: 10, y: 10 };
  expect(await readPdf(writePdf([[seen, row[1]!]]))).toMatchObject({ text: 'C1 - Redon' });
});

test('a locked file asks for its password, a scanned one has no text, and a GPX file fails', async () => {
  const page = [{ text: 'C1', x: 10, y: 10 }];
  expect(await readPdf(writePdf([page], { locked: true }))).toEqual({ ok: false, error: 'password' });
  // Two empty pages give two empty strings, so only the page break between them remains.
  expect(await readPdf(writePdf([[], []]))).toEqual({ ok: true, pages: 2, text: '\n\f\n' });
  expect(await readPdf(new TextEncoder().encode('<gpx/>'))).toMatchObject({ ok: false });
});

/** A piece of text with characters that are 5 points wide, unless `changes` says otherwise. */
const item = (str: string, x: number, y: number, changes: Partial<PdfTextItem> = {}): PdfTextItem => ({
  str,
  transform: [10, 0, 0, 10, x, y],
  width: str.length * 5,
  ...changes,
});

// Characters are 5 wide here. For "ab" at 0 and "cd" at 30, the gap is (30 - 10) / 5 = 4
// characters, above 1.5, so "cd" starts in column 30 / 5 = 6. A gap of 5 / 5 = 1 gives one blank,
// and 0.5 / 5 = 0.1 gives none. Heights of 104.9 and 100 share a line because 4.9 is within half
// the height of 10.
test.each<[string, PdfTextItem[], string]>([
  ['a wide gap becomes as many blanks', [item('ab', 0, 0), item('cd', 30, 0)], 'ab    cd'],
  [
    'columns are aligned',
    [item('ab', 0, 10), item('x', 30, 10), item('abcd', 0, 0), item('y', 30, 0)],
    'ab    x\nabcd  y',
  ],
  ['a gap of one character becomes a blank', [item('ab', 0, 0), item('cd', 15, 0)], 'ab cd'],
  ['touching pieces belong together', [item('ab', 0, 0), item('cd', 10.5, 0)], 'abcd'],
  ['a blank piece doesn’t hide a gap', [item('ab', 0, 0), item('   ', 10, 0), item('cd', 30, 0)], 'ab    cd'],
  [
    'cells of one row may be at different heights',
    [item('b', 50, 104.9), item('a', 0, 100), item('c', 0, 90)],
    'a         b\nc',
  ],
  ['a piece may have no position', [item('x', 0, 0, { transform: undefined, width: undefined })], 'x'],
])('%s', (_, items, text) => expect(layoutPage(items)).toBe(text));
