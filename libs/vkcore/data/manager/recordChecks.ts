import { Constants } from '../../constants/index.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import type { CollectionOfRows } from '../../model/collectionOfRows.ts';
import { QueryParam } from '../../model/queryParam.ts';
import type { Row } from '../../model/row.ts';
import type { RecordKey } from '../../offline/sql/records.ts';
import { createUserCheck } from '../../runtime/createUserCheck.ts';
import { Runtime } from '../../runtime/runtime.ts';
import { RENEW_RECORDS } from '../../state/rootReducer.ts';
import { store } from '../../state/store.ts';
import { isSameKey } from '../../util/keys.ts';
import { areResolved, type Difference } from '../../util/merge.ts';
import { LocalDataProvider } from '../local/localDataProvider.ts';
import { RemoteDataProvider } from '../remote/remoteDataProvider.ts';
import { readFresh } from '../writes/staleReads.ts';
import { applyPendingChanges } from './pageDelivery.ts';
import { getShapedDefinition } from './shapeLookup.ts';

/**
 * Minimum time between two checks of a difference that the first one hasn't resolved, in milliseconds. Some services
 * always format a value differently, and must not cause a request for each list.
 */
const checkInterval = 3_600_000;

/** Reads records again, in batches, if a list or search returned other values than the device has. */
export class RecordChecks {
  /** Time of each check that has resolved nothing or is running, by record and difference. */
  readonly #checkTimes = new Map<string, number>();
  readonly #queue = new Map<string, RecordKey & { readonly differences: readonly Difference[] }>();
  /** Resolves with the records that were read, by their unique keys. */
  #running: Promise<ReadonlyMap<unknown, Row>> | undefined;

  add({ objectType, primaryKey }: RecordKey, differences: readonly Difference[]): void {
    const id = JSON.stringify([objectType, primaryKey, differences]);
    if (performance.now() - (this.#checkTimes.get(id) ?? Number.NEGATIVE_INFINITY) < checkInterval) return;
    this.#checkTimes.set(id, performance.now());
    this.#queue.set(id, { objectType, primaryKey, differences });
    this.#running ??= this.#run();
  }

  /** Waits for the running checks, and shows their results in the page. */
  async finish(page: CollectionOfRows): Promise<CollectionOfRows> {
    const checked = await this.#running;
    if (checked) page.setRows(page.rows.map((row) => checked.get(row.getUniqueKey()) ?? row));
    return page;
  }

  async #run(): Promise<ReadonlyMap<unknown, Row>> {
    const checked = new Map<unknown, Row>();
    // Get these now, because the user may sign out during a read.
    const [throwIfUserChanged, logger] = [createUserCheck(), VKCoreLogger.getLogger()];
    // Waits until the other records of the same answer have been added.
    await Promise.resolve();
    for (let [first] = this.#queue.values(); first; [first] = this.#queue.values()) {
      const { objectType } = first;
      const sameType = [...this.#queue].filter(([, record]) => record.objectType === objectType);
      const batch = sameType.slice(0, Constants.FETCH_LIMIT);
      for (const [id] of batch) this.#queue.delete(id);
      const keys = batch.map(([, { primaryKey }]) => primaryKey);
      try {
        throwIfUserChanged();
        for (const row of await readAgain(objectType, keys, throwIfUserChanged)) {
          checked.set(row.getUniqueKey(), row);
          // The same difference can return, such as a total that goes back and forth.
          const own = batch.filter(([, { primaryKey }]) => isSameKey(primaryKey, row.getPrimaryKeyValue()));
          for (const [id, { differences }] of own)
            if (areResolved(differences, row.currentValues)) this.#checkTimes.delete(id);
        }
      } catch (error) {
        // The device keeps its values, and the next list causes another attempt.
        for (const [id] of batch) this.#checkTimes.delete(id);
        logger.info(`Failed to read ${objectType} again: `, error);
      }
    }
    this.#running = undefined;
    return checked;
  }
}

/**
 * Waits until records that the device and the server describe differently have been read again. For callers that show
 * records only once, unlike lists, which update themselves.
 */
export const finishChecks = (page: CollectionOfRows): Promise<CollectionOfRows> =>
  Runtime.current.getOfUser(RecordChecks).finish(page);

/** Reads records from the server, and updates the device and the screens. Returns those that the server has found. */
export async function readAgain(
  resource: string,
  keys: readonly string[],
  throwIfUserChanged = createUserCheck(),
): Promise<readonly Row[]> {
  const shape = await getShapedDefinition(resource, Constants.DETAIL_VIEW);
  const dynamicParams = [new QueryParam({ id: shape.primaryKey, operator: 'in', value: keys })];
  const sendRequest = () =>
    new RemoteDataProvider().getPage({ shape, dynamicParams, limit: keys.length }).finally(throwIfUserChanged);
  return readFresh(sendRequest, async (answer) => {
    const device = new LocalDataProvider();
    // The same keys are hardly ever requested again, so all these answers are stored under one address.
    await device.storePage({ shape, endpoint: `${resource}/checked` }, answer);
    const found = answer.rows.map((row) => ({ objectType: resource, primaryKey: String(row.getPrimaryKeyValue()) }));
    const page = await device.getRecentSearches(found);
    await applyPendingChanges(page, undefined);
    store.dispatch({ type: RENEW_RECORDS, rows: page.rows });
    return page.rows;
  });
}
