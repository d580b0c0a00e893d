import { getReadingDirection } from '../../../kernel/dom/readingDirection.ts';
import type { HeaderAxis } from '../../contexts.ts';
import { EdgeLines } from '../drawing/edgeLines.ts';
import type { GridBlocks } from '../drawing/gridBlocks.ts';
import type { GridHost } from '../host.ts';
import { ScrollScale } from './scrollScale.ts';

interface Position {
  readonly top: number;
  readonly left: number;
}

/** Manages the user's position in the data and the size of the visible area, and scrolls the browser accordingly. */
export class Scroller {
  readonly #scales = { row: new ScrollScale(), column: new ScrollScale() };
  #position: Position = { top: 0, left: 0 };
  #goal: Position = { top: 0, left: 0 };
  #view = { row: 0, column: 0 };
  /** Last scroll position that the grid itself has set, to ignore the resulting event. */
  #ownScrollPosition: Position | undefined;
  readonly #edgeLines: EdgeLines;

  constructor(
    private readonly host: GridHost,
    private readonly blocks: GridBlocks,
  ) {
    this.#edgeLines = new EdgeLines(host);
  }

  get position(): Position {
    return this.#position;
  }

  /** Target of the last scroll, which may be beyond the end of the loaded data. */
  get goal(): Position {
    return this.#goal;
  }

  /** Size of the visible area of cells, in pixels. */
  get view(): { readonly row: number; readonly column: number } {
    return this.#view;
  }

  reset(): void {
    this.#position = { top: 0, left: 0 };
    this.#goal = this.#position;
  }

  /** Called when the browser has scrolled. Returns whether the user has scrolled to another position. */
  handleScroll(): boolean {
    const { databody } = this.host.frame;
    const { windows } = this.host;
    const { row, column } = this.#scales;
    const position = { top: databody.scrollTop, left: Math.abs(databody.scrollLeft) };
    const ownPosition = this.#ownScrollPosition;
    this.#ownScrollPosition = undefined;
    const isOwnScroll =
      ownPosition &&
      Math.abs(ownPosition.top - position.top) < 1 &&
      Math.abs(Math.abs(ownPosition.left) - position.left) < 1;
    if (isOwnScroll) return false;
    const previousOffsets = [row.offset, column.offset];
    const previousPosition = this.#position;
    this.#position = {
      top: row.toDataPosition(position.top, windows.row.total, this.#view.row),
      left: column.toDataPosition(position.left, windows.column.total, this.#view.column),
    };
    this.#goal = this.#position;
    if (previousOffsets[0] !== row.offset || previousOffsets[1] !== column.offset) this.#placeLayers();
    this.#showEdgeLines();
    return (
      Math.abs(this.#position.top - previousPosition.top) >= 1 ||
      Math.abs(this.#position.left - previousPosition.left) >= 1
    );
  }

  goTo({ top, left }: Position): void {
    const { frame, windows } = this.host;
    const { row: height, column: width } = this.#view;
    const limit = (index: number, total: number, view: number) => Math.max(0, Math.min(index, total - view));
    this.#goal = { top, left };
    this.#position = { top: limit(top, windows.row.total, height), left: limit(left, windows.column.total, width) };
    const sign = getReadingDirection() === 'rtl' ? -1 : 1;
    const to = {
      top: this.#scales.row.toScrollPosition(this.#position.top, windows.row.total, height),
      left: this.#scales.column.toScrollPosition(this.#position.left, windows.column.total, width) * sign,
    };
    this.#ownScrollPosition = to;
    frame.databody.scrollTo({ ...to, behavior: 'instant' });
    this.#placeLayers();
    this.#showEdgeLines();
  }

  /** Measures the visible area, after adjusting the frame to its content. */
  measure(): void {
    const { frame } = this.host;
    const { databody, headers } = frame;
    this.#resizeFrame();
    // Reads the width only after all changes, since each read makes the browser lay out the page.
    const availableWidth = databody.clientWidth;
    if (availableWidth !== frame.availableWidth) {
      const thickness = () => [...this.blocks.levelSizes('row'), ...this.blocks.levelSizes('rowEnd')].join();
      const previousThickness = thickness();
      frame.availableWidth = availableWidth;
      if (previousThickness !== thickness()) this.blocks.place();
      this.#resizeFrame();
    }
    const headerHeight = headers.column.element.offsetHeight + headers.columnEnd.element.offsetHeight;
    const headerWidth = headers.row.element.offsetWidth + headers.rowEnd.element.offsetWidth;
    this.#view = {
      row: Math.max(0, databody.clientHeight - headerHeight),
      column: Math.max(0, databody.clientWidth - headerWidth),
    };
    this.#showEdgeLines();
  }

  /** Adjusts the frame to the size of its content. */
  layOut(): void {
    this.#resizeFrame();
    this.#showEdgeLines();
  }

  #resizeFrame(): void {
    const { frame, windows } = this.host;
    const sizeOf = (axis: HeaderAxis) => this.blocks.levelSizes(axis).reduce((sum, size) => sum + size, 0);
    frame.resize({
      headers: {
        row: sizeOf('row'),
        column: sizeOf('column'),
        rowEnd: sizeOf('rowEnd'),
        columnEnd: sizeOf('columnEnd'),
      },
      width: this.#scales.column.scrollLengthOf(windows.column.total),
      height: this.#scales.row.scrollLengthOf(windows.row.total),
      rowHeight: windows.row.average,
    });
    this.#placeLayers();
  }

  #showEdgeLines(): void {
    this.#edgeLines.show('row', this.#position.top + this.#view.row);
    this.#edgeLines.show('column', this.#position.left + this.#view.column);
  }

  /** Layers are at the position of their data, minus the difference to the scroll position of the browser. */
  #placeLayers(): void {
    const { origin } = this.blocks;
    this.host.frame.moveLayers(origin.row - this.#scales.row.offset, origin.column - this.#scales.column.offset);
  }
}
