/**
 * A database in the page's IndexedDB. It opens on first use, and again after another tab or the browser has closed it.
 */
export class IndexedDatabase {
  #opened: Promise<IDBDatabase> | undefined;

  constructor(
    private readonly name: string,
    private readonly storeNames: readonly string[],
    /** With "strict", a write resolves only when its changes would survive a power failure. */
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
        // Another tab wants to delete or upgrade the database, and waits until nobody has it open.
        database.onversionchange = () => {
          forget();
          database.close();
        };
        resolve(database);
      };
    });
    return this.#opened;
  }

  /** `work` reads a consistent snapshot. The transaction ends as soon as `work` awaits anything but `resultOf`. */
  async read<T>(work: (transaction: IDBTransaction) => Promise<T>): Promise<T> {
    return work((await this.open()).transaction(this.storeNames));
  }

  /** Like `read`, but resolves when everything is stored. If anything fails, nothing is stored. */
  async write<T>(work: (transaction: IDBTransaction) => Promise<T>): Promise<T> {
    const transaction = (await this.open()).transaction(this.storeNames, 'readwrite', { durability: this.durability });
    const stored = new Promise<void>((resolve, reject) => {
      transaction.oncomplete = () => resolve();
      transaction.onabort = () => reject(transaction.error);
    });
    const answer = work(transaction).catch((error: unknown) => {
      // A transaction with an error has already ended.
      if (!transaction.error) transaction.abort();
      throw error;
    });
    return (await Promise.all([answer, stored]))[0];
  }
}

export function resultOf<T>(request: IDBRequest<T>): Promise<T> {
  return new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });
}
