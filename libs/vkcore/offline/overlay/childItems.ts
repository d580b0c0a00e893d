import type { Row } from '../../model/row.ts';
import { findSelfLinkFromRow } from '../../util/recordContext.ts';
import type { RecordValues } from '../../util/values.ts';
import type { PersistenceManager } from '../persistenceManager.ts';

interface ChildItemsOptions {
  /** Type under which the record was stored. */
  readonly resource?: string;
  /** Request whose cached answer contains the items. Undefined for all cached items of the record. */
  readonly url?: string | undefined;
  /** True to return no items if that answer isn't cached. */
  readonly onlyOfUrl?: boolean;
}

/** Returns the server's URL of a record's child collection. Undefined if the server doesn't know the record. */
export function getChildUrl(row: Row, childName: string): string | undefined {
  const link = findSelfLinkFromRow(row);
  return link && `${link}/child/${childName}`;
}

/** Returns the type under which the items of a child collection are stored. */
export const getChildType = (resource: string, childName: string) => `${resource}.${childName}`;

/**
 * Returns the cached items of a record's child collection. By default, these are the items of the server's last answer,
 * or all cached ones if that answer isn't cached.
 */
export async function readChildItems(
  manager: PersistenceManager,
  row: Row,
  childName: string,
  options: ChildItemsOptions = { url: getChildUrl(row, childName) },
): Promise<RecordValues[]> {
  const { resource = row._getResourceName(), url, onlyOfUrl = false } = options;
  const { id } = url ? await manager.findUrl(url) : { id: 0 };
  if (id > 0) return (await manager.getObjectsFromUrl(id)).map((item) => item.getPayload());
  if (onlyOfUrl) return [];
  const items = await manager.getChildObjectsForParent(
    getChildType(resource, childName),
    String(row.getPrimaryKeyValue()),
  );
  return items.map((item) => item.getPayload());
}
