import { type HandleEnd, TouchHandles } from '../../../collections/common/touchHandles.ts';
import type { GridPlace } from '../../../providers/gridContract.ts';
import type { CellRange } from '../cellRanges.ts';
import type { GridHost } from '../host.ts';
import { cellNear, viewOfCells } from '../scrolling/seenCells.ts';

/** In pixels: what a finger hits, and the dot that shows it. */
const [target, dot] = [44, 16];

const names = {
  start: 'accessibleSelectionAffordanceTop',
  end: 'accessibleSelectionAffordanceBottom',
} as const satisfies Record<HandleEnd, string>;

/** Corners of the selection that fingers can drag. */
export class CornerHandles {
  readonly #handles: TouchHandles;
  #range: CellRange | undefined;
  #isTouched = false;

  constructor(
    private readonly host: GridHost,
    /** Selects from the corner that stays to a cell. */
    private readonly stretch: (anchor: GridPlace<number>, to: GridPlace<number>, event: Event) => void,
  ) {
    this.#handles = new TouchHandles({
      view: viewOfCells(host),
      begin: (corner) => this.#begin(corner),
      end: () => this.#place(),
    });
    for (const corner of ['start', 'end'] as const) {
      this.#handles[corner].area.classList.add('kx-datagrid-touch-handle');
    }
  }

  attach(ended: AbortSignal): void {
    const { databody } = this.host.frame;
    const learn = ({ pointerType }: PointerEvent) => {
      this.#isTouched = pointerType === 'touch';
    };
    databody.addEventListener('pointerdown', learn, { signal: ended, capture: true });
    databody.addEventListener('scroll', () => this.#place(), { signal: ended, passive: true });
  }

  stop(): void {
    this.#handles.stop();
  }

  /** Without a range, they go. */
  show(range: CellRange | undefined): void {
    this.#range = this.#isTouched ? range : undefined;
    this.#place();
  }

  #place(): void {
    const range = this.#range;
    const { frame, translate } = this.host;
    for (const corner of ['start', 'end'] as const) {
      const { area, dot: inner } = this.#handles[corner];
      const place = range && this.#placeOf(range, corner);
      if (!place) {
        if (!this.#handles.isHeld) area.remove();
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

  /** Undefined while the corner is out of sight, and where everything is selected. */
  #placeOf(range: CellRange, corner: HandleEnd) {
    const { windows, parts } = this.host;
    const { viewport, blocks } = parts;
    const isEndless = (axis: 'row' | 'column') => range.end[axis] === Number.POSITIVE_INFINITY;
    if (isEndless('row') && isEndless('column')) return undefined;
    const find = (axis: 'row' | 'column') => {
      const window = windows[axis];
      const index = range[corner][axis];
      if (!isEndless(axis) && !window.has(index)) return undefined;
      // Whole rows and columns are held in the middle of what is seen.
      const middle = axis === 'row' ? viewport.top + viewport.height / 2 : viewport.left + viewport.width / 2;
      const at = isEndless(axis) ? middle : window.placeOf(corner === 'start' ? index : index + 1);
      // Nothing shows beyond the first and the last cell.
      const within = (place: number, size: number) => Math.max(0, Math.min(place - size / 2, window.endPixel - size));
      const box = within(at, target);
      return { box: box - blocks.origin[axis], dot: within(at, dot) - box };
    };
    const [row, column] = [find('row'), find('column')];
    return row && column && { row, column };
  }

  #begin(corner: HandleEnd): ((event: PointerEvent) => void) | undefined {
    const range = this.#range;
    if (!range) return undefined;
    const anchor = corner === 'start' ? range.end : range.start;
    return (event) => {
      const cell = cellNear(this.host, event);
      if (cell) this.stretch(anchor, { row: cell.row, column: cell.column }, event);
    };
  }
}
