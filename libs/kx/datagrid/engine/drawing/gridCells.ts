import type { GridCell } from '../types.ts';
import { shiftSpan } from './spans.ts';

/**
 * Factor to combine a row and a column into one number, as a key for maps. Higher than the number of columns in any
 * grid.
 */
const stride = 2 ** 22;

/** The drawn cells, by each row and column that they cover. */
export class GridCells {
  readonly #byPlace = new Map<number, GridCell>();
  readonly #byElement = new Map<Element, GridCell>();

  get size(): number {
    return this.#byElement.size;
  }

  all(): Iterable<GridCell> {
    return this.#byElement.values();
  }

  at(row: number, column: number): GridCell | undefined {
    return row < 0 || column < 0 ? undefined : this.#byPlace.get(row * stride + column);
  }

  /** Returns the cell that contains a node. */
  containing(node: unknown): GridCell | undefined {
    let element = node instanceof Node ? (node instanceof Element ? node : node.parentElement) : null;
    while (element) {
      const cell = this.#byElement.get(element);
      if (cell) return cell;
      element = element.parentElement;
    }
    return undefined;
  }

  add(cell: GridCell): void {
    this.#byElement.set(cell.element, cell);
    this.#forEachPlace(cell, (place) => this.#byPlace.set(place, cell));
  }

  delete(cell: GridCell): void {
    this.#byElement.delete(cell.element);
    this.#forEachPlace(cell, (place) => {
      if (this.#byPlace.get(place) === cell) this.#byPlace.delete(place);
    });
  }

  /** Changes the position or extent of a cell. */
  change(cell: GridCell, to: Partial<Pick<GridCell, 'row' | 'column' | 'rowExtent' | 'columnExtent'>>): GridCell {
    this.delete(cell);
    Object.assign(cell, to);
    this.add(cell);
    return cell;
  }

  /** Adjusts cells to inserted rows or columns or, if `by` is negative, to removed ones. Returns the removed cells. */
  shift(axis: 'row' | 'column', at: number, by: number): readonly GridCell[] {
    const extent = axis === 'row' ? 'rowExtent' : 'columnExtent';
    const moved = [...this.#byElement.values()].filter((cell) => cell[axis] + cell[extent] > at);
    for (const cell of moved) this.delete(cell);
    return moved.filter((cell) => {
      const remaining = shiftSpan(cell[axis], cell[extent], at, by);
      if (!remaining) return true;
      cell[axis] = remaining.index;
      cell[extent] = remaining.extent;
      this.add(cell);
      return false;
    });
  }

  clear(): void {
    this.#byPlace.clear();
    this.#byElement.clear();
  }

  #forEachPlace({ row, column, rowExtent, columnExtent }: GridCell, visit: (index: number) => void): void {
    for (let rowOffset = 0; rowOffset < rowExtent; rowOffset++) {
      for (let columnOffset = 0; columnOffset < columnExtent; columnOffset++)
        visit((row + rowOffset) * stride + column + columnOffset);
    }
  }
}
