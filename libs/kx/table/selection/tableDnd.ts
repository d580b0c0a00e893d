import type { TableHost } from '../host.ts';
import type { DndPart } from '../parts.ts';

/** Drags rows out of the table, takes others in, and lets the user move columns. */
export class TableDnd implements DndPart {
  readonly isDragging = false;
  readonly columnOrder: readonly number[] | undefined = undefined;

  constructor(protected readonly host: TableHost) {}

  setDraggable(): void {}
}
