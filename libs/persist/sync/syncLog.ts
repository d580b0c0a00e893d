import type { DefaultCacheHandler } from '../cache/cacheHandler.ts';
import { withoutQuery } from '../http/marks.ts';
import { isDamaged, type RequestRecord, requestFromJSON, requestToJSON } from '../http/records.ts';
import { logger } from '../logger.ts';
import { isObject } from '../store/paths.ts';
import type { PersistenceStoreManager } from '../store/storeManager.ts';
import { applyChanges, CHANGES, describeChanges, SYNC_LOG, type UndoRedoRecord } from './changes.ts';

export interface SyncLogEntry {
  readonly requestId: string;
  readonly request: Request;
  /**
   * True if an earlier version of the app has damaged the file in the request. Sending it would replace an intact file
   * on the server.
   */
  readonly isDamaged: boolean;
  /** Undoes the request's changes on the device. False if there are none. */
  undo(): Promise<boolean>;
  redo(): Promise<boolean>;
}

const isRead = (method: string) => method === 'GET' || method === 'HEAD';

interface LogRecord {
  readonly key: string;
  readonly value: RequestRecord;
}

const isLogRecord = (record: unknown): record is LogRecord => isObject(record) && isObject(record.value);

/** Requests that still have to be sent to the server, in the order in which they were made. */
export class SyncLog {
  #reading: Promise<SyncLogEntry[]> | undefined;

  constructor(
    readonly stores: PersistenceStoreManager,
    readonly handler: DefaultCacheHandler,
  ) {}

  /** Stores the request's changes first, so that every request in the log can be undone. */
  async insert(request: Request, changes: readonly (UndoRedoRecord | null | undefined)[] = []): Promise<void> {
    const metadata = this.handler.constructMetadata(request);
    const record = await requestToJSON(request, { _noClone: true });
    const actualChanges = changes.filter((change) => change !== undefined && change !== null);
    if (actualChanges.length > 0) {
      const store = await this.stores.openStore(CHANGES);
      await store.upsert(metadata.created, { ...metadata, ...describeChanges(actualChanges) }, actualChanges);
    }
    const log = await this.stores.openStore(SYNC_LOG);
    await log.upsert(metadata.created, metadata, record);
    const { url, method, created } = metadata;
    if (!isRead(method)) return;
    // Drops earlier reads of the same URL, since the server only has to be asked once.
    await log.delete({ selector: { 'metadata.url': url, 'metadata.method': method, key: { $lt: created } } });
  }

  async find(requestId: string): Promise<Request | undefined> {
    const record = await (await this.stores.openStore(SYNC_LOG)).findByKey(requestId);
    return isObject(record) ? requestFromJSON(record as RequestRecord) : undefined;
  }

  /** Whether a change of this resource is pending. Later changes must not overtake it. */
  async hasChangeOf(url: string): Promise<boolean> {
    const store = await this.stores.openStore(SYNC_LOG);
    const selector = { 'metadata.baseUrl': withoutQuery(url), 'metadata.method': { $nin: ['GET', 'HEAD'] } };
    return (await store.find({ selector, fields: ['key'] })).length > 0;
  }

  async remove(requestId: string, request: Request): Promise<Request | undefined> {
    try {
      await (await this.stores.openStore(SYNC_LOG)).removeByKey(requestId);
      if (!isRead(request.method)) await (await this.stores.openStore(CHANGES)).removeByKey(requestId);
      return request;
    } catch (error) {
      logger.error(`removeRequest() error for Request with requestId: ${requestId}`, error);
      return undefined;
    }
  }

  /** Simultaneous callers share one read. */
  read(): Promise<SyncLogEntry[]> {
    this.#reading ??= this.#read().finally(() => {
      this.#reading = undefined;
    });
    return this.#reading;
  }

  async #read(): Promise<SyncLogEntry[]> {
    const store = await this.stores.openStore(SYNC_LOG);
    const records = await store.find({ sort: ['key'], fields: ['key', 'value'] });
    return Promise.all(
      records.filter(isLogRecord).map(async ({ key: requestId, value }) => ({
        requestId,
        request: await requestFromJSON(value),
        isDamaged: isDamaged(value),
        undo: () => this.#apply(requestId, 'undo'),
        redo: () => this.#apply(requestId, 'redo'),
      })),
    );
  }

  async #apply(requestId: string, direction: 'undo' | 'redo'): Promise<boolean> {
    const changes = await (await this.stores.openStore(CHANGES)).findByKey(requestId);
    if (!Array.isArray(changes)) return false;
    await applyChanges(this.stores, changes, direction);
    return true;
  }
}
