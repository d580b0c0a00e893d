import { keyReader } from '../array/rowTable.ts';
import type {
  Capabilities,
  ContainsKeysResults,
  DataProvider,
  FetchByKeysParameters,
  FetchByKeysResults,
  FetchByOffsetParameters,
  FetchByOffsetResults,
  FetchListIterable,
  FetchListIterator,
  FetchListParameters,
  Item,
  ItemMetadata,
  ProviderOptions,
  SortCriterion,
} from '../contract.ts';
import {
  type AdditionPart,
  type DataProviderEvents,
  DataProviderMutationEvent,
  DataProviderRefreshEvent,
  type MutationPart,
  type RefreshDetail,
} from '../events.ts';
import { ProviderEventTarget } from '../eventTarget.ts';
import type { FilterOptions } from '../filter/definition.ts';
import { filterOf } from '../filter/filterFactory.ts';
import { findByKeys, itemsOf } from '../iteration.ts';
import { mapOfKeys, setOfKeys } from '../keys/collections.ts';
import { type Reader, ReaderPositions } from '../readerPositions.ts';
import { RESTFetchCall } from './restFetchCall.ts';
import type { RestRows, RestTransforms } from './transforms.ts';

type ServiceCapabilities = Pick<Capabilities, 'sort' | 'filter' | 'fetchByKeys' | 'fetchByOffset'>;

export interface RESTDataProviderOptions<Row = unknown> extends ProviderOptions, FilterOptions {
  readonly url: string;
  readonly transforms: RestTransforms<Row>;
  /** Capabilities of the service. */
  readonly capabilities?: Partial<ServiceCapabilities>;
  /** Field that contains a row's key, if the service doesn't send keys. Without it, the row itself is its key. */
  readonly keyAttributes?: string | undefined;
  /** Number of rows after which an iteration ends. The last block can exceed it. */
  readonly iterationLimit?: number | undefined;
}

type Complete<Part extends MutationPart> = Part & Required<Pick<Part, 'data' | 'metadata' | 'indexes'>>;

/** Change of rows at the service, with all the data that listeners need. */
export interface CompleteMutation<Row = unknown> {
  readonly remove?: Complete<MutationPart<unknown, Row>>;
  readonly add?: Complete<AdditionPart<unknown, Row>> & Required<Pick<AdditionPart, 'addBeforeKeys'>>;
  readonly update?: Complete<MutationPart<unknown, Row>>;
}

const defaultSize = 25;
/** Block size for callers that request all rows, since many services refuse to send them in one response. */
const largeSize = 200;

function blockSizeOf({ size = defaultSize }: FetchListParameters): number {
  return size > 0 ? size : largeSize;
}

/** Returns the consumer's criteria, followed by the implicit ones of the service. */
function mergeSortCriteria(
  requested: readonly SortCriterion[] | null | undefined,
  implicit: readonly SortCriterion[] = [],
): readonly SortCriterion[] {
  const requestedCriteria = requested ?? [];
  return [
    ...requestedCriteria,
    ...implicit.filter(({ attribute }) => !requestedCriteria.some((criterion) => criterion.attribute === attribute)),
  ];
}

