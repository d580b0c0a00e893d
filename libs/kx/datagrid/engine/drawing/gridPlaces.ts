import type { GridPlace } from '../../../providers/gridContract.ts';
import { gridClass } from '../../classes.ts';
import type { HeaderAxis } from '../../contexts.ts';
import type { GridHost } from '../host.ts';
import { type GridCell, headerAxes, indexAxisOf } from '../types.ts';
import { TextMeasurer } from './textMeasurer.ts';

type Window = GridHost['windows']['row'];

/** Positions cells and headers at their rows and columns. */
export class GridPlaces {
  /** Where the layers begin, in pixels from the start of the data. Keeps positions on the layers small. */
  readonly #origin = { row: 0, column: 0 };
  readonly #levels = new Map<string, number>();
  readonly #textMeasurer = new TextMeasurer();

  constructor(private readonly host: GridHost) {}

  get origin(): GridPlace<number> {
    return this.#origin;
  }

  moveOrigin(axis: 'row' | 'column', position: number): void {
    this.#origin[axis] = position;
  }

  /** Called when styles may have changed. */
  forgetLooks(): void {
    this.#levels.clear();
    this.#textMeasurer.forget();
  }

  /**
   * Returns the thickness of each header level of an axis. On narrow screens, row headers leave at least half of the
   * width to the cells, unless the user has resized them.
   */
  levelSizes(axis: HeaderAxis): readonly number[] {
    const usualSizes = this.#findUsualSizes(axis);
    const scale = indexAxisOf(axis) === 'row' ? this.#getRowHeaderScale() : 1;
    return usualSizes.map(
      (size, level) => this.host.sizes.getLevel(axis, level) ?? (scale < 1 ? Math.floor(size * scale) : size),
    );
  }

  /** Returns the factor by which row headers have to shrink. They fit if it's 1 or more. */
  #getRowHeaderScale(): number {
    const all = [...this.#findUsualSizes('row'), ...this.#findUsualSizes('rowEnd')];
    return this.host.frame.availableWidth / 2 / all.reduce((sum, size) => sum + size, 0);
  }

  #findUsualSizes(axis: HeaderAxis): readonly number[] {
    return Array.from({ length: this.host.headers.levelCount(axis) }, (_each, level) => {
      const name = `${axis} ${level}`;
      const known = this.#levels.get(name);
      if (known !== undefined) return known;
      const size = this.#measureLevel(axis, level);
      if (size > 0) this.#levels.set(name, size);
      return size;
    });
  }

  placeCells(cells: Iterable<GridCell>): void {
    const { row: rows, column: columns } = this.host.windows;
    const { row: top, column: left } = this.#origin;
    for (const cell of cells) {
      const { element, row, column } = cell;
      const [rowStart, columnStart] = [rows.positionOf(row), columns.positionOf(column)];
      const height = rows.positionOf(row + cell.rowExtent) - rowStart;
      const width = columns.positionOf(column + cell.columnExtent) - columnStart;
      setPosition(element, rowStart - top, columnStart - left, height, width);
      element.classList.toggle(gridClass.fittingText, this.#textMeasurer.fits(cell, width, height));
    }
  }

  placeHeaders(): void {
    const { headers, windows } = this.host;
    for (const axis of headerAxes) {
      const indexAxis = indexAxisOf(axis);
      const window = windows[indexAxis];
      const levels = this.levelSizes(axis);
      const sum = (from: number, to: number) => levels.slice(from, to).reduce((all, size) => all + size, 0);
      for (const { element, index, extent, level, depth } of headers.of(axis)) {
        const [start, size] = spanOf(window, index, extent);
        // On every side of the grid, level 0 is the farthest from the cells.
        const before = axis === indexAxis ? sum(0, level) : sum(level + depth, levels.length);
        const thickness = sum(level, level + depth);
        const place = start - this.#origin[indexAxis];
        if (indexAxis === 'row') setPosition(element, place, before, size, thickness);
        else setPosition(element, before, place, thickness, size);
      }
    }
  }

  /** Measures a header that is only in this level or, if there is none, a header that spans several levels. */
  #measureLevel(axis: HeaderAxis, level: number): number {
    const { headers, sizes, windows } = this.host;
    const dimension = indexAxisOf(axis) === 'row' ? 'width' : 'height';
    const sample =
      headers.level(axis, level).find(({ depth }) => depth === 1) ??
      headers.at(axis, windows[indexAxisOf(axis)].first, level);
    return sample ? sizes.measure(dimension, sample.look) / sample.depth : 0;
  }
}

function spanOf(window: Window, index: number, extent: number): readonly [start: number, size: number] {
  const start = window.positionOf(index);
  return [start, window.positionOf(index + extent) - start];
}

/** Skips unchanged values, so that the browser has less to lay out. */
function setPosition({ style }: HTMLElement, top: number, start: number, height: number, width: number): void {
  const [blockStart, inlineStart, block, inline] = [`${top}px`, `${start}px`, `${height}px`, `${width}px`];
  if (style.insetBlockStart !== blockStart) style.insetBlockStart = blockStart;
  if (style.insetInlineStart !== inlineStart) style.insetInlineStart = inlineStart;
  if (style.blockSize !== block) style.blockSize = block;
  if (style.inlineSize !== inline) style.inlineSize = inline;
}
