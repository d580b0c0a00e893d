import { model } from 'vkcore';
import type { ListSort, Sort, SortChoice } from '../../records/list/listSort.ts';
import { readRememberedSort, rememberSort } from '../../records/list/rememberedSort.ts';
import type { RecordPage } from '../../records/list/rowSource.ts';
import { logGesture } from '../../shell/userActionLog.ts';
import { Constants } from '../../vocabulary/index.ts';

export interface OrderOptions {
  /** The screen's object name, for the usage log. */
  readonly objectName: string;
  readonly choices: ListSort;
  /** Key under which the order is stored. If undefined, the next visit starts with the default order. */
  readonly scope?: string;
}

/** The order of a list. `onChange` is called when the user chooses another one. */
export class ListOrder {
  readonly choices: ListSort;
  /** The order to request. Undefined for the server's default. */
  requested: Sort | undefined;
  /** The server's default order. */
  serverDefault: Sort | undefined;

  constructor(
    private readonly options: OrderOptions,
    private readonly onChange: () => void,
  ) {
    this.choices = options.choices;
    this.requested = options.scope === undefined ? undefined : readRememberedSort(options.scope);
  }

  toggleSortAttribute({ name: attribute }: SortChoice): void {
    const direction = this.choices.selectedSortDetails.peek()?.direction;
    const properties = { ...(direction && { direction }), attribute };
    logGesture(Constants.LIST_TOGGLE_SORT_ATTRIBUTE, this.options.objectName, properties);
    this.#request({ attribute, direction: 'descending' });
  }

  toggleSortDirection(): void {
    const { reversed } = this.choices;
    if (!reversed) return;
    logGesture(Constants.LIST_TOGGLE_SORT_DIRECTION, this.options.objectName, { ...reversed });
    this.#request(reversed);
  }

  /** Shows the order of an answer. Stores it only now, so that an order that the server rejects isn't used again. */
  acceptAnswer(page: RecordPage): void {
    if (!(page instanceof model.CollectionOfRows)) return;
    const { scope } = this.options;
    this.choices.select(this.choices.read(page.sort) ?? this.requested ?? this.serverDefault);
    if (scope !== undefined && this.requested && page.querySuccessful) rememberSort(scope, this.requested);
  }

  #request(sort: Sort): void {
    this.requested = sort;
    this.choices.select(sort);
    this.onChange();
  }
}
