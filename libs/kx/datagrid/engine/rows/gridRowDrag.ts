import { equals } from '../../../kernel/keyUtils.ts';
import { EdgeScroll } from '../../../widget/gestures/edgeScroll.ts';
import { followPointer } from '../../../widget/gestures/followPointer.ts';
import type { GridHost } from '../host.ts';
import { viewOfCells } from '../scrolling/visibleCells.ts';
import { RangeBox } from '../transfer/rangeBox.ts';
import { endOf, indexAxisOf } from '../types.ts';
import { findRowSlot, findShift, type RowSlot } from './rowSlot.ts';

/** Distance that the pointer has to move before a press becomes a drag, in pixels. */
const threshold = 5;

const draggedClass = 'kx-datagrid-drag';

interface DraggedRow {
  readonly key: unknown;
  index: number;
  /** True if the row was removed. It may be inserted again at its new position. */
  isRemoved?: boolean;
}

/** Lets the user drag a row. The other rows make room for it, but the data doesn't change before the drop. */
export class RowDrag {
  readonly #slotOutline: RangeBox;
  /** Cancels the drag in progress. */
  #cancelDrag: (() => void) | undefined;
  #updateDrag: (() => void) | undefined;
  #row: DraggedRow | undefined;

  constructor(
    private readonly host: GridHost,
    private readonly drop: (key: unknown, slot: RowSlot) => void,
  ) {
    this.#slotOutline = new RangeBox(host, 'slot');
  }

  start(event: PointerEvent, row: DraggedRow): void {
    if (this.#cancelDrag) return;
    const { host } = this;
    const { viewport } = host.parts;
    const { row: rows } = host.windows;
    const positionInRow = event.clientY + viewport.top - rows.positionOf(row.index);
    let slot: RowSlot | undefined;
    let lastEvent = event;
    const updateDrag = () => {
      const distance = lastEvent.clientY + viewport.top - rows.positionOf(row.index) - positionInRow;
      const end = rows.isAtEnd || rows.count < 0 ? rows.end : rows.count;
      slot = findRowSlot(rows, row.index, distance, end - 1);
      this.#moveRows(row.index, distance, slot);
    };
    const edges = new EdgeScroll(viewOfCells(host, 'row'), updateDrag);
    const move = (next: PointerEvent) => {
      lastEvent = next;
      if (!slot && Math.abs(next.clientY - event.clientY) < threshold) return;
      this.#updateDrag = updateDrag;
      updateDrag();
      edges.move(next);
    };
    const end = (up?: PointerEvent) => {
      edges.stop();
      this.#cancelDrag = undefined;
      this.#updateDrag = undefined;
      this.#row = undefined;
      this.#resetRows();
      if (up && slot && slot.index !== row.index) this.drop(row.key, slot);
    };
    this.#row = row;
    this.#cancelDrag = followPointer(event, { move, end, canEscape: () => slot !== undefined });
  }

  /** Called when rows were redrawn, for example when the grid scrolls during a drag. */
  placed(): void {
    if (this.#row?.isRemoved) this.stop();
    else this.#updateDrag?.();
  }

  /** Called when rows were inserted or, if `by` is negative, removed. `key` identifies a single inserted row. */
  shift(at: number, by: number, key?: unknown): void {
    const row = this.#row;
    if (!row) return;
    if (row.isRemoved && by > 0 && key !== undefined && equals(key, row.key)) {
      row.isRemoved = false;
      row.index = at;
    } else if (row.index >= at) {
      row.isRemoved ||= by < 0 && row.index < at - by;
      row.index = Math.max(at, row.index + by);
    }
  }

  stop(): void {
    this.#cancelDrag?.();
  }

  #moveRows(row: number, distance: number, slot: RowSlot): void {
    const { windows, frame } = this.host;
    const size = windows.row.sizeOf(row);
    frame.databody.toggleAttribute('data-moving', true);
    for (const [element, index] of this.#elements) {
      const isDragged = index === row;
      element.classList.toggle(draggedClass, isDragged);
      element.style.translate = `0 ${isDragged ? distance : findShift(index, row, slot, size)}px`;
    }
    const { startPixel, endPixel } = windows.column;
    this.#slotOutline.put(slot.position, startPixel, size, endPixel - startPixel);
  }

  #resetRows(): void {
    this.#slotOutline.hide();
    this.host.frame.databody.removeAttribute('data-moving');
    for (const [element] of this.#elements) {
      element.classList.remove(draggedClass);
      element.style.translate = '';
    }
  }

  get #elements(): readonly (readonly [element: HTMLElement, row: number])[] {
    const { cells, headers } = this.host;
    const innermost = [headers.of('row'), headers.of(endOf.row)].flatMap((all) =>
      all.filter(({ axis, level, depth }) => indexAxisOf(axis) === 'row' && level + depth >= headers.levelCount(axis)),
    );
    return [
      ...[...cells.all()].map(({ element, row }) => [element, row] as const),
      ...innermost.map(({ element, index }) => [element, index] as const),
    ];
  }
}
