import type { TableHost } from '../host.ts';
import type { ScrollPositionPart } from '../parts.ts';

/** Goes where the page wants the table to be scrolled, and tells where it is. */
export class TableScrollPosition implements ScrollPositionPart {
  constructor(protected readonly host: TableHost) {}

  resume(): void {}

  async follow(): Promise<void> {}

  async getKeyToReach(): Promise<unknown> {
    return undefined;
  }

  handleNewRows(): void {}

  tell(): void {}
}
