import { createDeviceFullError, DatabaseError, type DatabaseErrorCode, type SqlValue } from './index.ts';
import { functionsOf, type Sqlite, type SqliteFunctions } from './sqlite.ts';

/** Result of a statement, in a form that is fast to send between threads: the values of all rows are in one list. */
export type StatementResult = readonly [
  insertId: number,
  rowsAffected: number,
  columns?: readonly string[],
  values?: readonly SqlValue[],
];

const encoder = new TextEncoder();
// Without `ignoreBOM`, a text that begins with U+FEFF would lose it.
const decoder = new TextDecoder('utf-8', { ignoreBOM: true });

/**
 * Returns the memory that the values need at most while they are bound, in bytes. At least 1: without memory, the
 * pointer of an empty text would be null, which SQLite takes for NULL.
 */
function getMemorySize(params: readonly SqlValue[]): number {
  let bytes = 1;
  for (const value of params) {
    if (typeof value === 'string') bytes += value.length * 3;
    else if (value instanceof Uint8Array) bytes += value.length;
  }
  return bytes;
}

export function statementError(sqlite: Sqlite, database: number, code: number): DatabaseError {
  // Extended codes contain the basic code in their lowest byte.
  const { SQLITE_NOTADB, SQLITE_CORRUPT, SQLITE_FULL, sqlite3_errmsg } = sqlite.capi;
  const codes = new Map<number, DatabaseErrorCode>([
    [SQLITE_NOTADB, 'wrong-key'],
    [SQLITE_CORRUPT, 'broken'],
  ]);
  if ((code & 0xff) === SQLITE_FULL) return createDeviceFullError();
  return new DatabaseError(codes.get(code & 0xff) ?? 'statement', sqlite3_errmsg(database));
}

/** A prepared statement that can run any number of times. */
export class Statement {
  readonly #functions: SqliteFunctions;
  readonly #parameterCount: number;
  readonly #isReadOnly: boolean;
  readonly #usesInsertId: boolean;

  constructor(
    private readonly sqlite: Sqlite,
    private readonly database: number,
    private readonly pointer: number,
    sql: string,
  ) {
    this.#functions = functionsOf(sqlite);
    this.#parameterCount = this.#functions.sqlite3_bind_parameter_count(pointer);
    this.#isReadOnly = this.#functions.sqlite3_stmt_readonly(pointer) !== 0;
    this.#usesInsertId = /last_insert_rowid/i.test(sql);
  }

  run(params: readonly SqlValue[]): StatementResult {
    if (params.length !== this.#parameterCount) {
      throw new DatabaseError('statement', `The statement takes ${this.#parameterCount} values, not ${params.length}`);
    }
    const memory = params.length > 0 ? this.sqlite.wasm.alloc(getMemorySize(params)) : 0;
    try {
      this.#bind(params, memory);
      return this.#isReadOnly ? [0, 0, ...this.#readRows()] : this.#write();
    } finally {
      this.#functions.sqlite3_reset(this.pointer);
      if (memory) {
        this.#functions.sqlite3_clear_bindings(this.pointer);
        this.sqlite.wasm.dealloc(memory);
      }
    }
  }

  finalize(): void {
    this.#functions.sqlite3_finalize(this.pointer);
  }

