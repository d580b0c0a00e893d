import { Constants } from '../../constants/index.ts';
import { isOfflineReadEnabled } from '../../definition/offlineSwitches.ts';
import { isOnline } from '../../device/deviceInfoProvider.ts';
import { orElse } from '../../log/attempts.ts';
import { CollectionOfRows } from '../../model/collectionOfRows.ts';
import { Row } from '../../model/row.ts';
import { copyValues } from '../../model/snapshot.ts';
import type { DynamicSort } from '../../model/urlDefinition.ts';
import { getChildUrl } from '../../offline/overlay/childItems.ts';
import { PendingTransactionProcessor } from '../../offline/overlay/pendingTransactionProcessor.ts';
import { type ChildCollection, isChildCollection } from '../../util/values.ts';
import { LocalDataProvider } from '../local/localDataProvider.ts';
import { type ChildPage, RemoteDataProvider } from '../remote/remoteDataProvider.ts';
import { readFresh } from '../writes/staleReads.ts';
import type { DataSource } from './dataProviderChooser.ts';

interface ChildPageRequest {
  readonly row: Row;
  readonly childName: string;
  readonly sort: readonly DynamicSort[] | undefined;
  readonly offset: number;
  readonly limit: number;
}

/**
 * Sorts a child collection of the record. First adds a page of items if the collection is incomplete. Returns false if
 * there is no such page.
 */
export const sortChildren = (request: ChildPageRequest, source: DataSource): Promise<boolean> =>
  orElse('Error fetchSortedChildObects: ', false, async () => {
    const { row, childName, sort } = request;
    const collection = row.get(childName);
    const isWhole = isChildCollection(collection) && !collection.hasMore;
    const addItems = source === Constants.DATA_FETCH_SOURCE_LOCAL ? addStoredPage : addServerPage;
    if (!isWhole && !(await addItems(request))) return false;
    row.sortChildList(childName, sort);
    return true;
  });

async function addStoredPage({ row, childName, sort, offset, limit }: ChildPageRequest): Promise<boolean> {
  // The first items came with the record, and were stored unsorted.
  const isFirstPage = offset <= 0 && !sort?.length;
  const url = isFirstPage
    ? getChildUrl(row, childName)
    : new RemoteDataProvider().generateChildURL(row, childName, sort, offset, limit);
  const resource = row._getResourceName();
  const items = await new LocalDataProvider().getLargeChildObjectList(row, childName, resource, url, isOnline());
  if (items.length === 0) return false;
  await addPage(row, childName, { items, hasMore: true, offset, limit });
  return true;
}

function addServerPage(request: ChildPageRequest): Promise<boolean> {
  const { row, childName, sort, offset, limit } = request;
  const load = () => new RemoteDataProvider().getSortedChildObjects(row, childName, sort, offset, limit);
  return readFresh(load, (page) => addAndStorePage(request, page));
}

async function addAndStorePage({ row, childName }: ChildPageRequest, page: ChildPage | undefined): Promise<boolean> {
  if (!page) return false;
  await addPage(row, childName, page.data);
  const collection = row.get(childName);
  // If all items of the page were already known, merging it doesn't update `hasMore`.
  if (isChildCollection(collection) && page.data.hasMore === false) collection.hasMore = false;
  if (await isOfflineReadEnabled()) {
    await orElse('Failed to store a page of child items: ', undefined, () =>
      new LocalDataProvider().storeLargeChildList(row, childName, page.data, page.url),
    );
  }
  return true;
}

/** Adds the items with the user's pending changes. The page itself isn't changed, because the device stores it. */
async function addPage(row: Row, childName: string, page: ChildCollection): Promise<void> {
  // The record's pending changes were applied before it had these items.
  const pageRow = new Row(row.getDefinition(), copyValues({ [childName]: page }));
  pageRow.setPrimaryKeyValue(row.getPrimaryKeyValue());
  pageRow.setIsFavorite(row.isFavorite());
  const pageRows = Object.assign(new CollectionOfRows(), { rows: [pageRow] });
  await PendingTransactionProcessor.getInstance().addPTQTransactionsToRows(pageRows);
  const changedPage = pageRow.get(childName);
  row.mergeChildren(childName, isChildCollection(changedPage) ? changedPage : page);
}
