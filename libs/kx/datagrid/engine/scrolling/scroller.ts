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
  #place: Position = { top: 0, left: 0 };
  #goal: Position = { top: 0, left: 0 };
  #view = { row: 0, column: 0 };
  /** Last scroll position that the grid itself has set, to ignore the resulting event. */
  #own: Position | undefined;
  readonly #edgeLines: EdgeLines;

  constructor(
    private readonly host: GridHost,
    private readonly blocks: GridBlocks,
  ) {
    this.#edgeLines = new EdgeLines(host);
  }

  get place(): Position {
    return this.#place;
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
    this.#place = { top: 0, left: 0 };
    this.#goal = this.#place;
  }

  /** Called when the browser has scrolled. Returns whether the user has scrolled to another position. */
  follow(): boolean {
    const { databody } = this.host.frame;
    const { windows } = this.host;
    const { row, column } = this.#scales;
    const position = { top: databody.scrollTop, left: Math.abs(databody.scrollLeft) };
    const own = this.#own;
    this.#own = undefined;
    const isOwn = own && Math.abs(own.top - position.top) < 1 && Math.abs(Math.abs(own.left) - position.left) < 1;
    if (isOwn) return false;
    const ahead = [row.offset, column.offset];
    const before = this.#place;
    this.#place = {
      top: row.follow(position.top, windows.row.total, this.#view.row),
      left: column.follow(position.left, windows.column.total, this.#view.column),
    };
    this.#goal = this.#place;
    if (ahead[0] !== row.offset || ahead[1] !== column.offset) this.#placeLayers();
    this.#showEdgeLines();
    return Math.abs(this.#place.top - before.top) >= 1 || Math.abs(this.#place.left - before.left) >= 1;
  }

  goTo({ top, left }: Position): void {
    const { frame, windows } = this.host;
    const { row: height, column: width } = this.#view;
    const limit = (index: number, total: number, view: number) => Math.max(0, Math.min(index, total - view));
    this.#goal = { top, left };
    this.#place = { top: limit(top, windows.row.total, height), left: limit(left, windows.column.total, width) };
    const sign = getReadingDirection() === 'rtl' ? -1 : 1;
    const to = {
      top: this.#scales.row.seek(this.#place.top, windows.row.total, height),
      left: this.#scales.column.seek(this.#place.left, windows.column.total, width) * sign,
    };
    this.#own = to;
    frame.databody.scrollTo({ ...to, behavior: 'instant' });
    this.#placeLayers();
    this.#showEdgeLines();
  }

  /** Measures the visible area, after adjusting the frame to its content. */
  measure(): void {
    const { frame } = this.host;
    const { databody, headers } = frame;
    this.#resizeFrame();
    // Read only now, since each read makes the browser lay out all previous changes.
    const room = databody.clientWidth;
    if (room !== frame.room) {
      const thickness = () => [...this.blocks.levelSizes('row'), ...this.blocks.levelSizes('rowEnd')].join();
      const before = thickness();
      frame.room = room;
      if (before !== thickness()) this.blocks.place();
      this.#resizeFrame();
    }
    const thick = headers.column.element.offsetHeight + headers.columnEnd.element.offsetHeight;
    const wide = headers.row.element.offsetWidth + headers.rowEnd.element.offsetWidth;
    this.#view = {
      row: Math.max(0, databody.clientHeight - thick),
      column: Math.max(0, databody.clientWidth - wide),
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
      line: windows.row.average,
    });
    this.#placeLayers();
  }

  #showEdgeLines(): void {
    this.#edgeLines.show('row', this.#place.top + this.#view.row);
    this.#edgeLines.show('column', this.#place.left + this.#view.column);
  }

  /** Layers are at the position of their data, minus the difference to the scroll position of the browser. */
  #placeLayers(): void {
    const { origin } = this.blocks;
    this.host.frame.moveLayers(origin.row - this.#scales.row.offset, origin.column - this.#scales.column.offset);
  }
}