/** Provides the rows of a REST service. Transforms create the requests and read the responses. */
export class RESTDataProvider<Row = unknown>
  extends ProviderEventTarget<DataProviderEvents<unknown, Row>>
  implements DataProvider<unknown, Row>
{
  readonly #capabilities: Partial<Capabilities>;
  readonly #keyOf: (row: Row) => unknown;
  readonly #positions = new ReaderPositions();
  #totalSize = -1;
  /** Request the blocks again that are being read. */
  readonly #rereads = new Set<() => void>();

  constructor(readonly options: RESTDataProviderOptions<Row>) {
    super();
    this.#keyOf = options.keyAttributes === undefined ? (row) => row : keyReader(options.keyAttributes);
    this.#capabilities = {
      fetchByKeys: { implementation: 'iteration' },
      fetchByOffset: { implementation: 'iteration' },
      ...options.capabilities,
      fetchFirst: { iterationSpeed: 'delayed', caching: 'none', iterateAfterDone: 'allowed' },
      fetchCapability: { caching: 'none' },
    };
  }

  fetchFirst(parameters: FetchListParameters = {}): FetchListIterable<unknown, Row> {
    return {
      [Symbol.asyncIterator]: () =>
        this.#iterate(parameters, this.#positions.begin(parameters.clientId ?? Symbol('iteration'), 0)),
    };
  }

  async fetchByKeys(parameters: FetchByKeysParameters): Promise<FetchByKeysResults<unknown, Row>> {
    if (!parameters?.keys) throw new Error('"keys" is a required parameter');
    const implementation = this.getCapability('fetchByKeys')?.implementation;
    if (implementation !== 'lookup' && implementation !== 'batchLookup') return findByKeys(this, parameters);
    const requests =
      implementation === 'lookup' ? [...parameters.keys].map((key) => setOfKeys([key])) : [parameters.keys];
    const answers = await Promise.all(requests.map((keys) => this.#lookUp({ ...parameters, keys })));
    return {
      fetchParameters: parameters,
      results: mapOfKeys(answers.flat().map((item) => [item.metadata.key, item])),
    };
  }

  async containsKeys(parameters: FetchByKeysParameters): Promise<ContainsKeysResults> {
    const { results } = await this.fetchByKeys(parameters);
    return { containsParameters: parameters, results: setOfKeys([...results.keys()]) };
  }

  /** Without random access, the end is only known after an iteration has passed the last row. */
  async fetchByOffset(parameters: FetchByOffsetParameters): Promise<FetchByOffsetResults<unknown, Row>> {
    if (!parameters) throw new Error('"offset" is a required parameter');
    const { offset, ...listParameters } = parameters;
    const start = Math.max(0, offset || 0);
    const end = listParameters.size === -1 ? Number.POSITIVE_INFINITY : start + blockSizeOf(listParameters);
    const isRandomAccess = this.getCapability('fetchByOffset')?.implementation === 'randomAccess';
    const readStart = isRandomAccess ? start : 0;
    // This reader isn't registered: the offset of a range stays the same when rows before it are added or removed.
    const reader: Reader = { position: { offset: readStart, hasMore: true } };
    const iterator = this.#iterate(listParameters, reader, isRandomAccess);
    const items: Item<unknown, Row>[] = [];
    let isOver = false;
    while (!isOver && readStart + items.length < end) {
      const { value, done } = await iterator.next();
      for (const item of itemsOf(value)) items.push(item);
      isOver = done || (isRandomAccess && !reader.position.hasMore);
    }
    return {
      fetchParameters: parameters,
      results: items.slice(start - readStart, end - readStart),
      // The service may send more rows than requested.
      done: isOver && readStart + items.length <= end,
    };
  }

  async getTotalSize(): Promise<number> {
    return this.#totalSize;
  }

  /** A total of 0 may be the result of a filter, or outdated. */
  isEmpty(): 'no' | 'unknown' {
    return this.#totalSize > 0 ? 'no' : 'unknown';
  }

  getCapability<Name extends keyof Capabilities>(name: Name): Capabilities[Name] | null {
    return this.#capabilities[name] ?? null;
  }

  /** Call this after changing rows at the service. Iterations then continue without missing or repeating a row. */
  mutate(detail: CompleteMutation<Row>): void {
    this.#positions.adjust(detail.remove?.indexes ?? [], detail.add?.indexes ?? []);
    if (detail.remove || detail.add) for (const reread of this.#rereads) reread();
    this.dispatchEvent(new DataProviderMutationEvent(detail));
  }

  /** Call this instead of `mutate` if the exact changes are unknown. */
  refresh(detail?: RefreshDetail): void {
    this.dispatchEvent(new DataProviderRefreshEvent(detail));
  }

  /** With random access, only the service decides which row is the last one: the iteration limit doesn't apply. */
  #iterate(parameters: FetchListParameters, reader: Reader, isRandomAccess = false): FetchListIterator<unknown, Row> {
    const { iterationLimit = Number.POSITIVE_INFINITY, implicitSort } = this.options;
    // Requests all blocks in the same order, even if the criteria in `parameters` are replaced below.
    const { sortCriteria } = parameters;
    let rowCount = 0;
    let wasEmpty = false;
    return {
      next: async () => {
        const { position } = reader;
        if (!position.hasMore) return { value: { fetchParameters: parameters, data: [], metadata: [] }, done: true };
        const { start, rows } = await this.#readCurrent(async () => {
          const { offset } = position;
          return { start: offset, rows: await this.#fetchBlock({ ...parameters, sortCriteria }, offset) };
        });
        const { data, totalSize } = rows;
        // After another change, the next block may repeat a row, but must not omit one.
        position.offset = Math.min(start, position.offset) + data.length;
        const hasMore =
          rows.hasMore ?? (isRandomAccess && totalSize !== undefined ? position.offset < totalSize : undefined);
        position.hasMore = hasMore === true;
        rowCount += data.length;
        // Ends the iteration if the service repeatedly announces more rows but sends none.
        const isStuck = wasEmpty && data.length === 0;
        wasEmpty = data.length === 0;
        const merged = mergeSortCriteria(sortCriteria, implicitSort);
        // Consumers read the actual order of the rows from their own parameters.
        if (merged.length > 0) Reflect.set(parameters, 'sortCriteria', merged);
        // If the service says that no more rows follow, an empty block follows and ends the iteration. If it says
        // nothing about more rows, the current block ends it.
        const canContinue = hasMore === true || (hasMore === false && data.length > 0);
        return {
          value: { fetchParameters: parameters, data, metadata: this.#metadataOf(rows) },
          done: !canContinue || isStuck || (!isRandomAccess && rowCount >= iterationLimit),
        };
      },
    };
  }

  /**
   * If rows are added or removed in the meantime, it's unknown whether the service has read its rows before or after the
   * change. They are then requested again, without waiting for the first response. Only once, because rows may change
   * faster than the service responds.
   */
  async #readCurrent<Result>(read: () => Promise<Result>): Promise<Result> {
    let rereading: Promise<Result> | undefined;
    const reread = () => {
      this.#rereads.delete(reread);
      rereading = read();
      // It may fail before the first response arrives.
      rereading.catch(() => {});
    };
    this.#rereads.add(reread);
    const reading = read();
    await Promise.allSettled([reading]);
    this.#rereads.delete(reread);
    return rereading ?? reading;
  }

  async #fetchBlock(parameters: FetchListParameters, offset: number): Promise<RestRows<Row>> {
    const { url, transforms, textFilterAttributes } = this.options;
    const { filterCriterion } = parameters;
    const rows = await new RESTFetchCall({
      fetchType: 'fetchFirst',
      fetchParameters: {
        ...parameters,
        offset,
        size: blockSizeOf(parameters),
        ...(filterCriterion && { filterCriterion: filterOf(filterCriterion, { textFilterAttributes }) }),
      },
      fetchOptions: { textFilterAttributes },
      url,
      transforms,
    }).fetch();
    if (rows.totalSize !== undefined && Number.isInteger(rows.totalSize)) this.#totalSize = rows.totalSize;
    return rows;
  }

  async #lookUp(fetchParameters: FetchByKeysParameters): Promise<readonly Item<unknown, Row>[]> {
    const { url, transforms } = this.options;
    const rows = await new RESTFetchCall({ fetchType: 'fetchByKeys', fetchParameters, url, transforms }).fetch();
    return itemsOf({ data: rows.data, metadata: this.#metadataOf(rows) });
  }

  #metadataOf({ data, keys, metadata }: RestRows<Row>): readonly ItemMetadata[] {
    return data.map((row, index) => ({ key: keys?.[index] ?? this.#keyOf(row), ...metadata?.[index] }));
  }
}
