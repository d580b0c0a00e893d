import type { SortCriterion } from '../../providers/contract.ts';
import type { TableHost } from '../host.ts';
import type { SortingPart } from '../parts.ts';

/** Sorts the data by a column, and shows by which. */
export class TableSorting implements SortingPart {
  readonly sortedBy: SortCriterion | undefined = undefined;

  constructor(protected readonly host: TableHost) {}

  toggle(): void {}

  sort(): void {}

  show(): void {}

  hint(): void {}
}
