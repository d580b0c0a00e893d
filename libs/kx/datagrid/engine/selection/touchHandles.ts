import type { GridPlace } from '../../../providers/older/gridContract.ts';
import { followPointer } from '../../../widget/gestures/followPointer.ts';
import type { CellRange } from '../cellRanges.ts';
import { EdgeScroll } from '../edgeScroll.ts';
import type { GridHost } from '../host.ts';
import { cellNear } from '../seenCells.ts';

type Corner = 'start' | 'end';

/** In pixels: what a finger hits, and the dot that shows it. */
const [target, dot] = [44, 16];

const names = {
  start: 'accessibleSelectionAffordanceTop',
  end: 'accessibleSelectionAffordanceBottom',
} as const satisfies Record<Corner, string>;

function make(): HTMLElement {
  const element = document.createElement('div');
  element.className = 'kx-datagrid-touch-handle';
  const inner = document.createElement('div');
  inner.role = 'button';
  element.append(inner);
  return element;
}

/** Corners of the selection that fingers can drag, since a finger on the cells themselves scrolls. */
export class TouchHandles {
  readonly #elements: Readonly<Record<Corner, HTMLElement>> = { start: make(), end: make() };
  #range: CellRange | undefined;
  #isTouched = false;
  /** Ends what is under way. */
  #end: (() => void) | undefined;

  constructor(
    private readonly host: GridHost,
    /** Selects from the corner that stays to a cell. */
    private readonly stretch: (anchor: GridPlace<number>, to: GridPlace<number>, event: Event) => void,
  ) {}

  attach(ended: AbortSignal): void {
    const { databody } = this.host.frame;
    const learn = ({ pointerType }: PointerEvent) => {
      this.#isTouched = pointerType === 'touch';
    };
    databody.addEventListener('pointerdown', learn, { signal: ended, capture: true });
    databody.addEventListener('scroll', () => this.#place(), { signal: ended, passive: true });
    for (const corner of ['start', 'end'] as const) {
      this.#elements[corner].addEventListener('pointerdown', (event) => this.#press(corner, event), { signal: ended });
    }
  }

  stop(): void {
    this.#end?.();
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
      const element = this.#elements[corner];
      const place = range && this.#placeOf(range, corner);
      if (!place) {
        // The finger that holds it would lose the grid.
        if (!this.#end) element.remove();
        continue;
      }
      const [inner] = element.children;
      if (!(inner instanceof HTMLElement)) continue;
      inner.ariaLabel = translate(names[corner]);
      element.style.insetBlockStart = `${place.row.box}px`;
      element.style.insetInlineStart = `${place.column.box}px`;
      inner.style.insetBlockStart = `${place.row.dot}px`;
      inner.style.insetInlineStart = `${place.column.dot}px`;
      if (element.parentElement !== frame.cells.layer) frame.cells.layer.append(element);
    }
  }

  /** Undefined while the corner is out of sight, and where everything is selected. */
  #placeOf(range: CellRange, corner: Corner) {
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

  #press(corner: Corner, event: PointerEvent): void {
    const range = this.#range;
    if (!range || this.#end) return;
    // Cells below must not take the press for their own.
    event.stopPropagation();
    const anchor = corner === 'start' ? range.end : range.start;
    const { host } = this;
    let last = event;
    const follow = () => {
      const cell = cellNear(host, last);
      if (cell) this.stretch(anchor, { row: cell.row, column: cell.column }, last);
    };
    const edges = new EdgeScroll(host, 'both', follow);
    const { databody } = host.frame;
    databody.dataset.stretching = '';
    const end = () => {
      edges.stop();
      delete databody.dataset.stretching;
      this.#end = undefined;
      this.#place();
    };
    const move = (next: PointerEvent) => {
      last = next;
      follow();
      edges.move(next);
    };
    this.#end = followPointer(event, { move, end });
  }
}
