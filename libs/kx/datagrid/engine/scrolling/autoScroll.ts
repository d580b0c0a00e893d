import { LatestRequest } from '../../../kernel/latestRequest.ts';
import type { GridAxis, GridPlace } from '../../../providers/gridContract.ts';
import type { GridScrollPosition } from '../../gridOptions.ts';
import { findDrawnIndex, findIndexes, isSet } from '../active/findByKeys.ts';
import type { GridHost } from '../host.ts';

interface Position {
  readonly top?: number | undefined;
  readonly left?: number | undefined;
}

/** Scrolls to rows and columns that may be far away and not loaded yet. */
export class AutoScroll {
  readonly #latest = new LatestRequest();

  constructor(private readonly host: GridHost) {}

  /** Called when the user scrolls, to cancel all automatic scrolling. */
  stop(): void {
    this.#latest.invalidate();
  }

  /** Scrolls just far enough to show a row and a column, or all of a merged cell. -1 leaves an axis unchanged. */
  reveal({ row, column }: GridPlace<number>): Promise<void> {
    const { windows, cells, parts } = this.host;
    const findPosition = (axis: GridAxis, index: number, extent: number, from: number, view: number) => {
      if (index < 0) return undefined;
      const start = windows[axis].positionOf(index);
      const end = extent > 1 ? windows[axis].positionOf(index + extent) : start + windows[axis].sizeOf(index);
      if (start < from) return start;
      return end > from + view ? Math.min(start, end - view) : from;
    };
    return this.#scrollTo(() => {
      const { viewport } = parts;
      const cell = cells.at(row, column) ?? { row, column, rowExtent: 1, columnExtent: 1 };
      return {
        top: findPosition('row', cell.row, cell.rowExtent, viewport.top, viewport.height),
        left: findPosition('column', cell.column, cell.columnExtent, viewport.left, viewport.width),
      };
    });
  }

  /** Scrolls to a value of the option `scrollPosition`. Keys take precedence over indexes, and indexes over pixels. */
  async scrollToOption(position: GridScrollPosition): Promise<void> {
    const { host } = this;
    const { x, y, rowIndex, columnIndex, rowKey, columnKey, offsetX, offsetY } = position;
    const hasKey = isSet(rowKey) || isSet(columnKey);
    if (hasKey && host.read('scrollToKey') === 'never') return;
    const isLatest = this.#latest.start();
    const notFound: GridPlace<number | undefined> = { row: undefined, column: undefined };
    const found = hasKey ? await findIndexes(host, { row: rowKey, column: columnKey }) : notFound;
    // If it takes too long to find the row, the grid doesn't scroll at all: another row may be in its old position now.
    if (!found || !isLatest()) return;
    const findPosition = (
      axis: GridAxis,
      key: unknown,
      index: number | undefined,
      offset: number | null | undefined,
    ) => {
      const at = findDrawnIndex(host, axis, key) ?? index;
      return at === undefined ? undefined : host.windows[axis].positionOf(at) + (offset ?? 0);
    };
    await this.#scrollTo(() => ({
      top: findPosition('row', rowKey, found.row ?? rowIndex ?? undefined, offsetY) ?? y ?? undefined,
      left: findPosition('column', columnKey, found.column ?? columnIndex ?? undefined, offsetX) ?? x ?? undefined,
    }));
  }

  /** Calculates the position again after each fetch. Distant positions are estimates that get better on the way. */
  async #scrollTo(calculatePosition: () => Position): Promise<void> {
    const { windows, parts } = this.host;
    const isLatest = this.#latest.start();
    // If rows are only added at the end, each fetch is only one step closer.
    const maxAttempts = windows.row.isGrowing ? 100 : 5;
    for (let attempts = 0; attempts < maxAttempts && isLatest(); attempts++) {
      const { viewport } = parts;
      const [from, start] = [viewport.top, viewport.left];
      const { top = from, left = start } = calculatePosition();
      if (Math.abs(top - from) >= 1 || Math.abs(left - start) >= 1) viewport.scrollTo({ top, left });
      const hasArrived = Math.abs(viewport.top - from) < 1 && Math.abs(viewport.left - start) < 1;
      if (hasArrived && attempts > 0) return;
      await viewport.fill();
    }
  }
}
