/*
 * Serves the rows of a plain or observable array by page, offset or key, and reports changes as
 * events. Requests read a table of keyed rows, and lists pass through a view that filters and
 * sorts them. While there are listeners, each change of an observable array replaces the table,
 * and the difference between the old and the new table becomes a mutation or a refresh. Without
 * listeners, the table is brought up to date when a request needs it. Open iterations notice a new
 * table and move their offset to match.
 */
import { isEmpty } from '../../kernel/equality.ts';
import { isObservable, type ReadonlyObservable } from '../../observable/index.ts';
import type {
  Capabilities,
  ContainsKeysResults,
  DataProvider,
  FetchByKeysParameters,
  FetchByKeysResults,
  FetchByOffsetParameters,
  FetchByOffsetResults,
  FetchListIterable,
  FetchListParameters,
  ProviderOptions,
} from '../contract.ts';
import { type DataProviderEvents, DataProviderMutationEvent, DataProviderRefreshEvent } from '../events.ts';
import { ProviderEventTarget } from '../eventTarget.ts';
import type { FilterOptions } from '../filter/definition.ts';
import { filterOf } from '../filter/filterFactory.ts';
import { AttributeFilterOperator } from '../filter/operators.ts';
import { mapOfKeys, setOfKeys } from '../keys/collections.ts';
import { KeyAwareSet } from '../keys/keyAwareSet.ts';
import { KeyMap } from '../keys/keyMap.ts';
import { isSameQuery, type Query, queryOf } from '../query.ts';
import { sortItems } from '../sort.ts';
import { changesBetween, mutationOf, offsetAfterChange } from './changes.ts';
import { FoundItems } from './foundItems.ts';
import { type KeyReader, keyReader, type RowItem, RowTable } from './rowTable.ts';

export interface ArrayDataProviderOptions extends ProviderOptions, FilterOptions {
  /** Field that contains a row's key. Without it, the rows are numbered. */
  readonly keyAttributes?: string | undefined;
}

const capabilities: Partial<Capabilities> = {
  fetchByKeys: { implementation: 'lookup' },
  fetchByOffset: { implementation: 'randomAccess' },
  fetchFirst: { iterationSpeed: 'immediate', caching: 'all', iterateAfterDone: 'notAllowed' },
  sort: { attributes: 'multiple' },
  filter: {
    operators: [...Object.values(AttributeFilterOperator.AttributeOperator), '$and', '$or'],
    textFilter: {},
  },
};

/**
 * A plain array can't announce changes. It is recognized by identity, so editing it in place
 * doesn't lead to a new table.
 */
export type RowArray<Row> = readonly Row[] | ReadonlyObservable<readonly Row[]>;

/** Rows that a consumer has requested, in the requested order. */
interface View<Row> {
  /**
   * Tells whether the view is outdated: a change of the rows creates another table object.
   */
  readonly table: RowTable<Row>;
  readonly query: Query;
  readonly items: FoundItems<Row>;
}

/**
 * A missing, zero or negative size means all remaining rows: endOf(3, 3) is 6, but endOf(3) is
 * infinite.
 */
function endOf(start: number, size = -1): number {
  return size > 0 ? start + size : Number.POSITIVE_INFINITY;
}

