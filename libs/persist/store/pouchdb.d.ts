/** Types for the parts of the database that this package uses. */
declare module 'pouchdb-browser' {
  export interface Revision {
    readonly _id: string;
    readonly _rev: string;
  }

  export type Attachments = Readonly<Record<string, { readonly content_type: string; readonly data?: unknown }>>;

  export type Existing<Content> = Content & Revision & { readonly _attachments?: Attachments };

  // In the answer of `bulkDocs`, stands for one document that wasn't written. The call itself
  // still resolves, so each entry has to be checked. A conflict has status 409.
  export interface Failure {
    readonly error: true | string;
    readonly status?: number;
    readonly id?: string;
  }

  export interface DatabaseOptions {
    readonly adapter?: string;
    readonly [option: string]: unknown;
  }

  interface ReadOptions {
    readonly attachments?: boolean;
    readonly binary?: boolean;
    readonly include_docs?: boolean;
    /**
     * Rows come back in the order of these keys, one for each of them, even if a key is unknown.
     */
    readonly keys?: readonly string[];
  }

  /** For a key that doesn't exist, the row has none of these members. Check for them after a request by `keys`. */
  interface Row<Content> {
    readonly id: string;
    /**
     * `deleted` is set if a request by `keys` names a removed document. Such a row has an `id`,
     * but no content to read.
     */
    readonly value: { readonly rev: string; readonly deleted?: boolean };
    readonly doc?: Existing<Content>;
  }

  export interface Database<Content> {
    get(id: string, options?: ReadOptions): Promise<Existing<Content>>;
    /**
     * Rejects with status 409 if `_rev` isn't the current revision, or is missing although the
     * document exists.
     */
    put(document: Content & { readonly _id: string; readonly _rev?: string }): Promise<unknown>;
    remove(id: string, revision: string): Promise<unknown>;
    bulkDocs(
      documents: readonly (Content & { readonly _id: string; readonly _rev?: string; readonly _deleted?: boolean })[],
    ): Promise<readonly (Failure | { readonly ok: true; readonly id: string; readonly rev: string })[]>;
    allDocs(options?: ReadOptions): Promise<{ readonly rows: readonly Row<Content>[] }>;
    find(query: {
      readonly selector: object;
      /**
       * Without a limit, the plugin stops after 25 documents, so the type demands one.
       */
      readonly limit: number;
    }): Promise<{ readonly docs: readonly Existing<Content>[] }>;
    createIndex(index: {
      readonly index: { readonly fields: readonly string[]; readonly name: string };
    }): Promise<unknown>;
    /** Rejects if the database can't be opened. */
    info(): Promise<unknown>;
    destroy(): Promise<unknown>;
  }

  export type Plugin = object;

  interface DatabaseClass {
    new <Content>(name: string, options?: DatabaseOptions): Database<Content>;
    /**
     * Adds the plugin's methods to this class. `find` and `createIndex` work only after
     * pouchdb-find was added here.
     */
    plugin(plugin: Plugin): DatabaseClass;
  }

  const PouchDB: DatabaseClass;
  export default PouchDB;
}

declare module 'pouchdb-find' {
  const plugin: import('pouchdb-browser').Plugin;
  export default plugin;
}
