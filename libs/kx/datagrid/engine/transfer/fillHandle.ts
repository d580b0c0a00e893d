import type { GridAxis } from '../../../providers/gridContract.ts';
import { EdgeScroll } from '../../../widget/gestures/edgeScroll.ts';
import { followPointer } from '../../../widget/gestures/followPointer.ts';
import { type CellRange, shiftRange } from '../cellRanges.ts';
import type { GridHost } from '../host.ts';
import { cellNear, viewOfCells } from '../scrolling/visibleCells.ts';
import { findFillRange } from './fillRange.ts';
import { RangeBox } from './rangeBox.ts';

/**
 * Handle at the corner of the selection, by which mouse users fill the cells beside it. Touch and keyboard users have a
 * command for that.
 */
export class FillHandle {
  readonly #element = document.createElement('div');
  readonly #outline: RangeBox;
  #source: CellRange | undefined;
  #target: CellRange | undefined;
  /** Cancels the drag in progress. */
  #cancelDrag: (() => void) | undefined;

  constructor(
    private readonly host: GridHost,
    private readonly fill: (source: CellRange, target: CellRange, event: Event) => void,
  ) {
    this.#outline = new RangeBox(host, 'filled');
    this.#element.className = 'kx-datagrid-fill-handle';
    // The cells behind the handle must not handle the press.
    this.#element.addEventListener('mousedown', (event) => event.preventDefault());
    this.#element.addEventListener('pointerdown', (event) => this.#start(event));
  }

  /** Shows the handle at the corner of a range. Without one, removes it. */
  show(range: CellRange | undefined): void {
    const { cells, frame, windows, parts } = this.host;
    if (this.#cancelDrag) this.#outline.show(this.#target);
    const cell = range && cells.at(range.end.row, range.end.column);
    if (!cell) {
      this.#element.remove();
      return;
    }
    const { origin } = parts.blocks;
    const { style } = this.#element;
    style.insetBlockStart = `${windows.row.positionOf(range.end.row + 1) - origin.row}px`;
    style.insetInlineStart = `${windows.column.positionOf(range.end.column + 1) - origin.column}px`;
    if (this.#element.parentElement !== frame.cells.layer) frame.cells.layer.append(this.#element);
  }

  /** Called when rows or columns were inserted or, if `by` is negative, removed. */
  shift(axis: GridAxis, at: number, by: number): void {
    if (!this.#cancelDrag) return;
    this.#source = this.#source && shiftRange(this.#source, axis, at, by);
    this.#target = this.#target && shiftRange(this.#target, axis, at, by);
    if (!this.#source) this.stop();
  }

  stop(): void {
    this.#cancelDrag?.();
  }

  #start(event: PointerEvent): void {
    const { host } = this;
    const [source] = host.parts.selection.ranges;
    if (event.button !== 0 || !source || this.#cancelDrag) return;
    event.stopPropagation();
    this.#source = source;
    const edges = new EdgeScroll(viewOfCells(host), (last) => this.#updateTarget(last));
    host.frame.databody.classList.add('kx-datagrid-filling');
    const move = (next: PointerEvent) => {
      this.#updateTarget(next);
      edges.move(next);
    };
    const end = (up?: PointerEvent) => {
      const [from, target] = [this.#source, this.#target];
      edges.stop();
      this.#cancelDrag = undefined;
      this.#target = undefined;
      this.#outline.hide();
      host.frame.databody.classList.remove('kx-datagrid-filling');
      if (up && from && target) this.fill(from, target, up);
    };
    this.#cancelDrag = followPointer(event, { move, end, canEscape: () => true });
  }

  #updateTarget(event: PointerEvent): void {
    const cell = cellNear(this.host, event);
    const source = this.#source;
    if (!cell || !source) return;
    // Includes the whole of a merged cell.
    const { row, column, rowExtent, columnExtent } = cell;
    this.#target = findFillRange(source, {
      row: row < source.start.row ? row : row + rowExtent - 1,
      column: column < source.start.column ? column : column + columnExtent - 1,
    });
    this.#outline.show(this.#target);
  }
}
