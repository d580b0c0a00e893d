/*
 * Fulfils the active, selection, editing and sorting contracts without doing anything: the methods
 * change no state, and there is no current item, range or edited cell.
 */
import type { ActivePart, EditingPart, IndexRange, SelectionPart, SortingPart } from './parts.ts';
import type { GridCell } from './types.ts';

export class GridActive implements ActivePart {
  readonly current = undefined;

  async activate(): Promise<boolean> {
    return false;
  }

  show(): void {}

  shift(): void {}

  focus(): void {}
}

export class GridSelection implements SelectionPart {
  readonly ranges: readonly IndexRange[] = [];

  set(): void {}

  shift(): void {}

  show(_cells: Iterable<GridCell>): void {}
}

export class GridEditing implements EditingPart {
  readonly cell = undefined;

  async begin(): Promise<boolean> {
    return false;
  }

  /**
   * Succeeds because begin refuses every edit, so there is nothing to end.
   */
  async end(): Promise<boolean> {
    return true;
  }
}

export class GridSorting implements SortingPart {
  decorate(): void {}
}
