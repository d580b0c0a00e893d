import { printer } from '../log/print.ts';
import { Runtime } from '../runtime/runtime.ts';
import { DocumentStoreLogWriter } from './documentStoreLogWriter.ts';

/** Reads and trims the log in the document store. */
export class LogDocumentStoreManager {
  readonly #writer: DocumentStoreLogWriter;

  constructor(runtime: Runtime) {
    this.#writer = runtime.get(DocumentStoreLogWriter);
  }

  static async getInstance(): Promise<LogDocumentStoreManager> {
    const manager = Runtime.current.get(LogDocumentStoreManager);
    await manager.#writer.openStore();
    return manager;
  }

  /** Returns all lines of the log, oldest first. Undefined if the store can't be read. */
  async getAllLogs(): Promise<readonly string[] | undefined> {
    try {
      await this.#writer.flush();
      const store = await this.#writer.openStore();
      return (await store.getRangeDocuments()).flatMap(({ data }) => (Array.isArray(data) ? data : [data])).map(String);
    } catch (error) {
      printer.error('getAllLogs', error);
      return undefined;
    }
  }

  /** Keeps only the lines of the last `age` milliseconds. */
  async clearOldLogs(age: number): Promise<void> {
    try {
      const now = Date.now();
      const store = await this.#writer.openStore();
      // Deletes one document at a time, because clearing the store and writing the rest back could lose it.
      for (const { id } of (await store.getAllDocumentKeys()).rows) {
        if (Number(id) < now - age || Number(id) > now) await store.removeDocument(id);
      }
    } catch (error) {
      printer.error('clearOldLogs', error);
    }
  }
}
