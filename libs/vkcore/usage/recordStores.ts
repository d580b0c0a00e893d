import type { Json } from 'platform';
import { printer } from '../log/print.ts';
import { Runtime } from '../runtime/runtime.ts';
import { type Document, DocumentStore } from '../stores/documentStore.ts';
import { generateUID } from '../util/ids.ts';
import { isRecord, parseRecord } from './recordLines.ts';
import type { RecordLog } from './recordLog.ts';

/**
 * Maximum number of records that are kept for another upload. Without it, a log that the server never accepts would
 * fill the browser.
 */
const maxKeptRecords = 30_000;

/** A log for browsers, which can't write files to the device. Each record is a document, in order of time. */
abstract class RecordStore extends DocumentStore implements RecordLog {
  #opening: Promise<void> | undefined;
  readonly #keysInSync = new Set<string>();

  /** Stores a record immediately. */
  async write(text: string): Promise<void> {
    try {
      await this.#open();
      await this.storeDocument(`${Date.now()}${generateUID()}`, text);
    } catch (error) {
      printer.error(`Unable to write log message to document store ${this.storeName}: `, error);
    }
  }

  delayedWrite(text: string): void {
    void this.write(text);
  }

  async readForServerSync(): Promise<readonly Json[]> {
    const documents = (await this.#documents()).filter(({ _id }) => !this.#keysInSync.has(_id));
    for (const { _id } of documents) this.#keysInSync.add(_id);
    return this.recordsOf(documents);
  }

  async endSync(received: boolean): Promise<void> {
    const keys = [...this.#keysInSync];
    this.#keysInSync.clear();
    if (received || keys.length > maxKeptRecords) for (const key of keys) await this.removeDocument(key);
  }

  protected async readRecords(): Promise<readonly Json[]> {
    return this.recordsOf(await this.#documents());
  }

  protected recordsOf(documents: readonly Document[]): readonly Json[] {
    return documents.map(({ data }) => parseRecord(String(data))).filter(isRecord);
  }

  async #documents(): Promise<readonly Document[]> {
    await this.#open();
    return this.getRangeDocuments();
  }

  #open(): Promise<void> {
    this.#opening ??= this.initDB().catch((error: unknown) => {
      this.#opening = undefined;
      throw error;
    });
    return this.#opening;
  }
}

export class UsageLogStore extends RecordStore {
  constructor() {
    super('usageLog');
  }

  readUsageLogs(): Promise<readonly Json[]> {
    return this.readRecords();
  }
}

export class UserActionLogStore extends RecordStore {
  constructor() {
    super('userActionLog');
  }

  readUserActionLogs(): Promise<readonly Json[]> {
    return this.readRecords();
  }
}

export class RecentItemLogStore extends RecordStore {
  constructor() {
    super('recentItemLog');
  }

  readRecentItemLogs(): Promise<readonly Json[]> {
    return this.readRecords();
  }
}

/** Returns the records as text, as they were written. */
export class PerformanceLogStore extends RecordStore {
  constructor() {
    super('performanceLog');
  }

  static getInstance(): PerformanceLogStore {
    return Runtime.current.get(PerformanceLogStore);
  }

  /** Does nothing, because records are written immediately. */
  setLogFlush(_on: boolean): void {}

  /** Always undefined: there is no file. */
  async getFileEntry(): Promise<undefined> {}

  async readPerformanceLogs(): Promise<readonly string[]> {
    return (await this.readRecords()).map(String);
  }

  protected override recordsOf(documents: readonly Document[]): readonly Json[] {
    return documents.map(({ data }) => data);
  }
}
