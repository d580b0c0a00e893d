import type {
  ContainsKeysResults,
  DataProvider,
  FetchByKeysParameters,
  FetchByKeysResults,
  FetchByOffsetParameters,
  FetchByOffsetResults,
  FetchListParameters,
  FetchListResult,
  Item,
} from './contract.ts';
import { mapOfKeys, setOfKeys } from './keys/collections.ts';
import { KeyAwareSet } from './keys/keyAwareSet.ts';

/** Provider whose rows can be found by iterating over them. */
export type RowSource<Key, Row> = Pick<DataProvider<Key, Row>, 'fetchFirst'>;

/** Yields every block, including the last one, which `for await` over the provider itself would skip. */
export async function* blocksOf<Key, Row>(
  source: RowSource<Key, Row>,
  parameters: FetchListParameters = {},
): AsyncGenerator<FetchListResult<Key, Row>, void, undefined> {
  const iterator = source.fetchFirst(parameters)[Symbol.asyncIterator]();
  for (let isOver = false; !isOver; ) {
    const { value, done } = await iterator.next();
    isOver = done;
    yield value;
  }
}

export function itemsOf<Key, Row>({
  data,
  metadata,
}: Pick<FetchListResult<Key, Row>, 'data' | 'metadata'>): readonly Item<Key, Row>[] {
  return metadata.flatMap((each, index) => {
    const row = data[index];
    return row === undefined ? [] : [{ data: row, metadata: each }];
  });
}

export async function fetchAll<Key, Row>(
  source: RowSource<Key, Row>,
  parameters: FetchListParameters = {},
): Promise<readonly Item<Key, Row>[]> {
  const rows = new ReadRows<Key, Row>();
  for await (const block of blocksOf(source, { size: -1, ...parameters })) rows.add(block);
  return rows.items;
}

/** Iterates over the rows until all keys are found. */
export async function findByKeys<Key, Row>(
  source: RowSource<Key, Row>,
  parameters: FetchByKeysParameters<Key>,
): Promise<FetchByKeysResults<Key, Row>> {
  const missing = new KeyAwareSet(parameters.keys);
  const found: (readonly [Key, Item<Key, Row>])[] = [];
  if (missing.size > 0) {
    for await (const block of blocksOf(source, { attributes: parameters.attributes })) {
      for (const item of itemsOf(block)) {
        if (missing.delete(item.metadata.key)) found.push([item.metadata.key, item]);
      }
      if (missing.size === 0) break;
    }
  }
  return { fetchParameters: parameters, results: mapOfKeys(found) };
}

export async function findKeys<Key, Row>(
  source: RowSource<Key, Row>,
  parameters: FetchByKeysParameters<Key>,
): Promise<ContainsKeysResults<Key>> {
  const { results } = await findByKeys(source, parameters);
  return { containsParameters: parameters, results: setOfKeys([...results.keys()]) };
}

/** Iterates over the rows up to the end of the range. */
export async function findByOffset<Key, Row>(
  source: RowSource<Key, Row>,
  parameters: FetchByOffsetParameters,
): Promise<FetchByOffsetResults<Key, Row>> {
  const { offset, ...listParameters } = parameters;
  const start = Math.max(0, offset);
  const end =
    listParameters.size !== undefined && listParameters.size > 0
      ? start + listParameters.size
      : Number.POSITIVE_INFINITY;
  const items: Item<Key, Row>[] = [];
  let isOver = true;
  for await (const block of blocksOf(source, listParameters)) {
    for (const item of itemsOf(block)) items.push(item);
    // If there are more rows than requested, the range isn't the last one.
    if (items.length > end) {
      isOver = false;
      break;
    }
  }
  return { fetchParameters: parameters, results: items.slice(start, end), done: isOver };
}

/** Collects rows. Skips rows that are read twice because others were inserted before them in the meantime. */
export class ReadRows<Key, Row> {
  readonly items: Item<Key, Row>[] = [];
  /** Only created for the second block, since most consumers need just one. */
  #keys: KeyAwareSet<Key> | undefined;

  /** Returns the number of new rows. */
  add(block: Pick<FetchListResult<Key, Row>, 'data' | 'metadata'>): number {
    const { items } = this;
    if (items.length > 0) this.#keys ??= keysOf(items);
    const keys = this.#keys;
    const added = keys ? itemsOf(block).filter((item) => isNew(item, keys)) : itemsOf(block);
    for (const item of added) {
      items.push(item);
      keys?.add(item.metadata.key);
    }
    return added.length;
  }
}

/** Returns the items that aren't among the known ones. */
export function findNewItems<Key, Row>(
  items: readonly Item<Key, Row>[],
  known: readonly Item<Key, Row>[],
): readonly Item<Key, Row>[] {
  const keys = keysOf(known);
  return items.filter((item) => isNew(item, keys));
}

const keysOf = <Key, Row>(items: readonly Item<Key, Row>[]) =>
  new KeyAwareSet<Key>(items.map(({ metadata }) => metadata.key));

/** Rows without a key can't be compared, so they always count as new. */
const isNew = <Key, Row>({ metadata: { key } }: Item<Key, Row>, keys: KeyAwareSet<Key>) =>
  key === undefined || !keys.has(key);
