import type { BusyTasks } from '../../collections/common/busyTasks.ts';
import type { GridDataSource } from '../../providers/gridContract.ts';
import type { DataGridOptions } from '../gridOptions.ts';
import type { GridCells } from './drawing/gridCells.ts';
import type { GridFrame } from './drawing/gridFrame.ts';
import type { GridHeaders } from './drawing/gridHeaders.ts';
import type { SizeBook } from './drawing/sizeBook.ts';
import type { GridParts } from './parts.ts';
import type { AxisWindow } from './scrolling/axisWindow.ts';

type Name = keyof DataGridOptions & string;

export interface WriteOptions {
  readonly event?: Event | undefined;
  /** Whether the page's bindings take the value over also without an event of the user. */
  readonly writesBack?: boolean;
}

/** What the parts of a grid share: its elements, cells and headers, each other, and the way to options and events. */
export interface GridHost {
  readonly root: HTMLElement;
  readonly id: string;
  readonly frame: GridFrame;
  readonly source: GridDataSource | undefined;
  /** Whether the source can fetch any place without those before it. */
  readonly isRandom: boolean;
  /** The rows and columns that are drawn. */
  readonly windows: { readonly row: AxisWindow; readonly column: AxisWindow };
  readonly cells: GridCells;
  readonly headers: GridHeaders;
  readonly sizes: SizeBook;
  readonly parts: GridParts;
  readonly tasks: BusyTasks;
  read<Option extends Name>(option: Option): Exclude<DataGridOptions[Option], undefined> | null;
  write(values: Partial<DataGridOptions>, how?: WriteOptions): void;
  /** False when a listener cancelled what the event stands for. */
  emit(type: string, event: Event | null | undefined, detail: object): boolean;
  translate(key: string, ...parameters: readonly unknown[]): string;
  /** Draws a template of the page, found by its slot. Undefined without one. */
  drawTemplate(slots: readonly (string | null | undefined)[], context: () => object): readonly Node[] | undefined;
  /** Ends the bindings of what is inside, before it leaves the page. */
  clean(node: Node): void;
}
