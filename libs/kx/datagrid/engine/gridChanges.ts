import type { GridAxis, GridChange, GridDataSource, GridPlace } from '../../providers/older/gridContract.ts';
import { isRecord } from '../../providers/values.ts';
import type { GridHost } from './host.ts';
import type { ChangesPart } from './parts.ts';

interface Stretch {
  readonly axis: GridAxis;
  readonly at: number;
  readonly count: number;
}

const isList = <Value>(values: Value | readonly Value[]): values is readonly Value[] => Array.isArray(values);

function listOf<Value>(values: Value | readonly Value[] | undefined): readonly Value[] {
  if (values === undefined) return [];
  return isList(values) ? values : [values];
}

/** The rows or columns that came or went, each stretch by its first index. */
function stretchesOf({ indexes, ...change }: GridChange): readonly Stretch[] {
  const detail = 'detail' in change ? change.detail : undefined;
  if (isRecord(detail) && Array.isArray(detail.ranges) && (detail.axis === 'row' || detail.axis === 'column')) {
    const { axis } = detail;
    return detail.ranges.map(({ offset, count }) => ({ axis, at: offset, count }));
  }
  return listOf<GridPlace<number>>(indexes).map(({ row, column }) => ({
    axis: column < 0 ? 'row' : 'column',
    at: column < 0 ? row : column,
    count: 1,
  }));
}

/** Follows what comes, goes and changes in the data. */
export class GridChanges implements ChangesPart {
  #source: GridDataSource | undefined;
  #waiting: GridChange[] = [];
  #isWorking = false;
  #isLate = false;

  constructor(private readonly host: GridHost) {}

  reset(): void {
    this.#waiting = [];
  }

  follow(source: GridDataSource | undefined): void {
    this.#source?.off('change', this.#handle);
    this.#source = source;
    source?.on('change', this.#handle);
  }

  resume(): void {
    void this.#work();
  }

  readonly #handle = (change: GridChange): void => {
    this.#waiting.push(change);
    // Sources often tell of several changes at once, for which the cells are fetched only once.
    if (this.#isLate) return;
    this.#isLate = true;
    queueMicrotask(() => {
      this.#isLate = false;
      void this.#work();
    });
  };

  async #work(): Promise<void> {
    const { parts } = this.host;
    // What the user is writing stays until they are done.
    if (this.#isWorking || parts.editing.cell) return;
    this.#isWorking = true;
    try {
      while (this.#waiting.length > 0) {
        const changes = this.#waiting;
        this.#waiting = [];
        const isAnew = changes.some(({ operation }) => ['refresh', 'reset', 'sync'].includes(operation));
        if (isAnew) {
          await parts.viewport.start();
          continue;
        }
        for (const change of changes) this.#shift(change);
        if (!changes.every((change) => change.operation === 'update' && this.#update(change))) {
          await parts.viewport.reload();
        }
      }
    } finally {
      this.#isWorking = false;
    }
  }

  #shift(change: GridChange): void {
    const { operation } = change;
    if (operation !== 'insert' && operation !== 'delete') return;
    const { windows, parts } = this.host;
    const isGone = operation === 'delete';
    const stretches = [...stretchesOf(change)].sort((one, other) => (isGone ? other.at - one.at : one.at - other.at));
    for (const { axis, at, count } of stretches) {
      const by = isGone ? -count : count;
      parts.active.shift(axis, at, by);
      parts.selection.shift(axis, at, by);
      parts.transfer.shift(axis, at, by);
      const window = windows[axis];
      if (at >= window.first || window.first === 0) continue;
      // Above what is seen, so that what is seen stays where it is.
      window.shift(by);
      const moved = by * window.average;
      parts.viewport.scrollTo(
        axis === 'row' ? { top: parts.viewport.top + moved } : { left: parts.viewport.left + moved },
      );
    }
  }

  /** Returns false when the cells have to be fetched. */
  #update({ result, indexes }: GridChange): boolean {
    if (!result || !indexes) return false;
    const { cells, windows, parts } = this.host;
    for (const { row } of listOf<GridPlace<number>>(indexes)) {
      const [first, count] = [result.getStart('row'), result.getCount('row')];
      if (row < first || row >= first + count) return false;
      for (let column = windows.column.first; column < windows.column.end; column++) {
        const cell = cells.at(row, column);
        if (cell?.row !== row || cell.column !== column) continue;
        cell.data = result.getData({ row, column });
        cell.metadata = result.getMetadata({ row, column }) ?? {};
        parts.blocks.redraw(cell);
      }
    }
    parts.selection.show(cells.all());
    parts.active.show();
    return true;
  }
}
