export type SqlValue = string | number | null | Uint8Array;

export type SqlRow = Readonly<Record<string, SqlValue>>;

export interface SqlResult {
  readonly rows: readonly SqlRow[];
  /** Row id of the last row that this statement inserted, 0 when it inserted none. */
  readonly insertId: number;
  readonly rowsAffected: number;
}

export interface SqlTransaction {
  /**
   * Values travel as bound parameters; statement text never holds any. Beside SQLite's own functions there is `fold`, which
   * is `foldText`. Statements that need not wait for each other are
   * many times faster when all are called before the first is awaited.
   */
  execute(sql: string, params?: readonly SqlValue[]): Promise<SqlResult>;
}

export interface Database {
  /**
   * Runs `work` in one transaction: all of it is stored, or nothing when it rejects. Transactions of one database wait
   * for each other in the order of their calls. One opened inside another would wait for ever, so pass `tx` on instead.
   */
  transaction<T>(work: (tx: SqlTransaction) => Promise<T>): Promise<T>;
  /** A single statement in a transaction of its own. */
  execute(sql: string, params?: readonly SqlValue[]): Promise<SqlResult>;
  /** Bytes on the device. */
  size(): Promise<number>;
  close(): Promise<void>;
}

export interface DatabaseOptions {
  readonly name: string;
  /** Encrypts the file: 64 hexadecimal digits as they are, another text by what is derived from it. Without one it is plain. */
  readonly key?: string;
  /** Folder of the database, "default" when left out. */
  readonly location?: string;
}

export type DatabaseErrorCode =
  /** The key does not fit the file, or the file is no database. */
  | 'wrong-key'
  /** The file is damaged. Some of it may still be read. */
  | 'broken'
  /** Another tab holds the databases; `takeOver` gets them. */
  | 'in-use'
  /** This tab lost the databases to another one. */
  | 'taken-over'
  | 'closed'
  /** An open database cannot be removed. */
  | 'open'
  | 'unsupported'
  /** The device is full. What is stored stays as it is. */
  | 'no-room'
  /** The statement failed; the message is the database's own. */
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

/** Users read this one, when a change of theirs finds no place. */
export const noRoom = () => new DatabaseError('no-room', 'This device is full. Make some room, then try again.');

/** Encrypted SQLite on the device. */
export interface Databases {
  /** Loads what the first opening needs, while the user is still busy. */
  prepare?(): void;
  open(options: DatabaseOptions): Promise<Database>;
  /** Deletes the file; databases of that name have to be closed before. */
  remove(options: Pick<DatabaseOptions, 'name' | 'location'>): Promise<void>;
  /** Takes the databases from another tab that holds them. Its open databases fail with "taken-over" from then on. */
  takeOver(): Promise<void>;
  /** Called when another tab took the databases from this one. Returns the function that ends the subscription. */
  onTakenOver(listener: () => void): () => void;
}
