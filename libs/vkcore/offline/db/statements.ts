import type { SqlRow, SqlValue } from 'platform';
import type { ColumnOf, TableName } from './schema.ts';

export type ColumnValues<Name extends TableName> = { readonly [Column in ColumnOf<Name>]?: SqlValue };

/** A statement with its values. Spread it into `execute`. */
type Statement = readonly [sql: string, params: readonly SqlValue[]];

function write<Name extends TableName>(verb: string, table: Name, values: ColumnValues<Name>): Statement {
  const columns = Object.keys(values);
  const placeholders = columns.map(() => '?');
  return [`${verb} INTO ${table} (${columns.join(', ')}) VALUES (${placeholders.join(', ')})`, Object.values(values)];
}

/**
 * Use it as `tx.execute(...insert('notifications', { entity_id: id, timestamp }))`. Omitted columns get their defaults.
 */
export const insert = <Name extends TableName>(table: Name, values: ColumnValues<Name>): Statement =>
  write('INSERT', table, values);

/** Replaces the row with the same key. Omitted columns lose their values. */
export const replace = <Name extends TableName>(table: Name, values: ColumnValues<Name>): Statement =>
  write('INSERT OR REPLACE', table, values);

/** The columns that store the fields of a descriptor. */
export type FieldColumns<Descriptor, Name extends TableName> = {
  readonly [Field in Exclude<keyof Descriptor, 'toString'>]?: ColumnOf<Name>;
};

type AnyColumns = Readonly<Record<string, string>>;

/** Returns the descriptor's fields by column. */
export const toColumns = (descriptor: object, columns: AnyColumns): Readonly<Record<string, SqlValue>> =>
  Object.fromEntries(Object.entries(columns).map(([field, column]) => [column, Reflect.get(descriptor, field)]));

/** Sets the fields of a new descriptor. They keep their defaults if their column is NULL or wasn't read. */
export function readFields<Descriptor extends object>(
  descriptor: Descriptor,
  row: SqlRow,
  columns: AnyColumns,
): Descriptor {
  for (const [field, column] of Object.entries(columns)) {
    if (row[column] !== undefined && row[column] !== null) Reflect.set(descriptor, field, row[column]);
  }
  return descriptor;
}
