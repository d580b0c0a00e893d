import type { SqlValue } from 'platform';
import type { ColumnOf, TableName } from './schema.ts';

export type ColumnValues<Name extends TableName> = { readonly [Column in ColumnOf<Name>]?: SqlValue };

/** A statement with its values, to be spread into `execute`. */
export type Statement = readonly [sql: string, params: readonly SqlValue[]];

function write<Name extends TableName>(verb: string, table: Name, values: ColumnValues<Name>): Statement {
  const columns = Object.keys(values);
  const marks = columns.map(() => '?');
  return [`${verb} INTO ${table} (${columns.join(', ')}) VALUES (${marks.join(', ')})`, Object.values(values)];
}

/** `tx.execute(...insert('notifications', { entity_id: id, timestamp }))`. Columns left out get their defaults. */
export const insert = <Name extends TableName>(table: Name, values: ColumnValues<Name>): Statement =>
  write('INSERT', table, values);

/** Takes the place of the row with the same key. Columns left out lose their values. */
export const replace = <Name extends TableName>(table: Name, values: ColumnValues<Name>): Statement =>
  write('INSERT OR REPLACE', table, values);