  /** Writes texts and bytes into `memory`, which must stay allocated until the statement has run. */
  #bind(params: readonly SqlValue[], memory: number): void {
    const { pointer } = this;
    const functions = this.#functions;
    const heap = this.sqlite.wasm.heap8u();
    let freeAddress = memory;
    let index = 0;
    for (const value of params) {
      index++;
      let code = 0;
      if (typeof value === 'string') {
        const { written } = encoder.encodeInto(value, heap.subarray(freeAddress, freeAddress + value.length * 3));
        code = functions.sqlite3_bind_text(pointer, index, freeAddress, written, 0);
        freeAddress += written;
      } else if (typeof value === 'number') {
        if ((value | 0) === value) code = functions.sqlite3_bind_int(pointer, index, value);
        else if (Number.isSafeInteger(value)) code = functions.sqlite3_bind_int64(pointer, index, BigInt(value));
        else code = functions.sqlite3_bind_double(pointer, index, value);
      } else if (value instanceof Uint8Array) {
        heap.set(value, freeAddress);
        code = functions.sqlite3_bind_blob(pointer, index, freeAddress, value.length, 0);
        freeAddress += value.length;
      } else if (value !== null) {
        throw new DatabaseError('statement', `Value ${index} has a type that cannot be stored: ${typeof value}`);
      }
      if (code) throw statementError(this.sqlite, this.database, code);
    }
  }

  #write(): StatementResult {
    const { database } = this;
    const functions = this.#functions;
    const changes = functions.sqlite3_total_changes(database);
    // SQLite remembers the ID of the last insert, whichever statement made it. So the ID is cleared while this
    // statement runs, unless the statement itself reads it.
    const lastId = functions.sqlite3_last_insert_rowid(database);
    if (!this.#usesInsertId) functions.sqlite3_set_last_insert_rowid(database, 0n);
    try {
      const rows = this.#readRows();
      const isChanged = functions.sqlite3_total_changes(database) !== changes;
      const insertId = isChanged ? Number(functions.sqlite3_last_insert_rowid(database)) : 0;
      return [insertId, isChanged ? functions.sqlite3_changes(database) : 0, ...rows];
    } finally {
      if (functions.sqlite3_last_insert_rowid(database) === 0n) {
        functions.sqlite3_set_last_insert_rowid(database, lastId);
      }
    }
  }

  #readRows(): readonly [columns?: readonly string[], values?: readonly SqlValue[]] {
    const { pointer } = this;
    const { sqlite3_step: step } = this.#functions;
    const { SQLITE_ROW, SQLITE_DONE } = this.sqlite.capi;
    let code = step(pointer);
    if (code === SQLITE_DONE) return [];
    // Must follow the first step, which prepares the statement again if the tables have changed.
    const columns = this.#columnNames();
    const values: SqlValue[] = [];
    while (code === SQLITE_ROW) {
      for (let column = 0; column < columns.length; column++) values.push(this.#value(column));
      code = step(pointer);
    }
    if (code !== SQLITE_DONE) throw statementError(this.sqlite, this.database, code);
    return [columns, values];
  }

  #columnNames(): readonly string[] {
    const { sqlite3_column_count: count, sqlite3_column_name: name } = this.#functions;
    const { wasm } = this.sqlite;
    return Array.from({ length: count(this.pointer) }, (_, column) => wasm.cstrToJs(name(this.pointer, column)) ?? '');
  }

  #value(column: number): SqlValue {
    const { pointer } = this;
    const functions = this.#functions;
    const { capi, wasm } = this.sqlite;
    switch (functions.sqlite3_column_type(pointer, column)) {
      case capi.SQLITE_INTEGER:
      case capi.SQLITE_FLOAT:
        return functions.sqlite3_column_double(pointer, column);
      case capi.SQLITE_TEXT: {
        const start = functions.sqlite3_column_text(pointer, column);
        const end = start + functions.sqlite3_column_bytes(pointer, column);
        return decoder.decode(wasm.heap8u().subarray(start, end));
      }
      case capi.SQLITE_BLOB: {
        const start = functions.sqlite3_column_blob(pointer, column);
        return wasm.heap8u().slice(start, start + functions.sqlite3_column_bytes(pointer, column));
      }
      default:
        return null;
    }
  }
}

/** Matches whitespace, semicolons and comments. */
const blankPattern = /^(?:[\s;]|--.*(?:\n|$)|\/\*[\s\S]*?\*\/)*$/;

/**
 * Prepares the first statement of a text. Returns its pointer, or 0 if there is none, and the position of the next
 * statement.
 */
function parse(sqlite: Sqlite, database: number, text: number): readonly [pointer: number, rest: number] {
  const { capi, wasm } = sqlite;
  const stack = wasm.pstack.pointer;
  try {
    const [pointer, nextStatement] = [wasm.pstack.alloc(8), wasm.pstack.alloc(8)];
    const persistent = capi.SQLITE_PREPARE_PERSISTENT;
    const code = functionsOf(sqlite).sqlite3_prepare_v3(database, text, -1, persistent, pointer, nextStatement);
    if (code) throw statementError(sqlite, database, code);
    return [wasm.peekPtr(pointer), wasm.peekPtr(nextStatement)];
  } finally {
    wasm.pstack.restore(stack);
  }
}

export function prepareStatement(sqlite: Sqlite, database: number, sql: string): Statement {
  const text = sqlite.wasm.allocCString(sql, false);
  try {
    const [pointer, nextStatement] = parse(sqlite, database, text);
    if (!pointer) throw new DatabaseError('statement', 'The text contains no statement');
    const statement = new Statement(sqlite, database, pointer, sql);
    // SQLite would silently ignore a second statement.
    if (!blankPattern.test(sqlite.wasm.cstrToJs(nextStatement) ?? '')) {
      statement.finalize();
      throw new DatabaseError('statement', 'The text contains more than one statement');
    }
    return statement;
  } finally {
    sqlite.wasm.dealloc(text);
  }
}
