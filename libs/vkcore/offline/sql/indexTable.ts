import type { SqlRow, SqlTransaction } from 'platform';
import { MetadataProvider } from '../../definition/metadataProvider.ts';
import { decodeJSON } from '../../util/json.ts';
import type { RecordValues } from '../../util/values.ts';
import { indexTableOf, isUsableName, quoteName, resourceOf } from '../db/names.ts';
import { textOf } from '../db/values.ts';
import { type ColumnType, columnTypeOf, type IndexColumns, toColumnType, toIndexValue } from './indexValues.ts';
import { readQueuedChanges } from './queuedChanges.ts';

/** The key and the values by which queries find a record. */
interface IndexedRecord {
  readonly primaryKey: string;
  readonly payload: RecordValues | null;
}

/**
 * Table with the attributes by which local queries find the records of one resource. Only the database itself knows
 * which of these tables and columns exist. If the application definition requires more columns, the next use adds them,
 * and fills them from the stored records.
 */
export class IndexTable {
  /** Quoted for use in statements. */
  readonly name: string;

  constructor(
    readonly resource: string,
    private readonly requiredColumns: IndexColumns = new Map(),
  ) {
    this.name = quoteName(indexTableOf(resource));
  }

  /**
   * Returns the table with the columns that the application definition requires. Call it before a transaction, not
   * inside, since it may have to load the definition. `extra` are the types of further attributes by name.
   */
  static async of(resource: string, extra: ReadonlyMap<string, string> = new Map()): Promise<IndexTable> {
    const attributes = await (await MetadataProvider.getInstance()).getObjectIndicies(resource);
    const requiredColumns = new Map<string, ColumnType>();
    // SQLite ignores the case of column names.
    const usedNames = new Set(['pri_key']);
    for (const [name, type] of [...attributes, ...extra]) {
      if (usedNames.has(name.toLowerCase()) || !isUsableName(name)) continue;
      usedNames.add(name.toLowerCase());
      requiredColumns.set(name, columnTypeOf(type));
    }
    return new IndexTable(resource, requiredColumns);
  }

  /** Returns the resources that have an index table. */
  static async readResources(tx: SqlTransaction): Promise<readonly string[]> {
    const { rows } = await tx.execute(
      "SELECT name FROM sqlite_schema WHERE type = 'table' AND name LIKE '%\\_indices' ESCAPE '\\'",
    );
    return rows.map(({ name }) => resourceOf(textOf(name) ?? ''));
  }

  /** Creates missing columns, and returns all of them except the key. Empty if the resource has no index table. */
  async prepare(tx: SqlTransaction): Promise<IndexColumns> {
    const columns = await this.#readColumns(tx);
    const missingColumns = new Map([...this.requiredColumns].filter(([name, type]) => columns.get(name) !== type));
    if (missingColumns.size === 0) return columns;
    const usedNames = new Set([...columns.keys()].map((name) => name.toLowerCase()));
    if ([...missingColumns.keys()].some((name) => usedNames.has(name.toLowerCase()))) {
      // A required column exists with another type, or its name in another case.
      await this.drop(tx);
      return this.prepare(tx);
    }
    const declarations = [...missingColumns].map(([name, type]) => `${quoteName(name)} ${type}`);
    if (columns.size > 0) {
      await Promise.all(declarations.map((column) => tx.execute(`ALTER TABLE ${this.name} ADD COLUMN ${column}`)));
    } else {
      const parts = ['pri_key VARCHAR(100) NOT NULL', ...declarations, 'CONSTRAINT p_key PRIMARY KEY (pri_key)'];
      await tx.execute(`CREATE TABLE ${this.name} (${parts.join(', ')}) WITHOUT ROWID`);
    }
    await this.#upsert(tx, missingColumns, await this.#readRecords(tx, [...missingColumns.keys()]));
    return new Map([...columns, ...missingColumns]);
  }

  /** Updates the values by which these records are found. */
  async write(tx: SqlTransaction, records: readonly IndexedRecord[]): Promise<void> {
    const columns = await this.prepare(tx);
    if (columns.size > 0) await this.#upsert(tx, columns, records);
  }

  async read(tx: SqlTransaction, primaryKey: string): Promise<SqlRow | null> {
    if ((await this.#readColumns(tx)).size === 0) return null;
    const { rows } = await tx.execute(`SELECT * FROM ${this.name} WHERE pri_key = ?`, [primaryKey]);
    return rows[0] ?? null;
  }

  async remove(tx: SqlTransaction, primaryKey: string): Promise<void> {
    if ((await this.#readColumns(tx)).size === 0) return;
    await tx.execute(`DELETE FROM ${this.name} WHERE pri_key = ?`, [primaryKey]);
  }

  /** Removes the table. The next use creates it again. */
  async drop(tx: SqlTransaction): Promise<void> {
    await tx.execute(`DROP TABLE IF EXISTS ${this.name}`);
  }

  async #readColumns(tx: SqlTransaction): Promise<IndexColumns> {
    const sql = "SELECT name, type FROM pragma_table_info(?) WHERE name <> 'pri_key'";
    const { rows } = await tx.execute(sql, [indexTableOf(this.resource)]);
    return new Map(rows.map(({ name, type }) => [textOf(name) ?? '', toColumnType(textOf(type))]));
  }

  async #upsert(tx: SqlTransaction, columns: IndexColumns, records: readonly IndexedRecord[]): Promise<void> {
    const names = [...columns.keys()].map(quoteName);
    const sql = `INSERT INTO ${this.name} (pri_key, ${names.join(', ')}) VALUES (?${', ?'.repeat(names.length)})
      ON CONFLICT (pri_key) DO UPDATE SET ${names.map((name) => `${name} = excluded.${name}`).join(', ')}`;
    await Promise.all(
      records.map(({ primaryKey, payload }) =>
        tx.execute(sql, [primaryKey, ...[...columns].map(([name, type]) => toIndexValue(payload?.[name], type))]),
      ),
    );
  }

  /** Reads these attributes of all cached records of the resource, including the user's pending changes. */
  async #readRecords(tx: SqlTransaction, names: readonly string[]): Promise<readonly IndexedRecord[]> {
    // Only reads single values, so that whole records don't leave the database's thread.
    const values = names.map((_, index) => `nullif(data, '') -> ? AS v${index}`);
    const sql = `SELECT pri_key, ${values.join(', ')} FROM object WHERE obj_type = ?`;
    const [{ rows }, queued] = await Promise.all([
      tx.execute(sql, [...names.map((name) => `$."${name}"`), this.resource]),
      readQueuedChanges(tx, this.resource),
    ]);
    return rows.map((row) => {
      const primaryKey = textOf(row.pri_key) ?? '';
      const cached = names.map((name, index) => [name, decodeJSON(textOf(row[`v${index}`]))]);
      return { primaryKey, payload: { ...Object.fromEntries(cached), ...queued.get(primaryKey) } };
    });
  }
}
