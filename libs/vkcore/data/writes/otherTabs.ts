import { isInDemoMode } from '../../definition/demoMode.ts';
import { identityOf } from '../../definition/user/identity.ts';
import { UserSettingsProvider } from '../../definition/user/userSettingsProvider.ts';
import { orElse } from '../../log/attempts.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { Row } from '../../model/row.ts';
import { DeletedRecords } from '../../offline/deletedRecords.ts';
import { Runtime } from '../../runtime/runtime.ts';
import { store } from '../../state/store.ts';
import type { RecordValues } from '../../util/values.ts';
import { withRecordsOr } from '../local/deviceRecords.ts';
import { findUnchanged } from '../manager/forgetDeleted.ts';
import { getShapedDefinition } from '../manager/shapeLookup.ts';
import { ServerFavorites } from '../remote/serverFavorites.ts';
import { addRowToCache, cacheCreated, ensureCached, toReference } from './cachedRecords.ts';
import { refreshAfterMethod } from './createdByMethod.ts';
import { noteEndedWrite } from './staleReads.ts';

/** Stores what the server did with a record. Does nothing if another tab has the database. */
const storing = {
  created: cacheCreated,
  saved: addRowToCache,
  deleted: async (row: Row) => {
    DeletedRecords.current.add(row._getResourceName(), row.getPrimaryKeyValue());
    // The user has to decide about the pending changes of a deleted record.
    await withRecordsOr(undefined, async (manager) => {
      for (const record of await findUnchanged([toReference(row)], manager)) await manager.deleteObject(record);
    });
  },
  marked: async (row: Row) => {
    const { objectType, primaryKey } = toReference(row);
    ServerFavorites.getInstance().handleChanged(objectType, primaryKey);
    await withRecordsOr(undefined, async (manager) => {
      await ensureCached(row);
      await manager.setUserFavoriteValue(objectType, primaryKey, row.isFavorite());
    });
  },
  called: refreshAfterMethod,
} satisfies Readonly<Record<string, (row: Row) => Promise<unknown>>>;

type Outcome = keyof typeof storing;

/** A record that the server has written for the user. */
interface WrittenRecord {
  readonly outcome: Outcome;
  readonly resource: string;
  readonly viewType: string;
  readonly values: RecordValues;
  readonly isFavorite: boolean;
}

interface Report {
  /** Identity of the user. Another user may work in another tab. */
  readonly user: string;
  /** Undefined after several writes that only this tab could store. */
  readonly record?: WrittenRecord | undefined;
}

/**
 * Reports the user's writes to the other tabs of this browser. Only one tab has the database. Without these reports, it
 * would lack the changes of the others as soon as it's offline.
 */
export class OtherTabs {
  #lastReport: Promise<unknown> = Promise.resolve();

  constructor(private readonly runtime: Runtime) {}

  static get current(): OtherTabs {
    return Runtime.current.get(OtherTabs);
  }

  follow(): void {
    const { platform, ended } = this.runtime;
    const stop = platform.tabs?.onMessage((message) => {
      // One after another, since a record may be marked right after it was created.
      this.#lastReport = this.#lastReport.then(() =>
        orElse('Failed to store a write of another tab: ', undefined, () => this.#receive(JSON.parse(message))),
      );
    });
    if (stop) ended.addEventListener('abort', stop);
  }

  /** Call this when the server has received a write. */
  report(outcome: Outcome, row: Row): void {
    this.#post({
      outcome,
      resource: row._getResourceName(),
      viewType: row.getDefinition().viewType,
      values: row.currentValues,
      isFavorite: row.isFavorite(),
    });
  }

  /** Call this when the server has received writes from the queue. Only the tab with the database has a queue. */
  reportSentQueue(): void {
    this.#post();
  }

  /** Must not fail: the server has the write, and an error would make the user repeat it. */
  #post(record?: WrittenRecord): void {
    const { tabs } = this.runtime.platform;
    if (!tabs || isInDemoMode()) return;
    try {
      const report: Report = { user: findUser(), record };
      if (report.user) tabs.post(JSON.stringify(report));
    } catch (error) {
      VKCoreLogger.getLogger().error('Failed to report a write to other tabs: ', error);
    }
  }

  async #receive({ user, record }: Report): Promise<void> {
    if (user !== findUser() || isInDemoMode()) return;
    if (record) {
      const row = new Row(await getShapedDefinition(record.resource, record.viewType), record.values);
      row.setIsFavorite(record.isFavorite);
      await noteEndedWrite(this.runtime);
      await storing[record.outcome](row);
    }
    // Makes the screens read their records again.
    store.dispatch({ type: 'PTQ_TRANSACTIONS_GONE' });
  }
}

/** Returns the identity of the user in this tab. Empty if the user isn't known yet. */
function findUser(): string {
  const name = UserSettingsProvider.getInstance().getLocalUserSettings()?.UserName;
  return name ? identityOf(name) : '';
}
