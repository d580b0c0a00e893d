import type { SqlRow, SqlTransaction } from 'platform';
import { MetadataProvider } from '../../definition/metadataProvider.ts';
import { decodeJSON } from '../../util/json.ts';
import type { RecordValues } from '../../util/values.ts';
import { indexTableOf, isUsableName, quoteName, resourceOf } from '../db/names.ts';
import { textOf } from '../db/values.ts';
import { type ColumnType, columnTypeOf, type IndexColumns, toColumnType, toIndexValue } from './indexValues.ts';
import { readQueuedChanges } from './queuedChanges.ts';

/** What a record is found by: its key and its values. */
export interface IndexedRecord {
  readonly primaryKey: string;
  readonly payload: RecordValues | null;
}

/**
 * The values by which local queries find the records of one resource, in a narrow table of their own. The database itself
 * says which of these tables and columns there are. What the definition wants beside them is added at the next use, with
 * the values of the records that are there already.
 */
export class IndexTable {
  /** As statements have it. */
  readonly name: string;

  constructor(
    readonly resource: string,
    private readonly wanted: IndexColumns = new Map(),
  ) {
    this.name = quoteName(indexTableOf(resource));
  }

  /**
   * The table as the application definition wants it, which may have to be loaded: call it before a transaction, not
   * inside. `extra` are the types of further attributes by name.
   */
  static async of(resource: string, extra: ReadonlyMap<string, string> = new Map()): Promise<IndexTable> {
    const attributes = await (await MetadataProvider.getInstance()).getObjectIndicies(resource);
    const wanted = new Map<string, ColumnType>();
    // SQLite does not tell columns apart by their case.
    const taken = new Set(['pri_key']);
    for (const [name, type] of [...attributes, ...extra]) {
      if (taken.has(name.toLowerCase()) || !isUsableName(name)) continue;
      taken.add(name.toLowerCase());
      wanted.set(name, columnTypeOf(type));
    }
    return new IndexTable(resource, wanted);
  }

  /** The resources that have such a table. */
  static async readResources(tx: SqlTransaction): Promise<readonly string[]> {
    const { rows } = await tx.execute(
      "SELECT name FROM sqlite_schema WHERE type = 'table' AND name LIKE '%\\_indices' ESCAPE '\\'",
    );
    return rows.map(({ name }) => resourceOf(textOf(name) ?? ''));
  }

  /** The columns beside the key, once all that are wanted are there. None when the resource has no such table. */
  async prepare(tx: SqlTransaction): Promise<IndexColumns> {
    const columns = await this.#readColumns(tx);
    const missing = new Map([...this.wanted].filter(([name, type]) => columns.get(name) !== type));
    if (missing.size === 0) return columns;
    const taken = new Set([...columns.keys()].map((name) => name.toLowerCase()));
    if ([...missing.keys()].some((name) => taken.has(name.toLowerCase()))) {
      // The definition gives an attribute another type than it did, or writes its name in another case.
      await this.drop(tx);
      return this.prepare(tx);
    }
    const declared = [...missing].map(([name, type]) => `${quoteName(name)} ${type}`);
    if (columns.size > 0) {
      await Promise.all(declared.map((column) => tx.execute(`ALTER TABLE ${this.name} ADD COLUMN ${column}`)));
    } else {
      const parts = ['pri_key VARCHAR(100) NOT NULL', ...declared, 'CONSTRAINT p_key PRIMARY KEY (pri_key)'];
      await tx.execute(`CREATE TABLE ${this.name} (${parts.join(', ')}) WITHOUT ROWID`);
    }
    await this.#put(tx, missing, await this.#readRecords(tx, [...missing.keys()]));
    return new Map([...columns, ...missing]);
  }

  /** Lets the records be found by their values as they are now. */
  async write(tx: SqlTransaction, records: readonly IndexedRecord[]): Promise<void> {
    const columns = await this.prepare(tx);
    if (columns.size > 0) await this.#put(tx, columns, records);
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

  /** Removes it with all values. The next use makes it again. */
  async drop(tx: SqlTransaction): Promise<void> {
    await tx.execute(`DROP TABLE IF EXISTS ${this.name}`);
  }

  async #readColumns(tx: SqlTransaction): Promise<IndexColumns> {
    const sql = "SELECT name, type FROM pragma_table_info(?) WHERE name <> 'pri_key'";
    const { rows } = await tx.execute(sql, [indexTableOf(this.resource)]);
    return new Map(rows.map(({ name, type }) => [textOf(name) ?? '', toColumnType(textOf(type))]));
  }

  async #put(tx: SqlTransaction, columns: IndexColumns, records: readonly IndexedRecord[]): Promise<void> {
    const names = [...columns.keys()].map(quoteName);
    const sql = `INSERT INTO ${this.name} (pri_key, ${names.join(', ')}) VALUES (?${', ?'.repeat(names.length)})
      ON CONFLICT (pri_key) DO UPDATE SET ${names.map((name) => `${name} = excluded.${name}`).join(', ')}`;
    await Promise.all(
      records.map(({ primaryKey, payload }) =>
        tx.execute(sql, [primaryKey, ...[...columns].map(([name, type]) => toIndexValue(payload?.[name], type))]),
      ),
    );
  }

  /** These attributes of all cached records of the resource. */
  async #readRecords(tx: SqlTransaction, names: readonly string[]): Promise<readonly IndexedRecord[]> {
    // Only they leave the database's thread, not the whole records.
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
