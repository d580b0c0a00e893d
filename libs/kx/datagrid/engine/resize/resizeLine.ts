/*
 * Marks the dragged edge with one element that is reused between drags. Showing it places it
 * relative to the grid's root, from the current box of the resized header, and attaches it if
 * needed; hiding only detaches it.
 */
import { getReadingDirection } from '../../../kernel/dom/readingDirection.ts';
import type { GridHost } from '../host.ts';
import { growsTowardsStart, type Sizable } from './edges.ts';

/** Shows the edge that the user is dragging, across the whole grid. */
export class ResizeLine {
  readonly #line = document.createElement('div');

  constructor(private readonly host: GridHost) {
    this.#line.className = 'kx-datagrid-resize-line';
  }

  /** Call this again when the edge has moved. */
  show({ axis, dimension, header }: Sizable): void {
    const { root } = this.host;
    const headerBox = header.element.getBoundingClientRect();
    const gridBox = root.getBoundingClientRect();
    const isStartEdge = growsTowardsStart(axis, dimension);
    const { style } = this.#line;
    this.#line.dataset.resize = dimension;
    if (dimension === 'width') {
      // The start edge is on the left unless the text runs right to left. A left edge at 120 in a
      // grid at 20 gives 100px.
      const isLeft = isStartEdge !== (getReadingDirection() === 'rtl');
      style.left = `${(isLeft ? headerBox.left : headerBox.right) - gridBox.left}px`;
      // Clears what an earlier drag of a height left behind.
      style.top = '';
    } else {
      style.top = `${(isStartEdge ? headerBox.top : headerBox.bottom) - gridBox.top}px`;
      style.left = '';
    }
    if (!this.#line.isConnected) root.append(this.#line);
  }

  hide(): void {
    this.#line.remove();
  }
}
