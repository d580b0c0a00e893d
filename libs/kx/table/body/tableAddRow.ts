import type { TableHost } from '../host.ts';
import type { AddRowPart } from '../parts.ts';

/** The row in which the user writes a new record. */
export class TableAddRow implements AddRowPart {
  readonly element: HTMLTableRowElement | undefined = undefined;

  constructor(protected readonly host: TableHost) {}

  async draw(): Promise<void> {}
}
