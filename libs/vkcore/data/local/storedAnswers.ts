import type { CollectionOfRows } from '../../model/collectionOfRows.ts';
import type { ShapedPage } from '../../model/recordPage.ts';
import { Row } from '../../model/row.ts';
import { UrlDescrip } from '../../offline/descriptors/urlDescrip.ts';
import { getChildType, getChildUrl } from '../../offline/overlay/childItems.ts';
import type { PersistenceManager } from '../../offline/persistenceManager.ts';
import { createFaultMarker } from '../../util/faultMarker.ts';
import type { ChildCollection, RecordValues } from '../../util/values.ts';
import { getPageKey } from '../remote/pageUrl.ts';

/** Returns the ID under which to store an answer. Undefined if the device has no space for it. */
export function registerAnswer(
  manager: PersistenceManager,
  properties: Partial<UrlDescrip> & Pick<UrlDescrip, 'url' | 'objectType'>,
): Promise<number | undefined> {
  return manager.addUrl(Object.assign(new UrlDescrip(), properties));
}

export async function storePage(
  manager: PersistenceManager,
  answer: CollectionOfRows,
  page: ShapedPage,
): Promise<void> {
  const { typeDefinition: type, viewType } = page.shape;
  const properties = { url: getPageKey(page), objectType: type.resourceName, hasMore: answer.hasMore };
  const urlId = await registerAnswer(manager, properties);
  if (urlId === undefined) return;
  const rows = answer.rows;
  const [row, ...others] = rows;
  const values =
    row && others.length === 0 ? [await storeLargeChildLists(manager, row)] : rows.map((each) => each.currentValues);
  await manager.storeObjects(urlId, values, type, viewType === 'list');
}

/** Stores child collections separately if the server has more of their items, and returns the remaining values. */
async function storeLargeChildLists(manager: PersistenceManager, row: Row): Promise<RecordValues> {
  const values = { ...row.currentValues };
  const storing = row.getChildrenWithHasMore().map(async ({ childName, childValue }) => {
    // Must finish before the record is stored, because the record refers to these items.
    const isStored = await storeChildList(manager, row, childName, childValue, getChildUrl(row, childName));
    if (isStored) values[childName] = createFaultMarker();
  });
  await Promise.all(storing);
  return values;
}

/** Returns false if the collection can't be stored separately from its record. */
export async function storeChildList(
  manager: PersistenceManager,
  row: Row,
  childName: string,
  { items, hasMore = false }: ChildCollection,
  url: string | undefined,
): Promise<boolean> {
  const type = row.getDefinition().typeDefinition;
  const keyName = Row.getChildPrimaryKeyName(childName, type);
  const parentKey = row.getPrimaryKeyValue();
  if (!url || !keyName || !parentKey) return false;
  const objectType = getChildType(type.resourceName, childName);
  const urlId = await registerAnswer(manager, { url, objectType, hasMore });
  if (urlId === undefined) return false;
  await manager.storeChildObjects(urlId, items, objectType, keyName, String(parentKey));
  return true;
}
