import { tableClass } from '../classes.ts';
import type { Cell } from '../frame.ts';
import type { TableHost } from '../host.ts';
import type { TableRow } from '../rows.ts';
import type { ColumnWidths } from './columnWidths.ts';

interface Frozen {
  /** -1 is the column of check boxes. */
  readonly column: number;
  readonly side: 'start' | 'end';
  readonly offset: number;
}

export interface ScrollState {
  readonly left: number;
  /** Distance that the table can still be scrolled, in pixels. */
  readonly remaining: number;
  /** Widths of the covered edges of an external scroller, in pixels. */
  readonly start: number;
  readonly end: number;
}

/**
 * Keeps frozen columns at the edges of the table while the others scroll under them, and marks the innermost frozen
 * ones.
 */
export class FrozenColumns {
  #frozen: readonly Frozen[] = [];
  readonly #edges: { start: number | undefined; end: number | undefined } = { start: undefined, end: undefined };

  constructor(
    private readonly host: TableHost,
    private readonly widths: ColumnWidths,
  ) {}

  /** Returns the width of the frozen columns on one side of a column. */
  coverBeside(column: number, side: 'start' | 'end'): number {
    return this.#frozen
      .filter((each) => each.side === side && (side === 'start' ? each.column < column : each.column > column))
      .reduce((sum, each) => sum + this.widths.of(each.column), 0);
  }

  place(scroll: ScrollState): void {
    const { columns, hasSelectorColumn, rows, theme } = this.host;
    if (theme.layout === 'legacy') return;
    const columnsAt = (edge: 'start' | 'end') =>
      columns.all.flatMap(({ frozenEdge }, index) => (frozenEdge === edge ? [index] : []));
    this.#frozen = [
      ...this.#stack([...(hasSelectorColumn ? [-1] : []), ...columnsAt('start')], 'start', scroll.start),
      ...this.#stack(columnsAt('end').reverse(), 'end', scroll.end),
    ];
    this.#mark(undefined, 'start');
    this.#mark(undefined, 'end');
    for (const frozen of this.#frozen) {
      for (const cell of this.#fixedCells(frozen.column)) place(cell, frozen);
    }
    this.prepare(rows.all);
    this.updateEdges(scroll);
  }

  /** Positions the frozen cells of new rows. */
  prepare(rows: readonly TableRow[]): void {
    const { frame } = this.host;
    const edges = Object.values(this.#edges);
    for (const frozen of this.#frozen) {
      for (const row of rows) {
        const cell = frame.cell(row, frozen.column);
        if (!cell) continue;
        place(cell, frozen);
        cell.classList.toggle(tableClass.frozenEdge, edges.includes(frozen.column));
      }
    }
  }

  /** Marks the innermost frozen columns while others are scrolled under them. */
  updateEdges({ left, remaining }: ScrollState): void {
    const { columns } = this.host;
    const visibleFrozen = (side: 'start' | 'end') =>
      this.#frozen.filter((each) => each.side === side && this.widths.of(each.column) > 0);
    // A frozen column starts to cover others when those before it are scrolled away.
    const scrolledWidthBefore = (column: number) =>
      columns.all
        .slice(0, Math.max(0, column))
        .reduce((sum, { frozenEdge }, index) => (frozenEdge === 'start' ? sum : sum + this.widths.of(index)), 0);
    const covering = visibleFrozen('start').filter(({ column }) => left > scrolledWidthBefore(column));
    this.#mark(covering.at(-1)?.column, 'start');
    this.#mark(remaining >= 1 ? visibleFrozen('end').at(-1)?.column : undefined, 'end');
  }

  #stack(indexes: readonly number[], side: 'start' | 'end', from: number): readonly Frozen[] {
    let offset = from;
    return indexes.map((column) => {
      const frozen = { column, side, offset };
      offset += this.widths.of(column);
      return frozen;
    });
  }

  #mark(column: number | undefined, side: 'start' | 'end'): void {
    const previous = this.#edges[side];
    if (previous === column) return;
    this.#edges[side] = column;
    for (const [index, isEdge] of [
      [previous, false],
      [column, true],
    ] as const) {
      if (index === undefined) continue;
      for (const cell of this.#cells(index)) cell.classList.toggle(tableClass.frozenEdge, isEdge);
    }
  }

  /** Returns the cells of a column outside the data rows. */
  #fixedCells(column: number): readonly Cell[] {
    const { frame, parts } = this.host;
    const { element } = parts.addRow;
    const cells = [frame.headerCell(column), frame.footerCell(column), element && frame.cell({ element }, column)];
    return cells.filter((cell) => cell !== undefined);
  }

  #cells(column: number): readonly Cell[] {
    const { frame, rows } = this.host;
    return [...this.#fixedCells(column), ...rows.all.flatMap((row) => frame.cell(row, column) ?? [])];
  }
}

function place({ style }: Cell, { side, offset }: Frozen): void {
  const name = side === 'start' ? 'insetInlineStart' : 'insetInlineEnd';
  // Cells directly at the edge, such as all check boxes, need no offset.
  const inset = offset === 0 ? '' : `${offset}px`;
  if (style[name] !== inset) style[name] = inset;
}
