import { MetadataProvider } from '../../definition/metadataProvider.ts';
import { getRealTypeOfResource } from '../../definition/resourceNames.ts';
import type { CollectionOfRows } from '../../model/collectionOfRows.ts';
import type { PendingTransactionQDescrip } from '../../offline/descriptors/pendingTransactionQDescrip.ts';
import { toRows } from '../../offline/overlay/cachedRows.ts';
import { PersistenceManager } from '../../offline/persistenceManager.ts';
import { isChildChange } from '../../util/changes.ts';

/**
 * Puts the records that the user's waiting writes gave a searched text before the others, the latest first. The server
 * finds few of them and the device all, somewhere: so both show them in the same places.
 */
export async function addMatchingWrites(
  page: CollectionOfRows,
  searchText: string,
  resources: readonly string[] = [],
): Promise<void> {
  const [manager, provider] = await Promise.all([PersistenceManager.getInstance(), MetadataProvider.getInstance()]);
  const isWanted = (type: string) =>
    resources.length === 0 || resources.includes(type) || resources.includes(getRealTypeOfResource(type));
  const matches = (entry: PendingTransactionQDescrip) =>
    isWanted(entry.objectType) &&
    holdsText(entry, searchText, provider.findType(entry.objectType)?.getSearchAttribues() ?? []);
  const entries = (await manager.getPendingTransactionQ()).filter(matches);
  if (entries.length === 0) return;

  const shapes = new Map(entries.map(({ objectType }) => [objectType, provider.findShape(objectType, 'list')]));
  const records = await manager.getSearchedObjects(entries);
  const rows = await toRows(manager, records, ({ objectType }) => shapes.get(objectType));
  const found = new Map(rows.map((row) => [row.getUniqueKey(), row]));
  const others = page.getRows().filter((row) => {
    if (!found.has(row.getUniqueKey())) return true;
    // It may have values of the search service.
    found.set(row.getUniqueKey(), row);
    return false;
  });
  const places = new Map(entries.map(({ objectType, primaryKey }, place) => [`${objectType}_${primaryKey}`, place]));
  const placeOf = (key: string) => places.get(key) ?? 0;
  const latestFirst = [...found].sort(([one], [other]) => placeOf(other) - placeOf(one)).map(([, row]) => row);
  page.setRows([...latestFirst, ...others]);
}

/** Looks where a search of the device looks. */
function holdsText(entry: PendingTransactionQDescrip, searchText: string, attributes: readonly string[]): boolean {
  const changes = entry.getChanges();
  const wanted = searchText.toLowerCase();
  return attributes.some((name) => {
    const change = changes?.[name];
    if (!change || isChildChange(change) || change.change === 'deleted') return false;
    return String(change.value ?? '')
      .toLowerCase()
      .includes(wanted);
  });
}
