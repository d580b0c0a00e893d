import { Constants } from '../../constants/index.ts';
import { MetadataProvider } from '../../definition/metadataProvider.ts';
import { getActiveResources } from '../../definition/resourceNames.ts';
import { orElse } from '../../log/attempts.ts';
import type { CollectionOfRows } from '../../model/collectionOfRows.ts';
import type { Row } from '../../model/row.ts';
import type { ShapedTypeDefinition } from '../../model/shapedTypeDefinition.ts';
import type { DynamicSort } from '../../model/urlDefinition.ts';
import type { ObjectDescrip } from '../../offline/descriptors/objectDescrip.ts';
import { PendingTransactionProcessor } from '../../offline/overlay/pendingTransactionProcessor.ts';
import { PersistenceManager } from '../../offline/persistenceManager.ts';
import { Runtime } from '../../runtime/runtime.ts';
import type { QueryValues, RecordValues } from '../../util/values.ts';
import { createLocalPage, toListRows } from '../local/localPage.ts';
import { searchDevice } from '../manager/deviceSearch.ts';
import { readWithQueue } from '../writes/staleReads.ts';

/** Moves the rows that are also in the preferred lists to the front, in the order of those lists. */
function moveToFront(collection: CollectionOfRows, ...preferred: readonly CollectionOfRows[]): CollectionOfRows {
  const rows = collection.rows;
  const rowsByKey = new Map(rows.map((row) => [row.getUniqueKey(), row]));
  const preferredRows = new Set(
    preferred.flatMap((list) => list.rows.flatMap((row) => rowsByKey.get(row.getUniqueKey()) ?? [])),
  );
  collection.setRows([...preferredRows, ...rows.filter((row) => !preferredRows.has(row))]);
  return collection;
}

/** Identifies a record, in the format of the server's list of recently opened records. */
interface RecordKey {
  readonly EntityName: string;
  readonly ObjectId: string | number;
}

/** The row's account, and the attribute in which records of the other type refer to it. */
interface SharedAccount {
  readonly attribute: string;
  readonly key: unknown;
}

const accounts = 'accounts';

/**
 * Provides lists of recently opened and favorite records from the device. Never rejects. The lists are empty if there
 * is no database, and undefined after an error, which is logged.
 */
export class SmartAccessDataProvider {
  static getInstance(): SmartAccessDataProvider {
    return Runtime.current.get(SmartAccessDataProvider);
  }

  /** Returns the records that the user opened within the last `span` milliseconds, or ever. The latest comes first. */
  getRecents(span?: number): Promise<CollectionOfRows | undefined> {
    return collect('_populateRecents', (manager) => manager.getRecents(span));
  }

  /** Returns the user's favorites and frequently opened records, best first. */
  getFavorites(resource?: string, searchText?: string): Promise<CollectionOfRows | undefined> {
    return collect('_populateFavorites', async (manager) =>
      manager.getFavorites(resource ? [resource] : await getActiveResources(), searchText),
    );
  }

  getUserMarkedFavorites(resources?: readonly string[], searchText?: string): Promise<CollectionOfRows | undefined> {
    return collect('getUserMarkedFavorites', (manager) => manager.getUserMarkedFavorites(resources, searchText));
  }

  /** Returns the records that the device has stored, and omits the others. */
  getLocalRecentItemsUsingKeys(keys: readonly RecordKey[]): Promise<CollectionOfRows | undefined> {
    return collect('getLocalRecentItems', (manager) => manager.getObjectsUsingObjectTypeAndPrimaryKeys(keys));
  }

  /** Returns the same rows, with recently opened and favorite records first. */
  async getSmartList(rows: CollectionOfRows, _isShared?: boolean): Promise<CollectionOfRows> {
    return this.reorderingList(rows, 'mergeWithFavoritesRecents');
  }

