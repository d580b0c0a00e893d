import type { TableHost } from '../host.ts';
import type { TableRow } from '../rows.ts';
import { findWidestRows } from './widestRows.ts';

/** Up to this number of rows, laying out all of them is faster than selecting some. */
const maxRowsToLayOut = 50;

/** Returns undefined for a row that contains more than text. */
function textsIn({ frame }: TableHost, row: TableRow): readonly string[] | undefined {
  const cells = frame.cellsOf(row);
  const isPlain = cells.every((cell) => !cell.firstElementChild && cell.colSpan === 1);
  return isPlain ? cells.map(({ textContent }) => textContent) : undefined;
}

/**
 * Returns rows that need no more width than others. The browser doesn't have to lay them out to measure the columns.
 * Canvases ignore some styles, but these hardly affect the choice.
 */
export function findSpareRows(host: TableHost): readonly HTMLElement[] {
  const { rows, frame } = host;
  const measure = document.createElement('canvas').getContext('2d');
  if (rows.length <= maxRowsToLayOut || !measure) return [];
  const textRows = rows.all.flatMap((row) => {
    const texts = textsIn(host, row);
    const { element } = row;
    return texts && !element.hidden && !element.contains(document.activeElement) ? [{ row, texts }] : [];
  });
  const [first] = textRows;
  if (!first) return [];
  const fonts = frame.cellsOf(first.row).map((cell) => getComputedStyle(cell).font);
  let font = '';
  const widest = findWidestRows(
    textRows.map(({ texts }) => texts),
    (text, column) => {
      // Setting the font is slow, even to the same value.
      if (fonts[column] !== font) {
        font = fonts[column] ?? '';
        measure.font = font;
      }
      return measure.measureText(text).width;
    },
  );
  return textRows.flatMap(({ row }, index) => (widest.has(index) ? [] : [row.element]));
}
