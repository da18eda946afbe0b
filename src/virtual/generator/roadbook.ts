import type { Brevet, BrevetControl } from './brevet.ts';
import { type PlacedText, writePdf } from './writePdf.ts';

/** The control table of a brevet, in the forms that organisers hand out. */

const comma = (km: number) => String(km).replace('.', ',');
const afterH = (clock: string) => clock.replace(':', 'h');

/** One line for each control, starting with the start. */
export const roadbookText = ({ name, controls }: Brevet): string =>
  [
    name,
    '',
    'C0 - RENNES   0   6:00   7:00',
    ...controls.map(
      ({ town, km, opens, closes }, i) =>
        `C${i + 1} - ${town.toUpperCase()}   ${comma(km)}   ${opens}   ${closes}`,
    ),
    '',
    'Bonne route !',
  ].join('\n');

const TOP = 780;

/**
 * A crowded table on one page, as organisers like it. Its cells are slightly above or below each other, and last year's
 * closing times are hidden behind it.
 */
export function tableRoadbook({ name, controls }: Brevet): Uint8Array {
  const row = (y: number, cells: readonly string[]): PlacedText[] =>
    [50, 180, 225, 270, 310, 360, 410, 460]
      .map((x, i) => ({ text: cells[i]!, x, y: y + (i % 2) * 1.5, size: 8, isUnseen: i === 6 }))
      .filter(({ text }) => text);
  return writePdf([
    [
      { text: name, x: 50, y: TOP + 30, size: 16 },
      ...row(TOP, ['Contrôle', 'Partiel', 'Total', 'D+', 'Ouverture', 'Fermeture', '', 'Services']),
      ...controls.flatMap(({ town, km, opens, closes }, i) => {
        const isFinish = i === controls.length - 1;
        const stage = Math.round((km - (controls[i - 1]?.km ?? 0)) * 10) / 10;
        return row(TOP - 22 * (i + 1), [
          `${isFinish ? 'Arrivée' : `C${i + 1}`} - ${town.toUpperCase()}`,
          comma(stage),
          comma(km),
          `${Math.round(km * 9)} m`,
          afterH(opens),
          afterH(closes),
          afterH(controls[(i + 1) % controls.length]!.closes),
          i % 2 ? 'Boulangerie 7h-19h30' : '2 cafés, D 112',
        ]);
      }),
    ],
  ]);
}

const CARDS_ON_PAGE = 5;

/** A card for each control, over several pages. Long names continue on the next line, next to the figures. */
export function cardRoadbook({ name, controls }: Brevet): Uint8Array {
  const card = ({ town, km, opens, closes }: BrevetControl, number: number): PlacedText[] => {
    const y = TOP - 130 * ((number - 1) % CARDS_ON_PAGE);
    const cut = town.length > 10 ? town.indexOf('-') + 1 : 0;
    const [first, second] = cut ? [town.slice(0, cut), town.slice(cut)] : [town, ''];
    const figuresY = second ? y - 14 : y;
    return [
      { text: `Contrôle ${number} –`, x: 50, y },
      { text: first, x: 110, y },
      ...(second ? [{ text: second, x: 110, y: figuresY }] : []),
      { text: comma(km), x: 240, y: figuresY },
      { text: `${afterH(opens)} ${afterH(closes)}`, x: 300, y: figuresY },
      { text: 'Tampon et signature', x: 50, y: y - 60, size: 8 },
    ];
  };
  const pages: PlacedText[][] = [[{ text: name, x: 50, y: 400, size: 24 }]];
  for (let first = 0; first < controls.length; first += CARDS_ON_PAGE) {
    pages.push(
      controls.slice(first, first + CARDS_ON_PAGE).flatMap((control, i) => card(control, first + i + 1)),
    );
  }
  return writePdf(pages);
}
