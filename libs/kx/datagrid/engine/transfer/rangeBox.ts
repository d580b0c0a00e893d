import type { CellRange } from '../cellRanges.ts';
import type { GridHost } from '../host.ts';

/** Outline around a range of cells, which scrolls with them. */
export class RangeBox {
  readonly #element = document.createElement('div');

  constructor(
    private readonly host: GridHost,
    /** Purpose of the outline, for the style sheet. */
    purpose: 'taken' | 'filled' | 'slot' | 'selected',
  ) {
    this.#element.className = 'kx-datagrid-range';
    this.#element.dataset.range = purpose;
  }

  /** Outlines the drawn part of a range. Without one, removes the outline. */
  show(range: CellRange | undefined): void {
    const { windows } = this.host;
    const { row: rows, column: columns } = windows;
    const from = range && {
      row: Math.max(range.start.row, rows.first),
      column: Math.max(range.start.column, columns.first),
    };
    const end = range && {
      row: Math.min(range.end.row + 1, rows.end),
      column: Math.min(range.end.column + 1, columns.end),
    };
    if (!from || !end || from.row >= end.row || from.column >= end.column) {
      this.#element.remove();
      return;
    }
    const [top, start] = [rows.positionOf(from.row), columns.positionOf(from.column)];
    this.put(top, start, rows.positionOf(end.row) - top, columns.positionOf(end.column) - start);
  }

  /** Positions the outline, in pixels from the start of the data. */
  put(top: number, start: number, height: number, width: number): void {
    const { frame, parts } = this.host;
    const { origin } = parts.blocks;
    const { style } = this.#element;
    style.insetBlockStart = `${top - origin.row}px`;
    style.insetInlineStart = `${start - origin.column}px`;
    style.blockSize = `${height}px`;
    style.inlineSize = `${width}px`;
    if (this.#element.parentElement !== frame.cells.layer) frame.cells.layer.append(this.#element);
  }

  hide(): void {
    this.#element.remove();
  }
}