/** Provides the rows of an array. If the array is observable, changes are reported. */
export class ArrayDataProvider<Row = unknown>
  extends ProviderEventTarget<DataProviderEvents<unknown, Row>>
  implements DataProvider<unknown, Row>
{
  readonly options: ArrayDataProviderOptions;
  readonly #source: RowArray<Row>;
  readonly #keyOf: KeyReader<Row>;
  #table: RowTable<Row> | undefined;
  #isFollowing = false;
  /**
   * Spares fetchByOffset from filtering and sorting again for each page of the same query. Only
   * the latest view is kept, whichever method created it.
   */
  #lastView: View<Row> | undefined;

  /**
   * Subclasses can pass their own keyOf, so that several providers agree on the keys of the same
   * rows.
   */
  constructor(
    rows: RowArray<Row>,
    options: ArrayDataProviderOptions = {},
    keyOf = keyReader<Row>(options.keyAttributes),
  ) {
    super();
    this.#source = rows;
    this.options = options;
    this.#keyOf = keyOf;
  }

  /**
   * Nothing is read before the first call of next. Each iterator has its own view and offset, so
   * iterations don't disturb each other.
   */
  fetchFirst(parameters: FetchListParameters = {}): FetchListIterable<unknown, Row> {
    return {
      [Symbol.asyncIterator]: () => {
        let view: View<Row> | undefined;
        let offset = 0;
        const iteration = {
          // Moves an iteration to the current table. If 3 rows were read, and then the row at
          // position 0 is removed and one is added at position 1, the offset goes from 3 to 2 and
          // back to 3. If the lists have no row in common, reading restarts at 0.
          catchUp: () => {
            const table = this.#getTable();
            if (!view || view.table === table) return;
            const { items } = view;
            view = this.#createView(table, parameters);
            offset = offsetAfterChange(offset, items.all, view.items.all);
          },
        };
        return {
          next: async () => {
            if (!view) this.openIterations.begin(iteration, parameters.clientId);
            // Must come before the page is read, since the offset belongs to the old view until
            // then. On the first call there is no view yet, and this does nothing.
            iteration.catchUp();
            view ??= this.#createView(this.#getTable(), parameters);
            const items = view.items.between(offset, endOf(offset, parameters.size));
            // Counts the rows returned rather than the size, which may be missing or larger than
            // the rest.
            offset += items.length;
            const [data, metadata] = [items.map((item) => item.data), items.map((item) => item.metadata)];
            // Looks one row ahead, so done arrives with the last rows and no empty page follows.
            // With 10 rows and size 3, the fourth page has one row and is done. An empty list
            // gives one empty page that is done.
            const done = !view.items.hasAt(offset);
            if (done) this.openIterations.end(iteration);
            return { value: { fetchParameters: parameters, data, metadata }, done };
          },
        };
      },
    };
  }

  async fetchByOffset(parameters: FetchByOffsetParameters): Promise<FetchByOffsetResults<unknown, Row>> {
    const table = this.#getTable();
    const lastView = this.#lastView;
    // A view is reusable only for the same table and an equal query, or results could be outdated
    // or filtered differently.
    const isSame = lastView?.table === table && isSameQuery(lastView.query, parameters);
    const { items } = isSame ? lastView : this.#createView(table, parameters);
    // A negative offset would make slice count from the end.
    const start = Math.max(0, parameters.offset);
    const end = endOf(start, parameters.size);
    // Without a size, end is infinite and no item can exist there, so the result is done.
    return { fetchParameters: parameters, results: items.between(start, end), done: !items.hasAt(end) };
  }

  async fetchByKeys(parameters: FetchByKeysParameters): Promise<FetchByKeysResults<unknown, Row>> {
    // Keys that aren't found are left out of the result, instead of being mapped to undefined.
    const found = [...parameters.keys].flatMap((key) => {
      const item = this.itemOf(key);
      return item ? [[key, item] as const] : [];
    });
    return { fetchParameters: parameters, results: mapOfKeys(found) };
  }

  async containsKeys(parameters: FetchByKeysParameters): Promise<ContainsKeysResults> {
    const found = [...parameters.keys].filter((key) => this.itemOf(key));
    return { containsParameters: parameters, results: setOfKeys(found) };
  }

  /**
   * Counts all rows of the array, regardless of the filters of any request.
   */
  async getTotalSize(): Promise<number> {
    return this.#getTable().size;
  }

  isEmpty(): 'yes' | 'no' {
    return this.#getTable().size === 0 ? 'yes' : 'no';
  }

  getCapability<Name extends keyof Capabilities>(name: Name): Capabilities[Name] | null {
    return capabilities[name] ?? null;
  }

  createOptimizedKeySet<Key>(initialKeys?: Iterable<Key>): Set<Key> {
    return new KeyAwareSet(initialKeys);
  }

  createOptimizedKeyMap<Key, Value>(initialEntries?: Iterable<readonly [Key, Value]>): Map<Key, Value> {
    return new KeyMap(initialEntries);
  }

  /**
   * Both key lookups go through this method, so a subclass can extend them to more rows by
   * overriding it.
   */
  protected itemOf(key: unknown): RowItem<Row> | undefined {
    return this.#getTable().itemOf(key);
  }

  protected override follow(): (() => void) | undefined {
    const source = this.#source;
    if (!isObservable(source)) return undefined;
    // The table must be current before following starts, because from then on it's returned
    // without a look at the source. It's also what the first change is compared with.
    this.#getTable();
    this.#isFollowing = true;
    const unsubscribe = source.subscribe((rows) => this.#replaceRows(rows));
    return () => {
      unsubscribe();
      this.#isFollowing = false;
    };
  }

  /**
   * While the array is observed, returns the rows of the last event, so that listeners never see a change before its
   * event.
   */
  #getTable(): RowTable<Row> {
    if (this.#table && this.#isFollowing) return this.#table;
    const rows = isObservable(this.#source) ? this.#source.peek() : this.#source;
    if (this.#table?.rows !== rows) {
      // Deriving the table from the previous one lets rows without a key field keep their numbers.
      this.#table = this.#table?.with(rows) ?? RowTable.of(rows, this.#keyOf);
    }
    return this.#table;
  }

  #replaceRows(rows: readonly Row[]): void {
    // Still returns the old rows, since the source isn't consulted while it's followed.
    const previousTable = this.#getTable();
    if (previousTable.rows === rows) {
      // The array was changed in place, so it's unknown which rows have changed.
      this.#table = RowTable.of(rows, this.#keyOf);
      this.dispatchEvent(new DataProviderRefreshEvent());
      return;
    }
    // Replaced before any event is dispatched, so listeners that fetch at once get the new rows.
    this.#table = previousTable.with(rows);
    const changes = changesBetween(previousTable.items, this.#table.items);
    // No detail means a refresh: either no row is left to build on, or several changed rows share
    // a key. An empty detail, as after assigning a copy of the array, causes no event at all.
    const detail = changes.hasNoCommonRow ? undefined : mutationOf(changes);
    if (!detail) this.dispatchEvent(new DataProviderRefreshEvent());
    else if (!isEmpty(detail)) this.dispatchEvent(new DataProviderMutationEvent(detail));
  }

  #createView(table: RowTable<Row>, parameters: FetchListParameters): View<Row> {
    const query = queryOf(parameters);
    const filter = query.filterCriterion ? filterOf(query.filterCriterion, this.options) : undefined;
    // Rows are filtered on demand, so a short page of a long list tests only as many rows as it
    // needs.
    let items = new FoundItems((count) => table.readAtLeast(count), filter && (({ data }) => filter.filter(data)));
    if (query.sortCriteria?.length) {
      // Sorting needs every match, so the filter runs over the whole table here. The sorted items
      // have already passed it and get a view without a filter.
      const sorted = sortItems(items.all, query.sortCriteria);
      items = new FoundItems(() => sorted);
    }
    this.#lastView = { table, query, items };
    return this.#lastView;
  }
}
