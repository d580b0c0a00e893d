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
  readonly writesBack?: boolean;
}

/** Everything that the parts of a table share: elements, rows, columns, options, events, and each other. */
export interface TableHost {
  readonly root: HTMLElement;
  readonly table: HTMLTableElement;
  /** Prefix of element ids in the table. */
  readonly id: string;
  readonly isCustomElement: boolean;
  readonly frame: TableFrame;
  readonly rows: TableRows;
  readonly columns: TableColumns;
  readonly slots: TableSlots;
  readonly theme: TableTheme;
  readonly parts: TableParts;
  /** All changes of rows, columns or sizes must go through this queue. */
  readonly queue: TaskQueue;
  readonly tasks: BusyTasks;
  /** Whether the first column contains check boxes. */
  readonly hasSelectorColumn: boolean;
  read<Option extends Name>(option: Option): Exclude<TableOptions[Option], undefined> | null;
  /**
   * Sets options from inside the table. The application's bindings only receive them if a user event caused the change,
   * or with `writesBack`.
   */
  write(values: Partial<TableOptions>, options?: WriteOptions): void;
  /** Notifies listeners. Returns false if one of them cancels the event. */
  emit(type: string, event: Event | null | undefined, detail: object): boolean;
  translate(key: string, ...parameters: readonly unknown[]): string;
  /** Creates the context for renderers. */
  createContext(parentElement: HTMLElement, row?: RowRecord): DrawingContext;
}
