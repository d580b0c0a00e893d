import type { GridAxis } from '../../providers/older/gridContract.ts';
import type { GridHost } from './host.ts';
import { endOf, type GridCell, type GridHeader } from './types.ts';

const names = { row: 'data-last-row', column: 'data-last-column' } as const;

/** Marks the last row and column where a line follows on them anyway: that of the headers beyond, or the edge of the grid. */
export class EdgeLines {
  readonly #marked: Record<GridAxis, ReadonlySet<Element>> = { row: new Set(), column: new Set() };

  constructor(private readonly host: GridHost) {}

  /** `view` is how much of the cells is seen at once. */
  show(view: Readonly<Record<GridAxis, number>>): void {
    const { windows, headers } = this.host;
    for (const axis of ['row', 'column'] as const) {
      const { isAtEnd, total } = windows[axis];
      const hasHeaders = headers.levelCount(endOf[axis === 'row' ? 'column' : 'row']) > 0;
      const last = new Set(isAtEnd && (hasHeaders || total >= view[axis]) ? this.#findLast(axis) : []);
      for (const element of this.#marked[axis]) if (!last.has(element)) element.removeAttribute(names[axis]);
      for (const element of last) element.toggleAttribute(names[axis], true);
      this.#marked[axis] = last;
    }
  }

  #findLast(axis: GridAxis): readonly Element[] {
    const { windows, cells, headers } = this.host;
    const index = windows[axis].end - 1;
    const across = windows[axis === 'row' ? 'column' : 'row'];
    const found: (GridCell | GridHeader | undefined)[] = [...headers.of(axis), ...headers.of(endOf[axis])].filter(
      (header) => header.index + header.extent > index,
    );
    for (let at = across.first; at < across.end; at++) {
      found.push(axis === 'row' ? cells.at(index, at) : cells.at(at, index));
    }
    return found.flatMap((each) => each?.element ?? []);
  }
}
