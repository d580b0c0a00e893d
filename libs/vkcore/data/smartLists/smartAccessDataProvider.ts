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

/** Puts those rows first that other lists have too, in the order of these lists. */
function moveToFront(collection: CollectionOfRows, ...preferred: readonly CollectionOfRows[]): CollectionOfRows {
  const rows = collection.getRows();
  const byKey = new Map(rows.map((row) => [row.getUniqueKey(), row]));
  const first = new Set(
    preferred.flatMap((list) => list.getRows().flatMap((row) => byKey.get(row.getUniqueKey()) ?? [])),
  );
  collection.setRows([...first, ...rows.filter((row) => !first.has(row))]);
  return collection;
}

/** A record as the server lists what the user opened. */
interface RecordKey {
  readonly EntityName: string;
  readonly ObjectId: string | number;
}

/** How records of one type come to those of another by the account that they share. */
interface SharedAccount {
  readonly attribute: string;
  readonly key: unknown;
}

const accounts = 'accounts';

/**
 * Lists that the device makes of what the user opened and marked. No operation fails: a list is empty while there is no
 * database, and there is none after a failure, which the log tells.
 */
export class SmartAccessDataProvider {
  static getInstance(): SmartAccessDataProvider {
    return Runtime.current.get(SmartAccessDataProvider);
  }

  /** The records that the user opened within the last milliseconds, or ever, the latest first. */
  getRecents(span?: number): Promise<CollectionOfRows | undefined> {
    return collect('_populateRecents', (manager) => manager.getRecents(span));
  }

  /** The records that the user marked or opens often, the best first. */
  getFavorites(resource?: string, searchText?: string): Promise<CollectionOfRows | undefined> {
    return collect('_populateFavorites', async (manager) =>
      manager.getFavorites(resource ? [resource] : await getActiveResources(), searchText),
    );
  }

  getUserMarkedFavorites(resources?: readonly string[], searchText?: string): Promise<CollectionOfRows | undefined> {
    return collect('getUserMarkedFavorites', (manager) => manager.getUserMarkedFavorites(resources, searchText));
  }

  /** The cached ones of these records. */
  getLocalRecentItemsUsingKeys(keys: readonly RecordKey[]): Promise<CollectionOfRows | undefined> {
    return collect('getLocalRecentItems', (manager) => manager.getObjectsUsingObjectTypeAndPrimaryKeys(keys));
  }

  /** The same rows, with recents and favourites first. */
  async getSmartList(rows: CollectionOfRows, _isShared?: boolean): Promise<CollectionOfRows> {
    return this.reorderingList(rows, 'mergeWithFavoritesRecents');
  }

  /** The cached records with a text in them, without the waiting writes. Queries and an order count for a single type. */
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
    return orNothing('_populateSearchResults', () => searchDevice(query));
  }

  /** `mode`: "mergeWithFavorites" or "mergeWithFavoritesRecents". Any other one leaves the rows where they are. */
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

  /** Whether records of the other type can belong to the same account as the row. */
  async rowHasContextualItem(row: Row | undefined, resource: string | undefined): Promise<boolean> {
    return (await orNothing('hasContextualItem', () => findSharedAccount(row, resource))) !== undefined;
  }

  /** Narrows a query of the other type to the row's account. Changes the names and the values. */
  async updateSmartListQuery(
    row: Row | undefined,
    resource: string | undefined,
    queryNames: string[] = [],
    queryValues: RecordValues = {},
  ): Promise<void> {
    const shared = await orNothing('updateSmartListQuery', () => findSharedAccount(row, resource));
    if (!shared) return;
    if (!queryNames.includes(accounts)) queryNames.push(accounts);
    queryValues[shared.attribute] = shared.key;
  }
}

const orNothing = <T>(operation: string, work: () => Promise<T>) =>
  orElse(`SmartAccessDataProvider ${operation} Error: `, undefined, work);

/** The cached records as the user left them. */
function collect(
  operation: string,
  read: (manager: PersistenceManager) => Promise<readonly ObjectDescrip[]>,
): Promise<CollectionOfRows | undefined> {
  return orNothing(operation, async () => {
    const manager = await PersistenceManager.getInstance();
    if (!manager.isDBCreated() && !manager.isNonSQL()) return createLocalPage([]);
    const page = createLocalPage(await toListRows(manager, await read(manager)));
    await PendingTransactionProcessor.getInstance().addPTQTransactionsToRows(page);
    return page;
  });
}

async function findSharedAccount(row: Row | undefined, resource = ''): Promise<SharedAccount | undefined> {
  const type = (await MetadataProvider.getInstance()).findType(resource);
  const own = row?.getDefinition().typeDefinition.getRelationships().get(accounts);
  const others = type?.getRelationships().get(accounts);
  const key = own && row?.get(own.sourceKey);
  return key && own.targetKey === others?.targetKey ? { attribute: others.sourceKey, key } : undefined;
}
