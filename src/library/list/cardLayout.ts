import type { ScaledSize } from 'react-native';
import { type ListActivity, metricRaw } from '../store/metrics.ts';
import type { ViewMode } from './listPreferences.ts';

/** Heights in points. With them, the list knows the position of each card before it draws the card. */
export const CARD = {
  gap: 12,
  border: 1,
  padding: 12,
  head: 42,
  thumbnail: 72,
  inset: 6,
  cellsGap: 10,
  cell: 36,
  cellGap: 6,
};

const MIN_CARD_WIDTH = 380;
/** Four fit on a small phone. */
const MIN_CELL_WIDTH = 77;

export interface CardLayout {
  mode: ViewMode;
  columns: readonly string[];
  /** Cards side by side. */
  across: number;
  cardWidth: number;
  /** Heights of the parts with text, which grow with the font. */
  head: number;
  cell: number;
  /** Metrics side by side on a card. */
  cellsAcross: number;
}

export function layOutCards(
  { width, fontScale }: Pick<ScaledSize, 'width' | 'fontScale'>,
  mode: ViewMode,
  columns: readonly string[],
): CardLayout {
  const across = Math.max(1, Math.floor((width - CARD.gap) / (MIN_CARD_WIDTH * fontScale + CARD.gap)));
  const cardWidth = (width - CARD.gap * (across + 1)) / across;
  const inner = cardWidth - 2 * (CARD.padding + CARD.border);
  const roomForCells = Math.max(2, Math.floor(inner / (MIN_CELL_WIDTH * fontScale)));
  return {
    mode,
    columns,
    across,
    cardWidth,
    head: Math.round(CARD.head * fontScale),
    cell: Math.round(CARD.cell * fontScale),
    cellsAcross: Math.min(roomForCells, Math.max(4, columns.length)),
  };
}

export const showsThumbnail = (item: ListActivity, mode: ViewMode): boolean =>
  mode === 'map' && item.gpx_path !== '';

export function cardHeight(item: ListActivity, layout: CardLayout): number {
  const { mode, columns, cellsAcross, head, cell } = layout;
  let cells = 0;
  for (const key of columns) if (key === 'duration' || metricRaw(item.metrics, key) > 0) cells++;
  const lines = Math.ceil(cells / cellsAcross);
  const cellsHeight = lines && CARD.cellsGap + lines * cell + (lines - 1) * CARD.cellGap;
  const thumbnail = showsThumbnail(item, mode) ? CARD.inset + CARD.thumbnail : 0;
  return 2 * (CARD.border + CARD.padding) + thumbnail + head + cellsHeight;
}

export interface RowPlace {
  length: number;
  offset: number;
}

/** The position of each row of cards. A row is as high as its highest card. */
export function placeRows(items: readonly ListActivity[], layout: CardLayout): RowPlace[] {
  const places: RowPlace[] = [];
  let offset = 0;
  for (let at = 0; at < items.length; at += layout.across) {
    let height = 0;
    for (const item of items.slice(at, at + layout.across)) {
      height = Math.max(height, cardHeight(item, layout));
    }
    places.push({ length: height + CARD.gap, offset });
    offset += height + CARD.gap;
  }
  return places;
}
