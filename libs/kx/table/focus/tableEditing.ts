import type { TableHost } from '../host.ts';
import type { EditingPart } from '../parts.ts';

/** Lets the user into the controls of rows, and rows into their edit mode. */
export class TableEditing implements EditingPart {
  readonly row: EditingPart['row'] = undefined;
  readonly isActionable = false;
  readonly isPending = false;

  constructor(protected readonly host: TableHost) {}

  setActionable(): void {}

  async begin(): Promise<boolean> {
    return false;
  }

  async end(): Promise<boolean> {
    return true;
  }

  async follow(): Promise<void> {}

  async submitAddRow(): Promise<void> {}
}
