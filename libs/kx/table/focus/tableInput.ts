import type { TableHost } from '../host.ts';
import type { TablePart } from '../parts.ts';

/** Turns the mouse, touches and keys into what they mean in a table. */
export class TableInput implements TablePart {
  constructor(protected readonly host: TableHost) {}

  attach(): void {}
}
