import { Constants } from '../../constants/index.ts';
import { isOfflineReadEnabled } from '../../definition/offlineSwitches.ts';
import { orElse } from '../../log/attempts.ts';
import type { CollectionOfRows } from '../../model/collectionOfRows.ts';
import { addNewRecords } from '../../offline/overlay/addNewRecords.ts';
import { PendingTransactionProcessor } from '../../offline/overlay/pendingTransactionProcessor.ts';
import { withRecordsOr } from '../local/deviceRecords.ts';
import { mergeRowsWithFavoriteFlag } from '../local/favoriteFlags.ts';
import { LocalDataProvider } from '../local/localDataProvider.ts';
import { resolveLocalKeys } from '../local/localQuery.ts';
import { readFresh, readWithQueue } from '../writes/staleReads.ts';
import type { RequestedList } from './requestedList.ts';

/** Stores an answer of the server on the device. */
interface PageStorage {
  /** Resolves with false if there is no space for the answer. */
  keep(answer: CollectionOfRows): Promise<unknown>;
  /**
   * Reads the stored answer, for services that return only a part of each record. The device may have stored more of
   * it.
   */
  readBack?(): Promise<CollectionOfRows | undefined>;
}

export interface PageSource {
  /** Called again if a write ends in the meantime. */
  read(): Promise<CollectionOfRows>;
  /** Set only if `read` returns the unchanged answer of the server. */
  readonly storage?: PageStorage | undefined;
  /** Undefined for single records, because new records don't affect them. */
  readonly list?: RequestedList | undefined;
}

/**
 * Reads a page of records from any service, stores it, and adds favorite marks and pending changes. Every page takes
 * this path, so that the device's and the server's answers show the same records in the same places.
 */
export function deliverPage({ read, storage, list }: PageSource): Promise<CollectionOfRows> {
  const finishPage = async (answer: CollectionOfRows) => {
    const page = (storage && (await storeAndReadBack(answer, storage))) ?? answer;
    if (answer.source !== Constants.DATA_FETCH_SOURCE_LOCAL) {
      await mergeRowsWithFavoriteFlag(page, new LocalDataProvider(), true);
    }
    await applyPendingChanges(page, list);
    return page;
  };
  return storage ? readFresh(read, finishPage) : readWithQueue(async () => finishPage(await read()));
}

/**
 * Stores an answer, and returns the stored version if the device may know more. Never rejects, so that an answer is
 * shown even if it can't be stored.
 */
export const storeAndReadBack = (
  answer: CollectionOfRows,
  storage: PageStorage,
): Promise<CollectionOfRows | undefined> =>
  orElse('Failed to store an answer of the server: ', undefined, async () => {
    if (!(await isOfflineReadEnabled())) return undefined;
    // If storing failed, the device only has an older answer.
    if ((await storage.keep(answer)) === false) return undefined;
    const storedPage = await storage.readBack?.();
    if (!storedPage) return undefined;
    const { rows, source, querySuccessful, isCachedAnswer, ...properties } = answer;
    return Object.assign(storedPage, properties);
  });

/** Applies pending changes to the records, and adds new records to a list. */
export async function applyPendingChanges(
  page: CollectionOfRows,
  requestedList: RequestedList | undefined,
): Promise<void> {
  const processor = PendingTransactionProcessor.getInstance();
  const list = requestedList && (await withCurrentKeys(requestedList));
  if (list) await showNewRecords(page, list);
  await processor.addPTQTransactionsToRows(page);
  if (!list) return;
  const { objectType, shape, query, queryValues } = list;
  await processor.addLocalCreatesForResource(page, objectType, shape, query, queryValues, list);
}

/**
 * Replaces local keys in the list's conditions. Screens may still use them, although the server has assigned others.
 */
const withCurrentKeys = (list: RequestedList): Promise<RequestedList> =>
  orElse('Failed to update the local keys in the conditions of a list: ', list, () =>
    withRecordsOr(list, async (manager) => {
      return { ...list, queryValues: await resolveLocalKeys(manager, list.queryValues) };
    }),
  );

/** Adds recently created records to a list. The device can't evaluate finders, so those lists stay unchanged. */
async function showNewRecords(page: CollectionOfRows, list: RequestedList): Promise<void> {
  if (list.hasFinder) return;
  // If this fails, show the list as the server returned it.
  await orElse('Failed to add new records to a list: ', undefined, () =>
    withRecordsOr(undefined, (manager) => addNewRecords(manager, page, list)),
  );
}
