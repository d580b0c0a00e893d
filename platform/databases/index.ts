export type SqlValue = string | number | null | Uint8Array;

export type SqlRow = Readonly<Record<string, SqlValue>>;

export interface SqlResult {
  readonly rows: readonly SqlRow[];
  /** Row ID of the last row that this statement inserted, or 0. */
  readonly insertId: number;
  readonly rowsAffected: number;
}

export interface SqlTransaction {
  /**
   * Pass values as parameters, never in the statement's text. Besides SQLite's own functions, statements can use `fold`
   * (see `foldText`). If statements don't depend on each other, call all of them before you await the first: that's
   * many times faster.
   */
  execute(sql: string, params?: readonly SqlValue[]): Promise<SqlResult>;
}

export interface Database {
  /**
   * Runs `work` in one transaction: everything is stored, or nothing if it rejects. Transactions of a database run in
   * the order of their calls. A transaction inside another would wait forever, so pass `tx` on instead.
   */
  transaction<T>(work: (tx: SqlTransaction) => Promise<T>): Promise<T>;
  /** Runs a single statement in its own transaction. */
  execute(sql: string, params?: readonly SqlValue[]): Promise<SqlResult>;
  /** Size on the device, in bytes. */
  size(): Promise<number>;
  close(): Promise<void>;
}

export interface DatabaseOptions {
  readonly name: string;
  /**
   * Encrypts the file. 64 hexadecimal digits are the key itself. For any other text, the key is derived from it.
   * Without a key, the file isn't encrypted.
   */
  readonly key?: string;
  /** Folder of the database. Defaults to "default". */
  readonly location?: string;
}

export type DatabaseErrorCode =
  /** The key doesn't fit the file, or the file isn't a database. */
  | 'wrong-key'
  /** The file is damaged. Parts of it may still be readable. */
  | 'broken'
  /** Another tab uses the databases. `takeOver` takes them from it. */
  | 'in-use'
  /** Another tab took the databases from this one. */
  | 'taken-over'
  | 'closed'
  /** An open database can't be removed. */
  | 'open'
  | 'unsupported'
  /** The device is full. Stored data stays as it is. */
  | 'no-room'
  /** The statement failed. The message says why. */
  | 'statement';

export class DatabaseError extends Error {
  override readonly name = 'DatabaseError';

  constructor(
    readonly code: DatabaseErrorCode,
    message: string,
    options?: ErrorOptions,
  ) {
    super(message, options);
  }
}

/** Users see this message when the device has no space for their changes. */
export const createDeviceFullError = () =>
  new DatabaseError('no-room', 'This device is full. Free up some space and try again.');

/** Encrypted SQLite on the device. */
export interface Databases {
  /** Loads in advance what the first opening needs. */
  prepare?(): void;
  open(options: DatabaseOptions): Promise<Database>;
  /** Deletes the file. The database must be closed first. */
  remove(options: Pick<DatabaseOptions, 'name' | 'location'>): Promise<void>;
  /** Takes the databases from another tab. Its open databases reject with "taken-over" from then on. */
  takeOver(): Promise<void>;
  /**
   * Call this while another tab uses the databases. Calls the listener with false when no tab uses them any more, and
   * with true when one does again. Undefined on phones.
   */
  followOtherTabs?(listener: (useThem: boolean) => void, signal: AbortSignal): void;
  /**
   * Calls the listener when another tab takes the databases from this one. Returns the function that ends the
   * subscription.
   */
  onTakenOver(listener: () => void): () => void;
}