  /**
   * Finds stored records by text, without applying pending writes. Queries and a sort order are only used for a single
   * type.
   */
  search(
    searchText: string,
    limit?: number,
    resources: readonly string[] = [],
    _shape?: ShapedTypeDefinition,
    queryNames?: readonly string[],
    queryValues?: QueryValues,
    orderBy?: string,
    sort?: readonly DynamicSort[],
  ): Promise<CollectionOfRows | undefined> {
    const query = { searchText, limit, resources, queryNames, queryValues, orderBy, sort };
    return orUndefined('_populateSearchResults', () => searchDevice(query));
  }

  /**
   * Moves rows to the front. `mode` is "mergeWithFavorites" or "mergeWithFavoritesRecents". With any other mode, the
   * order stays the same.
   */
  async reorderingList(collection: CollectionOfRows, mode: string): Promise<CollectionOfRows> {
    if (mode === 'mergeWithFavorites') return this.mergeWithFavorites(await this.getFavorites(), collection);
    if (mode !== 'mergeWithFavoritesRecents') return collection;
    const [recents, favorites] = await Promise.all([this.getRecents(Constants.MS_IN_A_DAY), this.getFavorites()]);
    return this.mergeWithFavoritesRecents(recents, favorites, collection);
  }

  mergeWithFavorites(favorites: CollectionOfRows | undefined, collection: CollectionOfRows): CollectionOfRows {
    return favorites ? moveToFront(collection, favorites) : collection;
  }

  mergeWithFavoritesRecents(
    recents: CollectionOfRows | undefined,
    favorites: CollectionOfRows | undefined,
    collection: CollectionOfRows,
  ): CollectionOfRows {
    return recents && favorites ? moveToFront(collection, recents, favorites) : collection;
  }

  /** Whether records of the type `resource` can belong to the same account as the row. */
  async rowHasContextualItem(row: Row | undefined, resource: string | undefined): Promise<boolean> {
    return (await orUndefined('hasContextualItem', () => findSharedAccount(row, resource))) !== undefined;
  }

  /**
   * Limits a query for records of the type `resource` to the row's account. Changes `queryNames` and `queryValues` in
   * place.
   */
  async updateSmartListQuery(
    row: Row | undefined,
    resource: string | undefined,
    queryNames: string[] = [],
    queryValues: RecordValues = {},
  ): Promise<void> {
    const shared = await orUndefined('updateSmartListQuery', () => findSharedAccount(row, resource));
    if (!shared) return;
    if (!queryNames.includes(accounts)) queryNames.push(accounts);
    queryValues[shared.attribute] = shared.key;
  }
}

const orUndefined = <T>(operation: string, work: () => Promise<T>) =>
  orElse(`SmartAccessDataProvider ${operation} Error: `, undefined, work);

/** Returns stored records with the user's pending changes. */
function collect(
  operation: string,
  read: (manager: PersistenceManager) => Promise<readonly ObjectDescrip[]>,
): Promise<CollectionOfRows | undefined> {
  return orUndefined(operation, async () => {
    const manager = await PersistenceManager.getInstance();
    if (!manager.isDBCreated() && !manager.isNonSQL()) return createLocalPage([]);
    return readWithQueue(async () => {
      const page = createLocalPage(await toListRows(manager, await read(manager)));
      await PendingTransactionProcessor.getInstance().addPTQTransactionsToRows(page);
      return page;
    });
  });
}

async function findSharedAccount(row: Row | undefined, resource = ''): Promise<SharedAccount | undefined> {
  const type = (await MetadataProvider.getInstance()).findType(resource);
  const ownType = row?.getDefinition().typeDefinition;
  const accountKey = ownType?.resourceName === accounts ? ownType.primaryKey : undefined;
  const ownRelationship = accountKey
    ? { sourceKey: accountKey, targetKey: accountKey }
    : ownType?.getRelationships().get(accounts);
  const otherRelationship = type?.getRelationships().get(accounts);
  const key = ownRelationship && row?.get(ownRelationship.sourceKey);
  return key && ownRelationship.targetKey === otherRelationship?.targetKey
    ? { attribute: otherRelationship.sourceKey, key }
    : undefined;
}
