import { Constants } from '../../constants/index.ts';
import { MetadataProvider } from '../../definition/metadataProvider.ts';
import { CollectionOfRows } from '../../model/collectionOfRows.ts';
import type { Row } from '../../model/row.ts';
import type { ObjectDescrip } from '../../offline/descriptors/objectDescrip.ts';
import { toRows } from '../../offline/overlay/cachedRows.ts';
import type { PersistenceManager } from '../../offline/persistenceManager.ts';

/** Creates a page of records from the device. */
export function createLocalPage(rows: Row[], properties: Partial<CollectionOfRows> = {}): CollectionOfRows {
  const source = Constants.DATA_FETCH_SOURCE_LOCAL;
  return Object.assign(new CollectionOfRows(), { rows, source, querySuccessful: true }, properties);
}

/** Converts records of any types to rows, using the list shape of their type. Omits types without a list shape. */
export async function toListRows(manager: PersistenceManager, records: readonly ObjectDescrip[]): Promise<Row[]> {
  const provider = await MetadataProvider.getInstance();
  const types = new Set(records.map(({ objectType }) => objectType));
  const shapes = new Map([...types].map((type) => [type, provider.findShape(type, Constants.LIST_VIEW)]));
  return toRows(manager, records, ({ objectType }) => shapes.get(objectType));
}
