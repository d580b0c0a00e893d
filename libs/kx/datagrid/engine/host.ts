import type { BusyTasks } from '../../collections/common/busyTasks.ts';
import type { GridDataSource } from '../../providers/gridContract.ts';
import type { DataGridOptions } from '../gridOptions.ts';
import type { GridCells } from './drawing/gridCells.ts';
import type { GridFrame } from './drawing/gridFrame.ts';
import type { GridHeaders } from './drawing/gridHeaders.ts';
import type { SizeStore } from './drawing/sizeStore.ts';
import type { GridParts } from './parts.ts';
import type { AxisWindow } from './scrolling/axisWindow.ts';

type Name = keyof DataGridOptions & string;

export interface WriteOptions {
  readonly event?: Event | undefined;
  /** Whether to write the value back to the application's bindings even without an event of the user. */
  readonly writesBack?: boolean;
}

/**
 * Everything that the parts of a grid share: its elements, cells and headers, the other parts, and access to options
 * and events.
 */
export interface GridHost {
  readonly root: HTMLElement;
  readonly id: string;
  readonly frame: GridFrame;
  readonly source: GridDataSource | undefined;
  /** Whether the source can fetch any rows without fetching all rows before them. */
  readonly hasRandomAccess: boolean;
  /** The rows and columns that are drawn. */
  readonly windows: { readonly row: AxisWindow; readonly column: AxisWindow };
  readonly cells: GridCells;
  readonly headers: GridHeaders;
  readonly sizes: SizeStore;
  readonly parts: GridParts;
  readonly tasks: BusyTasks;
  /** Returns the value of an option. Null if it isn't set. */
  read<Option extends Name>(option: Option): Exclude<DataGridOptions[Option], undefined> | null;
  /** Changes options, and notifies the application. */
  write(values: Partial<DataGridOptions>, options?: WriteOptions): void;
  /** Returns false if a listener canceled the event. */
  emit(type: string, event: Event | null | undefined, detail: object): boolean;
  translate(key: string, ...parameters: readonly unknown[]): string;
  /** Draws the application's template from the first slot that has one. Undefined if there is none. */
  drawTemplate(slots: readonly (string | null | undefined)[], context: () => object): readonly Node[] | undefined;
  /** Removes the bindings inside a node. Call this before the node is removed from the document. */
  clean(node: Node): void;
}
