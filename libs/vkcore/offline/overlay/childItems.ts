import type { Row } from '../../model/row.ts';
import { findSelfLinkFromRow } from '../../util/recordContext.ts';
import type { RecordValues } from '../../util/values.ts';
import type { PersistenceManager } from '../persistenceManager.ts';

interface ChildItemsOptions {
  /** The type that the record was stored as. */
  readonly resource?: string;
  /** The request whose answer is wanted, if it is kept. Undefined for all kept items of the record. */
  readonly url?: string | undefined;
  /** Returns undefined when that answer is not kept. */
  readonly onlyOfUrl?: boolean;
}

/** Where the server has a record's child collection. Undefined for a record that it does not know. */
export function getChildUrl(row: Row, childName: string): string | undefined {
  const link = findSelfLinkFromRow(row);
  return link && `${link}/child/${childName}`;
}

/** As what the items of a child collection are stored. */
export const getChildType = (resource: string, childName: string) => `${resource}.${childName}`;

/** The cached items of a record's child collection. Without options those that came with the record, else all. */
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
