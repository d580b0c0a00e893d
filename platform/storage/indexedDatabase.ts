/** A database of the page's IndexedDB. It opens when first used, and again after another tab or the browser closed it. */
export class IndexedDatabase {
  #opened: Promise<IDBDatabase> | undefined;

  constructor(
    private readonly name: string,
    private readonly storeNames: readonly string[],
    /** With "strict", a write is answered only when it would outlast a loss of power. */
    private readonly durability: IDBTransactionDurability = 'default',
  ) {}

  open(): Promise<IDBDatabase> {
    this.#opened ??= new Promise((resolve, reject) => {
      const forget = () => {
        this.#opened = undefined;
      };
      const request = indexedDB.open(this.name, 1);
      request.onupgradeneeded = () => {
        for (const name of this.storeNames) request.result.createObjectStore(name);
      };
      request.onerror = () => {
        forget();
        reject(request.error);
      };
      request.onsuccess = () => {
        const database = request.result;
        database.onclose = forget;
        // Another tab wants to delete or upgrade it, and waits until nobody has it open.
        database.onversionchange = () => {
          forget();
          database.close();
        };
        resolve(database);
      };
    });
    return this.#opened;
  }

  /** What `work` reads is of one moment. Its transaction ends as soon as it awaits anything but `answerOf`. */
  async read<T>(work: (transaction: IDBTransaction) => Promise<T>): Promise<T> {
    return work((await this.open()).transaction(this.storeNames));
  }

  /** Like `read`, and answers when all is stored. If anything fails, nothing is. */
  async write<T>(work: (transaction: IDBTransaction) => Promise<T>): Promise<T> {
    const transaction = (await this.open()).transaction(this.storeNames, 'readwrite', { durability: this.durability });
    const stored = new Promise<void>((resolve, reject) => {
      transaction.oncomplete = () => resolve();
      transaction.onabort = () => reject(transaction.error);
    });
    const answer = work(transaction).catch((error: unknown) => {
      // With an error of its own it has ended already.
      if (!transaction.error) transaction.abort();
      throw error;
    });
    return (await Promise.all([answer, stored]))[0];
  }
}

export function answerOf<T>(request: IDBRequest<T>): Promise<T> {
  return new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });
}
