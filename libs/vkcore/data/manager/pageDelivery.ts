import { Constants } from '../../constants/index.ts';
import { mergeRowsWithFavoriteFlag } from '../../definition/favoriteFlags.ts';
import { isOfflineReadEnabled } from '../../definition/offlineSwitches.ts';
import { orElse } from '../../log/attempts.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import type { CollectionOfRows } from '../../model/collectionOfRows.ts';
import type { ShapedTypeDefinition } from '../../model/shapedTypeDefinition.ts';
import { addNewRecords } from '../../offline/overlay/addNewRecords.ts';
import { PendingTransactionProcessor } from '../../offline/overlay/pendingTransactionProcessor.ts';
import { withRecordsOr } from '../local/deviceRecords.ts';
import { LocalDataProvider } from '../local/localDataProvider.ts';
import { resolveLocalKeys } from '../local/localQuery.ts';
import { readFresh } from '../writes/staleReads.ts';
import type { ListConditions } from './listConditions.ts';

/** What a server's answer needs to be found on the device later. */
export interface PageStorage {
  /** False when there was no room for it. */
  keep(answer: CollectionOfRows): Promise<unknown>;
  /** The kept answer, for services that don't say all of a record: the device may know more of it. */
  readBack?(): Promise<CollectionOfRows | undefined>;
}

export interface PageSource {
  read(): Promise<CollectionOfRows>;
  /** Undefined unless `read` asks the server and leaves the answer as it is. */
  readonly storage?: PageStorage | undefined;
  /** Left out for single records: these don't change when the user creates others. */
  readonly list?: { readonly shape: ShapedTypeDefinition; readonly conditions: ListConditions } | undefined;
}

/**
 * The road that every page of records takes, whichever service has it: answer, storage, marks of favourites, waiting
 * changes. So the device's answer and the server's show the same records in the same places.
 */
export async function deliverPage({ read, storage, list }: PageSource): Promise<CollectionOfRows> {
  const take = async (answer: CollectionOfRows) => {
    const page = (storage && (await keepPage(answer, storage))) ?? answer;
    if (answer.getSource() !== Constants.DATA_FETCH_SOURCE_LOCAL) {
      await mergeRowsWithFavoriteFlag(page, new LocalDataProvider(), true);
    }
    await applyPendingChanges(page, list);
    return page;
  };
  return storage ? readFresh(read, take) : take(await read());
}

/** A device that can keep nothing more still shows what the server answered. */
export async function keepPage(answer: CollectionOfRows, storage: PageStorage): Promise<CollectionOfRows | undefined> {
  try {
    if (!(await isOfflineReadEnabled())) return undefined;
    // What the device has then is an earlier answer.
    if ((await storage.keep(answer)) === false) return undefined;
    const kept = await storage.readBack?.();
    if (!kept) return undefined;
    const { rows, source, querySuccessful, isKeptAnswer, ...facts } = answer;
    return Object.assign(kept, facts);
  } catch (error) {
    VKCoreLogger.getLogger().error('An answer of the server could not be kept: ', error);
    return undefined;
  }
}

/** Shows the records as the user left them, and in a list those that they created. */
export async function applyPendingChanges(page: CollectionOfRows, wanted: PageSource['list']): Promise<void> {
  const processor = PendingTransactionProcessor.getInstance();
  const list = wanted && { ...wanted, conditions: await withCurrentKeys(wanted.conditions) };
  if (list) await showNewRecords(page, list);
  await processor.addPTQTransactionsToRows(page);
  if (!list) return;
  const { shape, conditions } = list;
  const { resourceName } = shape.typeDefinition;
  await processor.addLocalCreatesForResource(page, resourceName, shape, conditions.query, conditions.queryValues);
}

/** A screen may still know the record that a list belongs to by its local key. */
const withCurrentKeys = (conditions: ListConditions): Promise<ListConditions> =>
  orElse('The conditions of a list may name a record by its old key: ', conditions, () =>
    withRecordsOr(conditions, async (manager) => {
      return { ...conditions, queryValues: await resolveLocalKeys(manager, conditions.queryValues) };
    }),
  );

/** What a finder finds, the device cannot tell. */
async function showNewRecords(
  page: CollectionOfRows,
  { shape, conditions: { query, queryValues, hasFinder } }: NonNullable<PageSource['list']>,
): Promise<void> {
  if (hasFinder) return;
  const list = { objectType: shape.typeDefinition.resourceName, shape, query, queryValues };
  // Without them, the list is still what was answered.
  await orElse('New records could not be added to a list: ', undefined, () =>
    withRecordsOr(undefined, (manager) => addNewRecords(manager, page, list)),
  );
}
