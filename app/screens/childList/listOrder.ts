import { model } from 'vkcore';
import type { ListSort, Sort, SortChoice } from '../../records/list/listSort.ts';
import { readRememberedSort, rememberSort } from '../../records/list/rememberedSort.ts';
import type { RecordPage } from '../../records/list/rowSource.ts';
import { logGesture } from '../../shell/userActionLog.ts';
import { Constants } from '../../vocabulary/index.ts';

export interface OrderOptions {
  /** Of the screen, for the log of usage. */
  readonly objectName: string;
  readonly choices: ListSort;
  /** Under which the order is remembered. Without it, the next visit begins with the usual one. */
  readonly scope?: string;
}

/** The order of a list. `onChange` is called when the user chooses another one. */
export class ListOrder {
  readonly choices: ListSort;
  /** What requests ask for. Without it, the order is the server's. */
  asked: Sort | undefined;
  /** What the server does without being asked. */
  usual: Sort | undefined;

  constructor(
    private readonly options: OrderOptions,
    private readonly onChange: () => void,
  ) {
    this.choices = options.choices;
    this.asked = options.scope === undefined ? undefined : readRememberedSort(options.scope);
  }

  toggleSortAttribute({ name: attribute }: SortChoice): void {
    const direction = this.choices.selectedSortDetails.peek()?.direction;
    const facts = { ...(direction && { direction }), attribute };
    logGesture(Constants.LIST_TOGGLE_SORT_ATTRIBUTE, this.options.objectName, facts);
    this.#ask({ attribute, direction: 'descending' });
  }

  toggleSortDirection(): void {
    const { reversed } = this.choices;
    if (!reversed) return;
    logGesture(Constants.LIST_TOGGLE_SORT_DIRECTION, this.options.objectName, { ...reversed });
    this.#ask(reversed);
  }

  /** Shows the order of an answer. It is remembered only now, so that one which the server refuses does not come back. */
  take(page: RecordPage): void {
    if (!(page instanceof model.CollectionOfRows)) return;
    const { scope } = this.options;
    this.choices.select(this.choices.read(page.sort) ?? this.asked ?? this.usual);
    if (scope !== undefined && this.asked && page.querySuccessful) rememberSort(scope, this.asked);
  }

  #ask(sort: Sort): void {
    this.asked = sort;
    this.choices.select(sort);
    this.onChange();
  }
}
