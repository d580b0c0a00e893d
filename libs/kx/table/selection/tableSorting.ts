/*
 * Keeps the one criterion that the table is sorted by, and mirrors it in the header cells as
 * icons, titles and aria-sort. A request goes through sort, which tells the application, shows the
 * new order at once and then has the data part fetch the rows in that order. The criterion counts
 * only for the data it was recorded with, so after the data is replaced the table is unsorted
 * until an order is shown again. Callers address columns by index, criteria by attribute name.
 */
import type { SortCriterion } from '../../providers/contract.ts';
import { tableClass } from '../classes.ts';
import type { TableHost } from '../host.ts';
import type { SortingPart } from '../parts.ts';

const classes = {
  none: tableClass.unsortedIcon,
  ascending: tableClass.ascendingIcon,
  descending: tableClass.descendingIcon,
} as const;

const glyphs = { none: 'arrow_upward', ascending: 'arrow_upward', descending: 'arrow_downward' } as const;

/** Sorts the data by a column, and shows the sort order in the header. */
export class TableSorting implements SortingPart {
  #criterion: SortCriterion | undefined;
  /** The data that was sorted. Other data has its own order. */
  #sortedData: unknown;

  constructor(private readonly host: TableHost) {}

  get sortedBy(): SortCriterion | undefined {
    return this.#sortedData === this.host.read('data') ? this.#criterion : undefined;
  }

  showOrder(criteria: readonly SortCriterion[] | null | undefined): void {
    this.#criterion = criteria?.[0];
    this.#sortedData = this.host.read('data');
    this.show();
  }

  toggle(column: number, event?: Event): void {
    const { sortedBy } = this;
    // An unsorted column becomes ascending, an ascending one descending, and a descending one
    // ascending again.
    const isAscending = sortedBy?.attribute === this.#attributeOf(column) && sortedBy?.direction === 'ascending';
    this.sort(column, isAscending ? 'descending' : 'ascending', event);
  }

  sort(column: number, direction: SortCriterion['direction'], event?: Event): void {
    const { parts, emit, columns } = this.host;
    const attribute = this.#attributeOf(column);
    // A request that fails one of these checks emits no event and leaves the header as it is.
    if (!attribute || columns.at(column)?.sortable !== 'enabled' || !parts.data.provider) return;
    emit('sort', event, { header: attribute, direction });
    this.showOrder([{ attribute, direction }]);
    void parts.data.fetchFirst('dataSort', [{ attribute, direction }]).then(() => {
      // Announces the resulting order, which is the previous one if the rows couldn't be sorted.
      if (parts.active.hasFocus) parts.announcer.announceActive();
    });
  }

  show(): void {
    const { frame, columns, translate } = this.host;
    const { sortedBy } = this;
    let isFound = false;
    for (const [index, column] of columns.all.entries()) {
      const cell = frame.headerCell(index);
      const container = cell?.querySelector<HTMLElement>(`.${tableClass.sortIconContainer}`);
      const icon = container?.firstElementChild;
      // Two columns can have the same attribute. Only the first of them is marked as sorted.
      const isSorted: boolean = !isFound && sortedBy !== undefined && sortedBy.attribute === this.#attributeOf(index);
      const state = isSorted ? (sortedBy?.direction ?? 'none') : 'none';
      isFound ||= isSorted;
      if (cell && column.sortable === 'enabled') cell.ariaSort = state;
      if (!container || !icon) continue;
      icon.classList.remove(...Object.values(classes));
      icon.classList.add(classes[state]);
      icon.classList.toggle('kx-disabled', !isSorted);
      icon.classList.toggle('kx-default', isSorted);
      icon.textContent = glyphs[state];
      // The title names the order that toggle would choose next, not the current one.
      container.title = translate(state === 'ascending' ? 'labelSortDsc' : 'labelSortAsc');
    }
  }

  hint(column: number, isShown: boolean): void {
    // Looks only for the unsorted icon, so that hovering can't change the icon of the sorted
    // column.
    const icon = this.host.frame.headerCell(column)?.querySelector(`.${tableClass.unsortedIcon}`);
    icon?.classList.toggle('kx-disabled', !isShown);
    icon?.classList.toggle('kx-enabled', isShown);
  }

  #attributeOf(column: number): string | undefined {
    const { sortProperty, field } = this.host.columns.at(column) ?? {};
    // A column that isn't found yields undefined, which makes sort return early.
    return sortProperty || field || undefined;
  }
}
