import load from '@evolu/sqlite-wasm';

export type Sqlite = Awaited<ReturnType<typeof load>>;

/**
 * SQLite's own functions, for code that runs once for every row or value: the library's wrappers convert so much that
 * they take five times as long. Numbers are pointers, result codes or plain values.
 */
export interface SqliteFunctions {
  sqlite3_bind_blob(statement: number, index: number, bytes: number, length: number, destructor: number): number;
  sqlite3_bind_double(statement: number, index: number, value: number): number;
  sqlite3_bind_int(statement: number, index: number, value: number): number;
  sqlite3_bind_int64(statement: number, index: number, value: bigint): number;
  sqlite3_bind_parameter_count(statement: number): number;
  sqlite3_bind_text(statement: number, index: number, text: number, length: number, destructor: number): number;
  sqlite3_changes(database: number): number;
  sqlite3_clear_bindings(statement: number): number;
  sqlite3_column_blob(statement: number, column: number): number;
  sqlite3_column_bytes(statement: number, column: number): number;
  sqlite3_column_count(statement: number): number;
  sqlite3_column_double(statement: number, column: number): number;
  sqlite3_column_name(statement: number, column: number): number;
  sqlite3_column_text(statement: number, column: number): number;
  sqlite3_column_type(statement: number, column: number): number;
  sqlite3_finalize(statement: number): number;
  sqlite3_get_autocommit(database: number): number;
  sqlite3_key(database: number, key: number, length: number): number;
  sqlite3_last_insert_rowid(database: number): bigint;
  sqlite3_prepare_v3(
    database: number,
    sql: number,
    length: number,
    flags: number,
    statement: number,
    nextStatement: number,
  ): number;
  sqlite3_reset(statement: number): number;
  sqlite3_set_last_insert_rowid(database: number, id: bigint): void;
  sqlite3_step(statement: number): number;
  sqlite3_stmt_readonly(statement: number): number;
  sqlite3_total_changes(database: number): number;
  sqlite3__wasm_vfs_unlink(vfs: number, path: number): number;
}

export const functionsOf = (sqlite: Sqlite): SqliteFunctions => sqlite.wasm.exports;

/** Loads a separate SQLite with its own memory, which also stores databases that are opened without a file system. */
export function loadSqlite(): Promise<Sqlite> {
  // Suppresses a warning at every start about an unavailable file system that isn't used here.
  Object.assign(globalThis, { sqlite3ApiConfig: { warn: () => {} } });
  return load();
}

/**
 * Deletes a database and the journals that an interrupted transaction left. Without `vfs`, deletes it from SQLite's own
 * memory.
 */
export function removeFile(sqlite: Sqlite, path: string, vfs: string | null = null): void {
  const { capi, wasm } = sqlite;
  for (const suffix of ['', '-journal', '-wal']) {
    const name = wasm.allocCString(path + suffix, false);
    functionsOf(sqlite).sqlite3__wasm_vfs_unlink(capi.sqlite3_vfs_find(vfs), name);
    wasm.dealloc(name);
  }
}
