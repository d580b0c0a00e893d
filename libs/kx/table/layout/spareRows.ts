import type { TableHost } from '../host.ts';
import type { TableRow } from '../rows.ts';
import { findWidestRows } from './widestRows.ts';

/** So few are laid out faster than chosen from. */
const few = 50;

/** Undefined for a row with anything but text. */
function textsIn({ frame }: TableHost, row: TableRow): readonly string[] | undefined {
  const cells = frame.cellsOf(row);
  const isPlain = cells.every((cell) => !cell.firstElementChild && cell.colSpan === 1);
  return isPlain ? cells.map(({ textContent }) => textContent) : undefined;
}

/**
 * Returns rows that need no more room than others do, so that the browser need not lay them out to find out what the columns need.
 * Canvases know nothing of some styles, but the choice hardly depends on these.
 */
export function findSpareRows(host: TableHost): readonly HTMLElement[] {
  const { rows, frame } = host;
  const measure = document.createElement('canvas').getContext('2d');
  if (rows.length <= few || !measure) return [];
  const plain = rows.all.flatMap((row) => {
    const texts = textsIn(host, row);
    const { element } = row;
    return texts && !element.hidden && !element.contains(document.activeElement) ? [{ row, texts }] : [];
  });
  const [first] = plain;
  if (!first) return [];
  const fonts = frame.cellsOf(first.row).map((cell) => getComputedStyle(cell).font);
  let font = '';
  const widest = findWidestRows(
    plain.map(({ texts }) => texts),
    (text, column) => {
      // Even the same one would be parsed again.
      if (fonts[column] !== font) {
        font = fonts[column] ?? '';
        measure.font = font;
      }
      return measure.measureText(text).width;
    },
  );
  return plain.flatMap(({ row }, index) => (widest.has(index) ? [] : [row.element]));
}
