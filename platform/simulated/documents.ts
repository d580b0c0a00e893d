/*
 * Keeps document databases in memory and guards changes with revisions. Opening a database returns
 * a handle that holds only its name, and each operation looks up the documents in the shared
 * storage, so handles with the same name see the same documents. Changes to an existing document
 * need its current revision and fail with a conflict otherwise. Storing replaces the whole entry
 * under a new revision. Values are cloned on the way in and out, so callers can't alter what is
 * stored.
 */
import {
  DocumentConflictError,
  type DocumentDatabase,
  type DocumentDatabases,
  type DocumentEntry,
  type DocumentRange,
  type Json,
  type StoredDocument,
} from '../documents/index.ts';
import { perform } from './perform.ts';
import type { Run } from './run.ts';

interface Content extends StoredDocument {
  readonly attachments: ReadonlyMap<string, Blob>;
}

/** The document databases of a simulated phone, by name. */
export class DocumentsStorage {
  readonly #databases = new Map<string, Map<string, Content>>();
  /**
   * Counts across all databases and is never reset, so a document that is removed and created
   * again can't get a revision it had before.
   */
  #revisions = 0;

  database(name: string): Map<string, Content> {
    const found = this.#databases.get(name) ?? new Map<string, Content>();
    // Stores a new map at once, so that later calls with this name get the same one and not
    // another empty map.
    this.#databases.set(name, found);
    return found;
  }

  nextRevision(): string {
    return String(++this.#revisions);
  }
}

export class SimulatedDocuments implements DocumentDatabases {
  constructor(
    private readonly storage: DocumentsStorage,
    private readonly run: Run,
  ) {}

  open(name: string): Promise<DocumentDatabase> {
    return perform(this.run, () => new SimulatedDocumentDatabase(name, this.storage, this.run));
  }
}

class SimulatedDocumentDatabase implements DocumentDatabase {
  /**
   * Belongs to this handle alone. Another handle with the same name keeps working, on the emptied
   * map.
   */
  #destroyed = false;

  constructor(
    private readonly name: string,
    private readonly storage: DocumentsStorage,
    private readonly run: Run,
  ) {}

  get(id: string): Promise<StoredDocument | undefined> {
    return this.#perform((documents) => {
      const found = documents.get(id);
      return found && copyOf(found);
    });
  }

  put(id: string, value: Json, revision?: string): Promise<string> {
    return this.#perform((documents) => {
      // Covers creation as well: without a revision, the document must not exist yet, and with
      // one, it must exist at exactly that revision. If "3" is stored, both `undefined` and "2"
      // are conflicts.
      if (documents.get(id)?.revision !== revision) throw createConflictError();
      // The new map means that a put drops the attachments of the previous revision.
      return this.#store(documents, id, value, new Map());
    });
  }

  remove(id: string, revision: string): Promise<void> {
    return this.#perform((documents) => {
      // Called only for its check, which throws before anything is deleted.
      getCurrent(documents, id, revision);
      documents.delete(id);
    });
  }

  range(range: DocumentRange = {}): Promise<readonly StoredDocument[]> {
    return this.#perform((documents) => select(documents, range).map(copyOf));
  }

  entries(range: DocumentRange = {}): Promise<readonly DocumentEntry[]> {
    return this.#perform((documents) => select(documents, range).map(({ id, revision }) => ({ id, revision })));
  }

  putAttachment(id: string, name: string, content: Blob, revision: string): Promise<string> {
    return this.#perform((documents) => {
      const { value, attachments } = getCurrent(documents, id, revision);
      // Copies the map, because the stored one is treated as immutable. The value stays the same,
      // but the document gets a new revision, which the caller needs for its next change.
      return this.#store(documents, id, value, new Map(attachments).set(name, content));
    });
  }

  getAttachment(id: string, name: string): Promise<Blob | undefined> {
    return this.#perform((documents) => documents.get(id)?.attachments.get(name));
  }

  removeAttachment(id: string, name: string, revision: string): Promise<string> {
    return this.#perform((documents) => {
      const { value, attachments } = getCurrent(documents, id, revision);
      const others = new Map(attachments);
      // A name that isn't attached is no error. The document still gets a new revision.
      others.delete(name);
      return this.#store(documents, id, value, others);
    });
  }

  destroy(): Promise<void> {
    return this.#perform((documents) => {
      // From here on, each call on this handle is rejected, even a second destroy.
      this.#destroyed = true;
      documents.clear();
    });
  }

  #perform<T>(work: (documents: Map<string, Content>) => T): Promise<T> {
    return perform(this.run, () => {
      if (this.#destroyed) throw new Error(`The document database "${this.name}" was destroyed`);
      // Looks the map up inside the work, so each operation sees the documents as they are when it
      // runs.
      return work(this.storage.database(this.name));
    });
  }

  #store(documents: Map<string, Content>, id: string, value: Json, attachments: ReadonlyMap<string, Blob>): string {
    const revision = this.storage.nextRevision();
    documents.set(id, { id, revision, value: structuredClone(value), attachments });
    return revision;
  }
}

function copyOf({ id, revision, value }: Content): StoredDocument {
  // Picks the fields one by one to leave out the attachments, which are read separately.
  return { id, revision, value: structuredClone(value) };
}

function getCurrent(documents: ReadonlyMap<string, Content>, id: string, revision: string): Content {
  const found = documents.get(id);
  // A missing document has the revision `undefined`, which never equals a string, so it is a
  // conflict, too. After this line, `found` is certain to exist.
  if (found?.revision !== revision) throw createConflictError();
  return found;
}

function select(documents: ReadonlyMap<string, Content>, { from = '', to, limit, descending }: DocumentRange) {
  const found = [...documents.values()]
    .filter(({ id }) => id >= from && (to === undefined || id <= to))
    .sort((a, b) => (a.id < b.id ? -1 : 1));
  if (descending) found.reverse();
  // Cut after reversing, so a descending range takes from the end: with a, b and c, a limit of 2
  // gives c and b. Without a limit, everything is returned.
  return found.slice(0, limit);
}

function createConflictError(): DocumentConflictError {
  return new DocumentConflictError('The document has changed in the meantime');
}
