/*
 * Keeps documents in IndexedDB, with the database's name as the first part of each key. Every
 * operation goes through `#read` or `#write`, which refuse once this object has destroyed its
 * database. Changes to a document go through `#change`, which compares revisions before its
 * callback touches anything; `#store` then writes the entry and the document together under a
 * fresh revision. Entries repeat the revision without the value, so it can be checked and listed
 * without loading contents.
 */
import { IndexedDatabase, resultOf } from '../storage/indexedDatabase.ts';
import {
  DocumentConflictError,
  type DocumentDatabase,
  type DocumentDatabases,
  type DocumentEntry,
  type DocumentRange,
  type Json,
  type StoredDocument,
} from './index.ts';

/** Entries and documents are stored under [database, id], attachments under [database, id, name]. */
const stores = ['entries', 'documents', 'attachments'] as const;

/**
 * All document databases share a single database of IndexedDB. Deleting a separate one would have to wait for every
 * other tab that has it open.
 */
export class BrowserDocuments implements DocumentDatabases {
  readonly #storage = new IndexedDatabase('documents', stores);

  async open(name: string): Promise<DocumentDatabase> {
    await this.#storage.open();
    return new BrowserDocumentDatabase(name, this.#storage);
  }
}

class BrowserDocumentDatabase implements DocumentDatabase {
  #destroyed = false;

  constructor(
    private readonly name: string,
    private readonly storage: IndexedDatabase,
  ) {}

  get(id: string): Promise<StoredDocument | undefined> {
    return this.#read((transaction) => transaction.objectStore('documents').get([this.name, id]));
  }

  put(id: string, value: Json, revision?: string): Promise<string> {
    return this.#change(id, revision, async (transaction) => {
      // Not awaited: requests of one transaction run in the order they were made, and a replaced
      // document starts without attachments.
      transaction.objectStore('attachments').delete(keysUnder(this.name, id));
      return this.#store(id, value, transaction);
    });
  }

  remove(id: string, revision: string): Promise<void> {
    return this.#change(id, revision, async (transaction) => erase(keysUnder(this.name, id), transaction));
  }

  range(range?: DocumentRange): Promise<readonly StoredDocument[]> {
    return this.#list<StoredDocument>('documents', range);
  }

  entries(range?: DocumentRange): Promise<readonly DocumentEntry[]> {
    return this.#list<DocumentEntry>('entries', range);
  }

  putAttachment(id: string, name: string, content: Blob, revision: string): Promise<string> {
    return this.#changeAttachments(id, revision, (attachments) => attachments.put(content, [this.name, id, name]));
  }

  getAttachment(id: string, name: string): Promise<Blob | undefined> {
    return this.#read((transaction) => transaction.objectStore('attachments').get([this.name, id, name]));
  }

  removeAttachment(id: string, name: string, revision: string): Promise<string> {
    return this.#changeAttachments(id, revision, (attachments) => attachments.delete([this.name, id, name]));
  }

  /**
   * The flag is set after the call, because `#write` checks it synchronously and would otherwise
   * refuse this very deletion. It belongs to this object alone, so others opened under the same
   * name stay usable.
   */
  destroy(): Promise<void> {
    const destroyed = this.#write(async (transaction) => erase(keysUnder(this.name), transaction));
    this.#destroyed = true;
    return destroyed;
  }

  async #read<T>(createRequest: (transaction: IDBTransaction) => IDBRequest<T>): Promise<T> {
    this.#ensureUsable();
    return this.storage.read((transaction) => resultOf(createRequest(transaction)));
  }

  /**
   * `work` should await nothing but requests of its transaction, since IndexedDB commits a
   * transaction that has none pending.
   */
  async #write<T>(work: (transaction: IDBTransaction) => Promise<T>): Promise<T> {
    this.#ensureUsable();
    return this.storage.write(work);
  }

  #ensureUsable(): void {
    if (this.#destroyed) throw new Error(`The document database "${this.name}" was destroyed`);
  }

  async #list<T>(store: string, { from = '', to, limit, descending }: DocumentRange = {}): Promise<readonly T[]> {
    // IndexedDB throws if a range ends before it begins.
    if (to !== undefined && from > to) return [];
    // Without `to`, the upper key ends with a list, which sorts after every id.
    const keys = IDBKeyRange.bound([this.name, from], [this.name, to ?? []]);
    // `getAll` counts from the low end, so a descending list must fetch the whole range first. For
    // "url/1", "url/10", "url/2" and a limit of 2, reversing and slicing gives "url/2", "url/10".
    // The slice also handles a limit of 0, which `getAll` takes as no limit.
    const found = await this.#read<T[]>((transaction) =>
      transaction.objectStore(store).getAll(keys, descending ? undefined : limit),
    );
    if (descending) found.reverse();
    return found.slice(0, limit);
  }

  /** Compares the revision and runs `work` in one transaction, so that no other write can come between. */
  #change<T>(id: string, revision: string | undefined, work: (transaction: IDBTransaction) => Promise<T>): Promise<T> {
    return this.#write(async (transaction) => {
      const entry = await resultOf<DocumentEntry | undefined>(transaction.objectStore('entries').get([this.name, id]));
      // An undefined `revision` matches only a missing entry, so creating a document fails if the
      // id is taken. A text never matches a missing entry.
      if (entry?.revision !== revision) throw new DocumentConflictError('The document has changed in the meantime');
      return work(transaction);
    });
  }

  #changeAttachments(id: string, revision: string, change: (attachments: IDBObjectStore) => void): Promise<string> {
    return this.#change(id, revision, async (transaction) => {
      change(transaction.objectStore('attachments'));
      // The document exists here, because `revision` is a text and `#change` has matched it with
      // an entry.
      const { value } = await resultOf<StoredDocument>(transaction.objectStore('documents').get([this.name, id]));
      return this.#store(id, value, transaction);
    });
  }

  /** Returns the new revision. */
  #store(id: string, value: Json, transaction: IDBTransaction): string {
    const entry: DocumentEntry = { id, revision: crypto.randomUUID() };
    transaction.objectStore('entries').put(entry, [this.name, id]);
    transaction.objectStore('documents').put({ ...entry, value }, [this.name, id]);
    return entry.revision;
  }
}

/**
 * Returns the range of all keys that begin with `prefix`, including `prefix` itself. The range ends with a list,
 * because IndexedDB sorts lists after all texts.
 */
function keysUnder(...prefix: readonly string[]): IDBKeyRange {
  // For "cases" and "a" this covers ["cases", "a"] and ["cases", "a", "x"], but not ["cases",
  // "ab"].
  return IDBKeyRange.bound(prefix, [...prefix, []]);
}

function erase(keys: IDBKeyRange, transaction: IDBTransaction): void {
  for (const store of stores) transaction.objectStore(store).delete(keys);
}
