import { type HandleEnd, TouchHandles } from '../../../collections/common/touchHandles.ts';
import type { GridAxis, GridPlace } from '../../../providers/gridContract.ts';
import { type CellRange, rangeBetween, shiftRange } from '../cellRanges.ts';
import type { GridHost } from '../host.ts';
import { cellNear, viewOfCells } from '../scrolling/visibleCells.ts';

/** Size of the touch target and of its visible dot, in pixels. */
const [targetSize, dotSize] = [44, 16];

const names = {
  start: 'accessibleSelectionAffordanceTop',
  end: 'accessibleSelectionAffordanceBottom',
} as const satisfies Record<HandleEnd, string>;

/** Touch handles at the corners of the selection. */
export class CornerHandles {
  readonly #handles: TouchHandles;
  #range: CellRange | undefined;
  /** The corner that stays where it is while the user drags the other one. */
  #anchor: GridPlace<number> | undefined;
  #isTouched = false;

  constructor(
    private readonly host: GridHost,
    /** Selects the cells from the fixed corner to another cell. */
    private readonly moveCorner: (anchor: GridPlace<number>, to: GridPlace<number>, event: Event) => void,
  ) {
    this.#handles = new TouchHandles({
      view: viewOfCells(host),
      begin: (corner) => this.#begin(corner),
      end: () => this.#placeHandles(),
    });
    for (const corner of ['start', 'end'] as const) {
      this.#handles[corner].area.classList.add('kx-datagrid-touch-handle');
    }
  }

  attach(ended: AbortSignal): void {
    const { databody } = this.host.frame;
    const noteInputType = ({ pointerType }: PointerEvent) => {
      this.#isTouched = pointerType === 'touch';
    };
    databody.addEventListener('pointerdown', noteInputType, { signal: ended, capture: true });
    databody.addEventListener('scroll', () => this.#placeHandles(), { signal: ended, passive: true });
  }

  /** Called when rows or columns were inserted or, if `by` is negative, removed. */
  shift(axis: GridAxis, at: number, by: number): void {
    const anchor = this.#anchor;
    this.#anchor = anchor && shiftRange(rangeBetween(anchor, anchor), axis, at, by)?.start;
  }

  stop(): void {
    this.#handles.stop();
  }

  /** Shows the handles of a range. Without one, removes them. */
  show(range: CellRange | undefined): void {
    this.#range = this.#isTouched ? range : undefined;
    this.#placeHandles();
  }

  #placeHandles(): void {
    const range = this.#range;
    const { frame, translate } = this.host;
    for (const corner of ['start', 'end'] as const) {
      const { area, dot: inner } = this.#handles[corner];
      const place = range && this.#placeOf(range, corner);
      if (!place) {
        if (!this.#handles.isDragging) area.remove();
        continue;
      }
      inner.ariaLabel = translate(names[corner]);
      area.style.insetBlockStart = `${place.row.box}px`;
      area.style.insetInlineStart = `${place.column.box}px`;
      inner.style.insetBlockStart = `${place.row.dot}px`;
      inner.style.insetInlineStart = `${place.column.dot}px`;
      if (area.parentElement !== frame.cells.layer) frame.cells.layer.append(area);
    }
  }

  /** Returns the position of a handle. Undefined if the corner isn't drawn, or if everything is selected. */
  #placeOf(range: CellRange, corner: HandleEnd) {
    const { windows, parts } = this.host;
    const { viewport, blocks } = parts;
    const isEndless = (axis: 'row' | 'column') => range.end[axis] === Number.POSITIVE_INFINITY;
    if (isEndless('row') && isEndless('column')) return undefined;
    const find = (axis: 'row' | 'column') => {
      const window = windows[axis];
      const index = range[corner][axis];
      if (!isEndless(axis) && !window.has(index)) return undefined;
      // Handles of whole rows and columns are in the middle of the visible area.
      const middle = axis === 'row' ? viewport.top + viewport.height / 2 : viewport.left + viewport.width / 2;
      const at = isEndless(axis) ? middle : window.positionOf(corner === 'start' ? index : index + 1);
      // Handles can't be seen beyond the first and the last cell.
      const within = (position: number, size: number) =>
        Math.max(0, Math.min(position - size / 2, window.endPixel - size));
      const box = within(at, targetSize);
      return { box: box - blocks.origin[axis], dot: within(at, dotSize) - box };
    };
    const [row, column] = [find('row'), find('column')];
    return row && column && { row, column };
  }

  #begin(corner: HandleEnd): ((event: PointerEvent) => void) | undefined {
    const range = this.#range;
    if (!range) return undefined;
    this.#anchor = corner === 'start' ? range.end : range.start;
    return (event) => {
      const cell = cellNear(this.host, event);
      if (cell && this.#anchor) this.moveCorner(this.#anchor, { row: cell.row, column: cell.column }, event);
    };
  }
}
