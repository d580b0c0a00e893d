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
    const edges = header.element.getBoundingClientRect();
    const around = root.getBoundingClientRect();
    const isBack = growsTowardsStart(axis, dimension);
    const { style } = this.#line;
    this.#line.dataset.resize = dimension;
    if (dimension === 'width') {
      const isLeft = isBack !== (getReadingDirection() === 'rtl');
      style.left = `${(isLeft ? edges.left : edges.right) - around.left}px`;
      style.top = '';
    } else {
      style.top = `${(isBack ? edges.top : edges.bottom) - around.top}px`;
      style.left = '';
    }
    if (!this.#line.isConnected) root.append(this.#line);
  }

  hide(): void {
    this.#line.remove();
  }
}
