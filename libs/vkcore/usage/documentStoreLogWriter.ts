import { Constants } from '../constants/index.ts';
import { LevelledLogWriter } from '../log/levelledLogWriter.ts';
import { formatFullEntry } from '../log/logEntry.ts';
import type { LogLevel } from '../log/logLevel.ts';
import { LogQueue } from '../log/logQueue.ts';
import { printer } from '../log/print.ts';
import { Runtime } from '../runtime/runtime.ts';
import { NamedDocumentStore } from '../stores/namedDocumentStore.ts';

/**
 * Stores the log as documents. The key is the time of writing in milliseconds, the value is one line or a list of
 * lines.
 */
class LogDocumentStore extends NamedDocumentStore {
  constructor() {
    super('logDocumentStore');
  }
}

/** Writes the log to a document store. */
export class DocumentStoreLogWriter extends LevelledLogWriter {
  readonly target = 'documentstore';
  logStore: LogDocumentStore | undefined;
  readonly #queue: LogQueue<string>;
  #opening: Promise<LogDocumentStore> | undefined;
  #lastKey = 0;
  #wasTrimmed = false;

  constructor(runtime: Runtime) {
    super();
    this.#queue = new LogQueue(1000, (lines) => this.#write(lines), runtime);
  }

  static getInstance(): DocumentStoreLogWriter {
    return Runtime.current.get(DocumentStoreLogWriter);
  }

  /** Opens the store when it's first needed. After an error, the next call tries again. */
  openStore(): Promise<LogDocumentStore> {
    this.#opening ??= this.#open().catch((error: unknown) => {
      this.#opening = undefined;
      throw error;
    });
    return this.#opening;
  }

  /** Writes the pending lines, so that a reader finds the whole log. */
  flush(): Promise<void> {
    return this.#queue.flush();
  }

  protected queue(level: LogLevel, values: readonly unknown[]): void {
    const time = new Date();
    this.#queue.add(...values.map((value) => formatFullEntry(level, value, time)));
  }

  async #open(): Promise<LogDocumentStore> {
    const store = new LogDocumentStore();
    await store.initStore();
    this.logStore = store;
    return store;
  }

  async #write(lines: readonly string[]): Promise<void> {
    try {
      const store = await this.openStore();
      this.#lastKey = Math.max(Date.now(), this.#lastKey + 1);
      await store.storeDocument(String(this.#lastKey), lines);
      if (!this.#wasTrimmed) await this.#removeOldLines(store);
    } catch (error) {
      printer.error('Unable to write log message to document store: ', error);
    }
  }

  async #removeOldLines(store: LogDocumentStore): Promise<void> {
    this.#wasTrimmed = true;
    const oldest = Date.now() - Constants.MAX_APPLICATION_LOG_LIFESPAN * 24 * 60 * 60 * 1000;
    for (const { id } of (await store.getAllDocumentKeys()).rows) {
      if (Number(id) < oldest) await store.removeDocument(id);
    }
  }
}
