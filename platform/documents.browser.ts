/*
 * Keeps documents in PouchDB, one database for each name. Ids and attachment names pass through
 * `keyOf` on the way in, and listed ids come back through `idOf`, so the mark stays out of the
 * results. Writes run under `unlessStale`, which turns the store's 404 and 409 into a
 * `DocumentConflictError`; reads of one item run under `unlessMissing`, which turns 404 into
 * undefined. Comparing revisions is left to the store.
 */
import {
  DocumentConflictError,
  type DocumentDatabase,
  type DocumentDatabases,
  type DocumentEntry,
  type DocumentRange,
  type Json,
  type StoredDocument,
} from './documents.ts';

interface Content {
  readonly value: Json;
}

type Store = PouchDB.Database<Content>;

export class BrowserDocuments implements DocumentDatabases {
  async open(name: string): Promise<DocumentDatabase> {
    // Loaded when first used: it is big, and touches the page's storage as it loads.
    const { default: PouchDB } = await import('pouchdb-browser');
    const store: Store = new PouchDB(name, { revs_limit: 1, auto_compaction: true });
    // The database opens behind the scenes; a failure shows at the first question.
    await store.info();
    return new BrowserDocumentDatabase(store);
  }
}

class BrowserDocumentDatabase implements DocumentDatabase {
  constructor(private readonly store: Store) {}

  async get(id: string): Promise<StoredDocument | undefined> {
    const found = await unlessMissing(this.store.get(keyOf(id)));
    return found && { id, revision: found._rev, value: found.value };
  }

  async put(id: string, value: Json, revision?: string): Promise<string> {
    // The new document names no attachments, so replacing a document drops those it had. Without
    // `_rev` the store accepts it only if no document has this id.
    const document = { _id: keyOf(id), value };
    const { rev } = await unlessStale(
      this.store.put(revision === undefined ? document : { ...document, _rev: revision }),
    );
    return rev;
  }

  async remove(id: string, revision: string): Promise<void> {
    await unlessStale(this.store.remove(keyOf(id), revision));
  }

  async range(range: DocumentRange = {}): Promise<readonly StoredDocument[]> {
    const { rows } = await this.store.allDocs({ ...limitsOf(range), include_docs: true });
    return rows.flatMap(({ doc }) => (doc ? { id: idOf(doc._id), revision: doc._rev, value: doc.value } : []));
  }

  async entries(range: DocumentRange = {}): Promise<readonly DocumentEntry[]> {
    const { rows } = await this.store.allDocs(limitsOf(range));
    // Without `include_docs` a row's `value` holds just the revision, so no contents are loaded.
    return rows.map(({ id, value }) => ({ id: idOf(id), revision: value.rev }));
  }

  putAttachment(id: string, name: string, content: Blob, revision: string): Promise<string> {
    return this.#changeAttachments(id, revision, (attachments) => ({
      ...attachments,
      [keyOf(name)]: { content_type: content.type || 'application/octet-stream', data: content },
    }));
  }

  async getAttachment(id: string, name: string): Promise<Blob | undefined> {
    const content = await unlessMissing(this.store.getAttachment(keyOf(id), keyOf(name)));
    return content instanceof Blob ? content : undefined;
  }

  removeAttachment(id: string, name: string, revision: string): Promise<string> {
    return this.#changeAttachments(id, revision, ({ [keyOf(name)]: _, ...others }) => others);
  }

  destroy(): Promise<void> {
    return this.store.destroy();
  }

  /**
   * Puts the caller's `revision` over the one just read, so the store refuses the write if the two
   * differ. Spreading the document keeps its value, which a put would otherwise lose. The read is
   * under `unlessStale` too, so a missing document counts as a conflict.
   */
  async #changeAttachments(
    id: string,
    revision: string,
    change: (attachments: PouchDB.Core.Attachments) => PouchDB.Core.Attachments,
  ): Promise<string> {
    const document = await unlessStale(this.store.get(keyOf(id)));
    const changed = { ...document, _rev: revision, _attachments: change(document._attachments ?? {}) };
    return (await unlessStale(this.store.put(changed))).rev;
  }
}

/** The store refuses ids and names of attachments that begin with "_". */
const mark = ':';
const keyOf = (id: string) => mark + id;
const idOf = (key: string) => key.slice(mark.length);

function limitsOf({ from = '', to = '\uffff', limit, descending = false }: DocumentRange) {
  const [startkey, endkey] = descending ? [to, from] : [from, to];
  return { startkey: keyOf(startkey), endkey: keyOf(endkey), descending, ...(limit === undefined ? {} : { limit }) };
}

function statusOf(error: unknown): unknown {
  return typeof error === 'object' && error !== null && 'status' in error ? error.status : undefined;
}

/**
 * Other failures are passed on, so that undefined means absence alone.
 */
async function unlessMissing<T>(answer: Promise<T>): Promise<T | undefined> {
  try {
    return await answer;
  } catch (error) {
    if (statusOf(error) === 404) return undefined;
    throw error;
  }
}

/** A document that is gone is as stale as one that changed. */
async function unlessStale<T>(answer: Promise<T>): Promise<T> {
  try {
    return await answer;
  } catch (error) {
    const status = statusOf(error);
    if (status !== 404 && status !== 409) throw error;
    throw new DocumentConflictError('The document changed meanwhile', { cause: error });
  }
}
