import type { TableHost } from '../host.ts';
import type { SelectionPart } from '../parts.ts';

/** Selects rows or columns. */
export class TableSelection implements SelectionPart {
  readonly selectedColumns: readonly number[] = [];
  readonly anchorKey: unknown = undefined;

  constructor(private readonly host: TableHost) {}

  isRowSelected(key: unknown): boolean {
    return this.host.read('selected')?.row?.has(key) ?? false;
  }

  select(): void {}

  selectRange(): void {}

  selectAll(): void {}

  clearRows(): void {}

  follow(): void {}

  settle(): void {}

  show(): void {}

  handleRemoval(): void {}

  handleUpdate(): void {}

  makeRowSelector(): HTMLElement {
    return document.createElement('kx-selector');
  }

  makeHeaderSelector(): HTMLElement {
    return document.createElement('kx-selector');
  }
}
