/*
 * Puts records with matching pending changes at the top of a page of search results. Queued writes
 * are first narrowed to those whose changed texts contain a searched word, then their records are
 * loaded from the device and tested as a whole. The page is changed in place, while the return
 * value is the full queue, including writes that don't match.
 */
import { foldSearchedText } from 'platform';
import { MetadataProvider } from '../../definition/metadataProvider.ts';
import { getRealTypeOfResource } from '../../definition/resourceNames.ts';
import type { CollectionOfRows } from '../../model/collectionOfRows.ts';
import type { PendingTransactionQDescrip } from '../../offline/descriptors/pendingTransactionQDescrip.ts';
import { toRows } from '../../offline/overlay/cachedRows.ts';
import { findServerCopies } from '../../offline/overlay/listChanges.ts';
import { QueuedWrites } from '../../offline/overlay/queuedWrites.ts';
import { PersistenceManager } from '../../offline/persistenceManager.ts';
import { getNewValue } from '../../util/changes.ts';
import { containsWord, containsWords, toSearchWords } from '../../util/searchText.ts';
import type { RecordValues } from '../../util/values.ts';

/**
 * Moves records whose pending changes match the search to the top, with the latest first. Otherwise, the server's
 * answer would omit many of them, and the device's answer would show them in other places. Returns all pending writes.
 */
export async function addMatchingWrites(
  page: CollectionOfRows,
  searchText: string,
  resources: readonly string[] = [],
): Promise<QueuedWrites> {
  const [manager, provider] = await Promise.all([PersistenceManager.getInstance(), MetadataProvider.getInstance()]);
  const words = toSearchWords(searchText);
  // An empty `resources` means that all types are searched. Otherwise, a type counts under its own
  // name or its real type.
  const isSearched = (type: string) =>
    resources.length === 0 || resources.includes(type) || resources.includes(getRealTypeOfResource(type));
  const attributesOf = (type: string) => provider.findType(type)?.getSearchAttribues() ?? [];
  const pendingTexts = new Map<string, RecordValues>();
  const writes = await QueuedWrites.read(manager);
  // The filter also fills `pendingTexts`, so it has to visit every write, even those it drops.
  // Several writes to one record add up, and a later value replaces an earlier one of the same
  // attribute.
  const entries = writes.entries.filter((entry) => {
    const changedTexts = isSearched(entry.objectType) ? findTexts(entry, attributesOf(entry.objectType)) : {};
    pendingTexts.set(nameOf(entry), { ...pendingTexts.get(nameOf(entry)), ...changedTexts });
    const text = foldSearchedText(Object.values(changedTexts).join('\n'));
    // One word is enough here, because the others may be in attributes that the write didn't
    // change. The complete record is tested below.
    return words.some((word) => containsWord(text, word));
  });
  // Leaves the page as it is. A search text without words also ends here.
  if (entries.length === 0) return writes;

  const shapes = new Map(entries.map(({ objectType }) => [objectType, provider.findShape(objectType, 'list')]));
  const records = await manager.getSearchedObjects(entries);
  const rows = (await toRows(manager, records, ({ objectType }) => shapes.get(objectType))).filter((row) => {
    // Pending values replace the stored ones, so a record is judged by what the user last entered.
    const values = { ...row.currentValues, ...pendingTexts.get(row.getUniqueKey()) };
    return containsWords(values, attributesOf(row._getResourceName()), words);
  });
  const matchingRows = new Map(rows.map((row) => [row.getUniqueKey(), row]));
  const copies = findServerCopies(page.rows, writes);
  // Takes out the rows that move to the top, so that no record is shown twice, and drops the
  // copies.
  const others = page.rows.filter((row) => {
    if (copies.has(row)) return false;
    if (!matchingRows.has(row.getUniqueKey())) return true;
    // Use this row, because it can contain values from the search service.
    matchingRows.set(row.getUniqueKey(), row);
    return false;
  });
  // A later write to the same record overwrites its index. With writes to A, B and A again, A gets
  // 2 and B gets 1, so A comes first.
  const positions = new Map(entries.map((entry, index) => [nameOf(entry), index]));
  const positionOf = (key: string) => positions.get(key) ?? 0;
  const latestFirst = [...matchingRows]
    .sort(([one], [other]) => positionOf(other) - positionOf(one))
    .map(([, row]) => row);
  page.setRows([...latestFirst, ...others]);
  return writes;
}

/** Returns a key in the same format as `getUniqueKey` of rows. */
const nameOf = ({ objectType, primaryKey }: PendingTransactionQDescrip) => `${objectType}_${primaryKey}`;

/** Returns the searchable attributes that a write has changed. */
function findTexts(entry: PendingTransactionQDescrip, attributes: readonly string[]): RecordValues {
  // A write without changes yields no texts and so can't match.
  const changes = Object.entries(entry.getChanges() ?? {}).filter(([name]) => attributes.includes(name));
  return Object.fromEntries(changes.map(([name, change]) => [name, getNewValue(change)]));
}
