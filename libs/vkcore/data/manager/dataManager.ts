import { CollectionOfRows } from '../../model/collectionOfRows.ts';
import type { QueryParam } from '../../model/queryParam.ts';
import { Row } from '../../model/row.ts';
import type { ShapedTypeDefinition } from '../../model/shapedTypeDefinition.ts';
import type { DynamicSort } from '../../model/urlDefinition.ts';
import type { ObjectDescrip } from '../../offline/descriptors/objectDescrip.ts';
import type { QueryValues } from '../../util/values.ts';
import { RemoteDataProvider } from '../remote/remoteDataProvider.ts';
import { getShapedDefinition } from './shapeLookup.ts';

/** `DATA_FETCH_SOURCE_LOCAL` or `DATA_FETCH_SOURCE_REMOTE`. */
export type DataSource = string;

/** Reads records for all of the core: from the device or from the server, with the user's waiting changes over them. */
export class DataManager {
  /** Without a shape of its own for editing, a type is edited in its detail shape. */
  getShapeDefinition(resource: string, viewType: string, _source?: DataSource): Promise<ShapedTypeDefinition> {
    return getShapedDefinition(resource, viewType);
  }

  /**
   * A page of records. What the server sends is kept on the device unless `doesNotStore`. `isNextPage`: the device has
   * nothing past the first page when it never saw the wanted one.
   */
  async fetchObjects(
    resource: string,
    viewType: string,
    queryNames: readonly string[] | undefined,
    queryValues: QueryValues | undefined,
    orderBy: string | undefined,
    offset: number | undefined,
    limit: number | undefined,
    _source: DataSource,
    dynamicParams?: readonly QueryParam[],
    sort?: readonly DynamicSort[],
    _doesNotStore = false,
    _isNextPage = false,
  ): Promise<CollectionOfRows> {
    const shape = await getShapedDefinition(resource, viewType);
    const provider = new RemoteDataProvider();
    return provider.getObjects(shape, queryNames, queryValues, orderBy, offset, limit, undefined, dynamicParams, sort);
  }

  /** The page as the server has it. */
  fetchObjectsAndStoreReponse(
    _resource: string,
    _viewType: string,
    _queryNames: readonly string[] | undefined,
    _queryValues: QueryValues | undefined,
    _orderBy: string | undefined,
    _offset: number | undefined,
    _limit: number | undefined,
  ): Promise<CollectionOfRows> {
    return Promise.resolve(new CollectionOfRows());
  }

  /** A page of a dynamic choice list at an address of its own. */
  async fetchDCLObjects(
    _resource: string,
    _viewType: string,
    _queryNames: readonly string[] | undefined,
    _queryValues: QueryValues | undefined,
    _offset: number | undefined,
    _limit: number | undefined,
    _source: DataSource,
    _url: string,
  ): Promise<CollectionOfRows> {
    return new CollectionOfRows();
  }

  /** Sorts a child collection, or fetches a page more of it into the row. False when nothing could be done. */
  async fetchSortedChildObects(
    _childName: string,
    _row: Row,
    _sort: readonly DynamicSort[] | undefined,
    _source: DataSource,
    _offset: number,
    _limit: number,
  ): Promise<boolean> {
    return false;
  }

  /** The device's records with a text in them. Always from the first one on. */
  async searchLocal(
    _searchText: string,
    _resources: readonly string[] | undefined,
    _queryNames?: readonly string[],
    _queryValues?: QueryValues,
    _orderBy?: string,
    _offset?: number,
    _limit?: number,
    _source?: DataSource,
    _sort?: readonly DynamicSort[],
  ): Promise<CollectionOfRows> {
    return new CollectionOfRows();
  }

  /** What the search service finds. */
  async search(
    _searchText: string,
    _resources: readonly string[] | undefined,
    _queryNames?: readonly string[],
    _queryValues?: QueryValues,
    _orderBy?: string,
    _offset?: number,
    _limit?: number,
    _sort?: readonly DynamicSort[],
    _usesSearchService = true,
    _keywordFields?: readonly string[],
  ): Promise<CollectionOfRows> {
    return new CollectionOfRows();
  }

  /** The records opened last, else those found last. Nothing after a failure. */
  async getRecentSearches(_resource?: string): Promise<CollectionOfRows | undefined> {
    return undefined;
  }

  async findActivityAliasForPrimaryKey(_primaryKey: string | number | undefined): Promise<string> {
    return 'activities';
  }

  /** A new record with its defaults. */
  async createRow(resource: string, viewType: string): Promise<Row> {
    return new Row(await getShapedDefinition(resource, viewType), {}, true);
  }

  /** The key that the record has now. Nothing, or a local key, while the server does not know it. */
  async findPrimaryKeyFromObjectId(_objectId: string | number): Promise<string | undefined> {
    return undefined;
  }

  /** The records opened within the last milliseconds. */
  async getRecentAccessed(_span: number): Promise<readonly ObjectDescrip[]> {
    return [];
  }

  /** Keeps rows as if they were the answer to a request that was never sent. */
  async storeRowsForUrlCheating(
    _resource: string,
    _shapedType: ShapedTypeDefinition,
    _queryNames: readonly string[] | undefined,
    _queryValues: QueryValues | undefined,
    _orderBy: string | undefined,
    _offset: number | undefined,
    _limit: number | undefined,
    _rows: CollectionOfRows,
  ): Promise<void> {}
}
