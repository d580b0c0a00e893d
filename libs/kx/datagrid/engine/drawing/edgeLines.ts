import type { GridAxis } from '../../../providers/gridContract.ts';
import type { GridHost } from '../host.ts';
import { endOf } from '../types.ts';

const attributes = { row: 'data-edge-row', column: 'data-edge-column' } as const;

/**
 * Marks the last visible row and column if they touch the end headers or the edge of the grid, where their own line is
 * unnecessary.
 */
export class EdgeLines {
  readonly #marked: Record<GridAxis, ReadonlySet<Element>> = { row: new Set(), column: new Set() };

  constructor(private readonly host: GridHost) {}

  /** `end` is the end of the visible area, in pixels from the start of the data. */
  show(axis: GridAxis, end: number): void {
    const { windows, headers } = this.host;
    const window = windows[axis];
    const hasHeaders = headers.levelCount(endOf[axis === 'row' ? 'column' : 'row']) > 0;
    const edge = hasHeaders ? Math.min(end, window.total) : end;
    const index = window.indexAt(edge - 1);
    const isOnEdge = window.has(index) && Math.abs(window.positionOf(index + 1) - edge) < 1;
    const found = new Set(isOnEdge ? this.#findAll(axis, index) : []);
    for (const element of this.#marked[axis]) if (!found.has(element)) element.removeAttribute(attributes[axis]);
    for (const element of found) element.toggleAttribute(attributes[axis], true);
    this.#marked[axis] = found;
  }

  /** Returns the cells and headers that end at the row or column with an index. */
  #findAll(axis: GridAxis, index: number): readonly Element[] {
    const { windows, cells, headers } = this.host;
    const [crossAxis, extent] =
      axis === 'row' ? (['column', 'rowExtent'] as const) : (['row', 'columnExtent'] as const);
    const found = [...headers.of(axis), ...headers.of(endOf[axis])]
      .filter((header) => header.index + header.extent - 1 === index)
      .map(({ element }) => element);
    for (let at = windows[crossAxis].first; at < windows[crossAxis].end; at++) {
      const cell = axis === 'row' ? cells.at(index, at) : cells.at(at, index);
      if (cell && cell[axis] + cell[extent] - 1 === index) found.push(cell.element);
    }
    return found;
  }
}
