import type { BusyTasks } from '../collections/common/busyTasks.ts';
import type { TableColumns } from './columns.ts';
import type { DrawingContext } from './contexts.ts';
import type { TableFrame } from './frame.ts';
import type { TableParts } from './parts.ts';
import type { RowRecord, TableRows } from './rows.ts';
import type { TableSlots } from './slots.ts';
import type { TableOptions } from './tableOptions.ts';
import type { TaskQueue } from './taskQueue.ts';
import type { TableTheme } from './theme.ts';

type Name = keyof TableOptions & string;

export interface WriteOptions {
  readonly event?: Event | undefined;
  readonly isTold?: boolean;
}

/** What the parts of a table share: its elements, rows and columns, each other, and the way to options and events. */
export interface TableHost {
  readonly root: HTMLElement;
  readonly table: HTMLTableElement;
  /** What ids of elements in the table begin with. */
  readonly id: string;
  readonly isCustomElement: boolean;
  readonly frame: TableFrame;
  readonly rows: TableRows;
  readonly columns: TableColumns;
  readonly slots: TableSlots;
  readonly theme: TableTheme;
  readonly parts: TableParts;
  /** Whatever changes rows, columns or sizes goes through here. */
  readonly queue: TaskQueue;
  readonly tasks: BusyTasks;
  /** Whether a column of check boxes stands in front of the others. */
  readonly hasSelectorColumn: boolean;
  read<Option extends Name>(option: Option): Exclude<TableOptions[Option], undefined> | null;
  /** Writes by itself. The page's bindings take the values over where an event of the user stands behind them, or with `isTold`. */
  write(values: Partial<TableOptions>, how?: WriteOptions): void;
  /** False when a listener cancelled what the event stands for. */
  tell(type: string, event: Event | null | undefined, detail: object): boolean;
  translate(key: string, ...parameters: readonly unknown[]): string;
  /** What renderers are told of the place they draw into. */
  describe(parentElement: HTMLElement, row?: RowRecord): DrawingContext;
}
